using Engine;

namespace Morvek.Gfx;

/// <summary>A state of an animator that an effect plays.</summary>
public struct VFXAnimatorStateInfo
{
    public Animator? animator;
    public int layer, index;
    public string name;
    public AnimationClip? clip;
    public bool isLooping;
    public float length;
}

/// <summary>A renderer that is switched on some time after the start.</summary>
public struct VFXInfo_ActiveKeyFrame
{
    public const ushort None = ushort.MaxValue;

    /// <summary>Its particle system in the effect's list.</summary>
    public ushort componentIndex, timeInMS;
    public Renderer? renderer;
}
