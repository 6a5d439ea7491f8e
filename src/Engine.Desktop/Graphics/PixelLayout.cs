/*
 * Translates the engine's texture and render target formats into the three values that OpenGL
 * wants for a texture: how the card stores it, which channels the supplied pixels have, and the
 * type of each channel. Two overloads of Of do this by plain lookup and keep no state. They differ
 * in how they refuse: for a texture format without an entry the first throws, while the second
 * returns null for a render target format and leaves the decision to its caller;
 * RenderTargets.Create turns that null into an exception. Create also reads the layout's Format to
 * tell depth targets from colour targets.
 */
using System;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

/// <summary>A pixel format in the terms of OpenGL.</summary>
readonly record struct PixelLayout(GLEnum Internal, PixelFormat Format = default, PixelType Type = default)
{
    /// <summary>Numbers of extensions that the binding leaves out; the block sizes of the second kind count up from the smallest.</summary>
    const GLEnum S3tcDxt1 = (GLEnum)0x83F1, S3tcDxt5 = (GLEnum)0x83F3, Astc4x4 = (GLEnum)0x93B0;

    /// <summary>
    /// Works because the compressed entries below pass only the internal format, so Format keeps
    /// its default, while each uncompressed entry names a channel layout. A new uncompressed entry
    /// must therefore give Format too, or it will count as compressed.
    /// </summary>
    internal bool IsCompressed => Format == default;

    /// <summary>
    /// Single-channel formats land in red, so a shader reads Alpha8 from the red channel. BGRA32 is
    /// stored as Rgba8 like its neighbours; only the description of the supplied bytes differs, and
    /// the driver reorders them. The ASTC entries add the position of their block size in OpenGL's
    /// list, which also holds sizes that are not offered here: 5x5 is 0x93B0 + 2 = 0x93B2, and 8x8
    /// is 0x93B0 + 7 = 0x93B7. Compressed entries have no pixel type, because their data is passed
    /// as whole blocks.
    /// </summary>
    internal static PixelLayout Of(TextureFormat format) => format switch
    {
        TextureFormat.Alpha8 or TextureFormat.R8 => new(GLEnum.R8, PixelFormat.Red, PixelType.UnsignedByte),
        TextureFormat.R16 => new(GLEnum.R16, PixelFormat.Red, PixelType.UnsignedShort),
        TextureFormat.RGB24 => new(GLEnum.Rgb8, PixelFormat.Rgb, PixelType.UnsignedByte),
        TextureFormat.RGBA32 or TextureFormat.ARGB32 => new(GLEnum.Rgba8, PixelFormat.Rgba, PixelType.UnsignedByte),
        TextureFormat.BGRA32 => new(GLEnum.Rgba8, PixelFormat.Bgra, PixelType.UnsignedByte),
        TextureFormat.RGB565 => new(GLEnum.Rgb565, PixelFormat.Rgb, PixelType.UnsignedShort565),
        TextureFormat.RGBA4444 => new(GLEnum.Rgba4, PixelFormat.Rgba, PixelType.UnsignedShort4444),
        TextureFormat.RHalf => new(GLEnum.R16f, PixelFormat.Red, PixelType.HalfFloat),
        TextureFormat.RGHalf => new(GLEnum.RG16f, PixelFormat.RG, PixelType.HalfFloat),
        TextureFormat.RGBAHalf => new(GLEnum.Rgba16f, PixelFormat.Rgba, PixelType.HalfFloat),
        TextureFormat.RFloat => new(GLEnum.R32f, PixelFormat.Red, PixelType.Float),
        TextureFormat.RGFloat => new(GLEnum.RG32f, PixelFormat.RG, PixelType.Float),
        TextureFormat.RGBAFloat => new(GLEnum.Rgba32f, PixelFormat.Rgba, PixelType.Float),
        TextureFormat.DXT1 => new(S3tcDxt1),
        TextureFormat.DXT5 => new(S3tcDxt5),
        TextureFormat.BC7 => new(GLEnum.CompressedRgbaBptcUnorm),
        TextureFormat.ETC_RGB4 or TextureFormat.ETC2_RGB => new(GLEnum.CompressedRgb8Etc2),
        TextureFormat.ETC2_RGBA8 => new(GLEnum.CompressedRgba8Etc2Eac),
        TextureFormat.ASTC_4x4 => new(Astc4x4),
        TextureFormat.ASTC_5x5 => new(Astc4x4 + 2),
        TextureFormat.ASTC_6x6 => new(Astc4x4 + 4),
        TextureFormat.ASTC_8x8 => new(Astc4x4 + 7),
        TextureFormat.ASTC_10x10 => new(Astc4x4 + 11),
        TextureFormat.ASTC_12x12 => new(Astc4x4 + 13),
        _ => throw new NotSupportedException($"The graphics device has no pixel format {format}"),
    };

    /// <summary>Null when the renderer cannot draw into it.</summary>
    internal static PixelLayout? Of(RenderTextureFormat format) => format switch
    {
        RenderTextureFormat.ARGB32 or RenderTextureFormat.Default or RenderTextureFormat.BGRA32 => new(GLEnum.Rgba8, PixelFormat.Rgba, PixelType.UnsignedByte),
        RenderTextureFormat.ARGBHalf or RenderTextureFormat.DefaultHDR => new(GLEnum.Rgba16f, PixelFormat.Rgba, PixelType.HalfFloat),
        RenderTextureFormat.RGB565 => new(GLEnum.Rgb565, PixelFormat.Rgb, PixelType.UnsignedShort565),
        RenderTextureFormat.ARGB4444 => new(GLEnum.Rgba4, PixelFormat.Rgba, PixelType.UnsignedShort4444),
        RenderTextureFormat.ARGB1555 => new(GLEnum.Rgb5A1, PixelFormat.Rgba, PixelType.UnsignedShort5551),
        RenderTextureFormat.ARGB2101010 => new(GLEnum.Rgb10A2, PixelFormat.Rgba, PixelType.UnsignedInt1010102),
        RenderTextureFormat.ARGB64 or RenderTextureFormat.RGBAUShort => new(GLEnum.Rgba16, PixelFormat.Rgba, PixelType.UnsignedShort),
        RenderTextureFormat.ARGBFloat => new(GLEnum.Rgba32f, PixelFormat.Rgba, PixelType.Float),
        RenderTextureFormat.RGFloat => new(GLEnum.RG32f, PixelFormat.RG, PixelType.Float),
        RenderTextureFormat.RGHalf => new(GLEnum.RG16f, PixelFormat.RG, PixelType.HalfFloat),
        RenderTextureFormat.RFloat => new(GLEnum.R32f, PixelFormat.Red, PixelType.Float),
        RenderTextureFormat.RHalf => new(GLEnum.R16f, PixelFormat.Red, PixelType.HalfFloat),
        RenderTextureFormat.R8 => new(GLEnum.R8, PixelFormat.Red, PixelType.UnsignedByte),
        RenderTextureFormat.R16 => new(GLEnum.R16, PixelFormat.Red, PixelType.UnsignedShort),
        RenderTextureFormat.RG16 => new(GLEnum.RG8, PixelFormat.RG, PixelType.UnsignedByte),
        RenderTextureFormat.RG32 => new(GLEnum.RG16, PixelFormat.RG, PixelType.UnsignedShort),
        RenderTextureFormat.RGB111110Float => new(GLEnum.R11fG11fB10f, PixelFormat.Rgb, PixelType.Float),
        RenderTextureFormat.Depth or RenderTextureFormat.Shadowmap => new(GLEnum.DepthComponent24, PixelFormat.DepthComponent, PixelType.UnsignedInt),
        _ => null,
    };
}
