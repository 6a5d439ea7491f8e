/*
 * Describes a texture with square faces: one size becomes both width and height.
 */
namespace Engine;

public sealed partial class Cubemap : Texture
{
    public Cubemap(int size, TextureFormat format, bool mipmaps) => (width, height, this.format) = (size, size, format);

    public TextureFormat format { get; }
}
