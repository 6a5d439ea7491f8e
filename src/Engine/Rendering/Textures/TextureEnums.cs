/*
 * Names the filter, wrap and pixel format choices of textures and render textures, each with a
 * fixed number.
 */
namespace Engine;

public enum FilterMode { Point = 0, Bilinear = 1, Trilinear = 2 }

public enum TextureWrapMode { Repeat = 0, Clamp = 1, Mirror = 2, MirrorOnce = 3 }

/// <summary>Pixel layouts of loaded textures; the block formats are kept as the content tool packed them.</summary>
public enum TextureFormat
{
    Alpha8 = 1, RGB24 = 3, RGBA32 = 4, ARGB32 = 5, RGB565 = 7, R16 = 9, DXT1 = 10, DXT5 = 12, RGBA4444 = 13, BGRA32 = 14,
    /// <summary>
    /// TextureLayout.BlockOf has no size for the two Crunched formats, so creating a Texture2D with
    /// one throws.
    /// </summary>
    RHalf = 15, RGHalf = 16, RGBAHalf = 17, RFloat = 18, RGFloat = 19, RGBAFloat = 20, BC7 = 25, DXT1Crunched = 28, DXT5Crunched = 29,
    ETC_RGB4 = 34, ETC2_RGB = 45, ETC2_RGBA8 = 47, ASTC_4x4 = 48, ASTC_5x5 = 49, ASTC_6x6 = 50, ASTC_8x8 = 51, ASTC_10x10 = 52, ASTC_12x12 = 53,
    R8 = 63,
}

/// <summary>
/// RenderTextureLoader reads these names from JSON, so renaming one breaks the assets that use it.
/// The zero value is ARGB32, not Default.
/// </summary>
public enum RenderTextureFormat
{
    ARGB32 = 0, Depth = 1, ARGBHalf = 2, Shadowmap = 3, RGB565 = 4, ARGB4444 = 5, ARGB1555 = 6, Default = 7, ARGB2101010 = 8, DefaultHDR = 9,
    ARGB64 = 10, ARGBFloat = 11, RGFloat = 12, RGHalf = 13, RFloat = 14, RHalf = 15, R8 = 16, ARGBInt = 17, RGInt = 18, RInt = 19, BGRA32 = 20,
    RGB111110Float = 22, RG32 = 23, RGBAUShort = 24, RG16 = 25, BGRA10101010_XR = 26, BGR101010_XR = 27, R16 = 28,
}

public enum RenderTextureReadWrite { Default = 0, Linear = 1, sRGB = 2 }
