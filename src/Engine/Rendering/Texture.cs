/*
 * Holds the size, sampling and mipmap settings that textures share; only derived classes within
 * the engine's assembly can set mipmapCount and isReadable.
 */
namespace Engine;

public abstract partial class Texture : EngineObject
{
    public virtual int width { get; set; }
    public virtual int height { get; set; }
    public TextureWrapMode wrapMode { get; set; }
    public FilterMode filterMode { get; set; } = FilterMode.Bilinear;
    public int anisoLevel { get; set; } = 1;
    public int mipmapCount { get; private protected set; } = 1;
    public bool isReadable { get; private protected set; } = true;
}
