/*
 * Stores the settings of a reflection probe; the mask starts with all bits set, so every layer.
 */
namespace Engine;

public enum ReflectionProbeMode { Baked = 0, Realtime = 1, Custom = 2 }

public sealed class ReflectionProbe : Behaviour
{
    public int cullingMask { get; set; } = -1;
    public ReflectionProbeMode mode { get; set; }
    public bool boxProjection { get; set; }
    public Texture? customTexture { get; set; }
}
