using System;

namespace Engine;

/// <summary>Pixels in rows from the bottom.</summary>
public sealed partial class Texture2D : Texture
{
    public Texture2D(int width, int height, TextureFormat format = TextureFormat.RGBA32, bool mipmaps = true)
    {
        (this.width, this.height, this.format) = (width, height, format);
    }

    /// <summary>A plain white texture that is always there.</summary>
    public static Texture2D white => throw new NotImplementedException();
    public static Texture2D black => throw new NotImplementedException();

    public TextureFormat format { get; }

    public Color32 GetPixel32(int x, int y) => throw new NotImplementedException();
    public Color32[] GetPixels32() => throw new NotImplementedException();
    public void SetPixels32(ReadOnlySpan<Color32> pixels) => throw new NotImplementedException();
    public void SetPixels32(int x, int y, int width, int height, ReadOnlySpan<Color32> pixels) => throw new NotImplementedException();

    /// <summary>Sends changed pixels to the device; afterwards a texture that is no longer readable keeps no copy.</summary>
    public void Apply(bool mipmaps = true, bool noLongerReadable = false) => throw new NotImplementedException();
}
