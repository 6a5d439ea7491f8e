using System;

namespace Engine;

/// <summary>One half of a render texture: its colours or its depths.</summary>
public readonly record struct RenderBuffer(RenderTexture Texture, bool IsDepth);

/// <summary>A texture that cameras and copies draw into. The device side is made at the first use and anew when a setting changed.</summary>
public sealed partial class RenderTexture : Texture
{
    public RenderTexture(int width, int height, int depth, RenderTextureFormat format = RenderTextureFormat.Default, RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default)
    {
        (this.width, this.height, this.depth, this.format, this.readWrite) = (width, height, depth, format, readWrite);
        wrapMode = TextureWrapMode.Clamp;
    }

    /// <summary>The target of copies and clears; null is the window.</summary>
    public static RenderTexture? active { get; set; }

    /// <summary>Bits of the depth buffer: 0, 16 or 24.</summary>
    public int depth { get; set; }
    public RenderTextureFormat format { get; set; }
    public RenderTextureReadWrite readWrite { get; }
    public int antiAliasing { get; set; } = 1;
    public bool useMipMap { get; set; }
    public bool autoGenerateMips { get; set; } = true;
    public bool enableRandomWrite { get; set; }
    public bool bindTextureMS { get; set; }
    public bool isPowerOfTwo { get; set; }
    public RenderBuffer colorBuffer => new(this, false);
    public RenderBuffer depthBuffer => new(this, true);

    public bool Create() => throw new NotImplementedException();
    public bool IsCreated() => throw new NotImplementedException();

    /// <summary>Frees the device memory; the object stays and is made anew when used.</summary>
    public void Release() => throw new NotImplementedException();

    /// <summary>The contents may be lost: the next picture overwrites them all.</summary>
    public void DiscardContents(bool color = true, bool depth = true) => throw new NotImplementedException();

    /// <summary>Lends a texture of the pool; an object handed back before may come again.</summary>
    public static RenderTexture GetTemporary(int width, int height, int depth = 0, RenderTextureFormat format = RenderTextureFormat.Default,
        RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default, int antiAliasing = 1) => throw new NotImplementedException();

    public static void ReleaseTemporary(RenderTexture? texture) => throw new NotImplementedException();
}
