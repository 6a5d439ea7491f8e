using System;
using System.Collections.Generic;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

public sealed partial class OpenGLDevice
{
    readonly Dictionary<uint, TextureShape> _shapes = [];
    readonly HashSet<uint> _cubes = [];

    public bool Supports(TextureFormat format) => format switch
    {
        TextureFormat.DXT1 or TextureFormat.DXT5 => _extensions.Contains("GL_EXT_texture_compression_s3tc"),
        TextureFormat.BC7 => _extensions.Contains("GL_ARB_texture_compression_bptc"),
        TextureFormat.ETC_RGB4 or TextureFormat.ETC2_RGB or TextureFormat.ETC2_RGBA8 => _extensions.Contains("GL_ARB_ES3_compatibility"),
        >= TextureFormat.ASTC_4x4 and <= TextureFormat.ASTC_12x12 => _extensions.Contains("GL_KHR_texture_compression_astc_ldr"),
        _ => true,
    };

    public int CreateTexture(in TextureShape shape)
    {
        uint texture = _gl.GenTexture();
        _shapes[texture] = shape;
        if (shape.IsCube) _cubes.Add(texture);
        var target = BindForEdit((int)texture);
        _gl.TexParameter(target, TextureParameterName.TextureMaxLevel, shape.Levels - 1);
        if (shape.Format == TextureFormat.Alpha8) Swizzle(target, GLEnum.One, GLEnum.One, GLEnum.One, GLEnum.Red);
        if (shape.Format == TextureFormat.ARGB32) Swizzle(target, GLEnum.Green, GLEnum.Blue, GLEnum.Alpha, GLEnum.Red);
        return (int)texture;
    }

    public unsafe void WriteTexture(int texture, int face, int level, RectInt area, ReadOnlySpan<byte> pixels)
    {
        var target = BindForEdit(texture);
        if (target == TextureTarget.TextureCubeMap) target = TextureTarget.TextureCubeMapPositiveX + face;
        var shape = _shapes[(uint)texture];
        var layout = PixelLayout.Of(shape.Format);
        uint width = (uint)area.width, height = (uint)area.height;
        uint levelWidth = (uint)Math.Max(1, shape.Width >> level), levelHeight = (uint)Math.Max(1, shape.Height >> level);
        if (layout.IsCompressed)
        {
            _gl.CompressedTexImage2D(target, level, (InternalFormat)layout.Internal, width, height, 0, pixels);
            return;
        }
        if ((width, height) == (levelWidth, levelHeight))
        {
            _gl.TexImage2D(target, level, (InternalFormat)layout.Internal, width, height, 0, layout.Format, layout.Type, pixels);
            return;
        }
        _gl.GetTexLevelParameter(target, level, GetTextureParameter.TextureWidth, out int present);
        if (present == 0) _gl.TexImage2D(target, level, (InternalFormat)layout.Internal, levelWidth, levelHeight, 0, layout.Format, layout.Type, null);
        _gl.TexSubImage2D(target, level, area.x, area.y, width, height, layout.Format, layout.Type, pixels);
    }

    public void GenerateMipmaps(int texture) => _gl.GenerateMipmap(BindForEdit(texture));

    public void SetSampling(int texture, FilterMode filter, TextureWrapMode wrap, int anisotropy)
    {
        var target = BindForEdit(texture);
        _gl.GetTexParameter(target, GetTextureParameter.TextureMaxLevelSgis, out int lastLevel);
        bool levels = lastLevel > 0;
        var smaller = filter switch
        {
            FilterMode.Point => levels ? GLEnum.NearestMipmapNearest : GLEnum.Nearest,
            FilterMode.Bilinear => levels ? GLEnum.LinearMipmapNearest : GLEnum.Linear,
            _ => levels ? GLEnum.LinearMipmapLinear : GLEnum.Linear,
        };
        var edge = wrap switch
        {
            TextureWrapMode.Clamp => GLEnum.ClampToEdge,
            TextureWrapMode.Mirror or TextureWrapMode.MirrorOnce => GLEnum.MirroredRepeat,
            _ => GLEnum.Repeat,
        };
        _gl.TexParameter(target, TextureParameterName.TextureMinFilter, (int)smaller);
        _gl.TexParameter(target, TextureParameterName.TextureMagFilter, (int)(filter == FilterMode.Point ? GLEnum.Nearest : GLEnum.Linear));
        _gl.TexParameter(target, TextureParameterName.TextureWrapS, (int)edge);
        _gl.TexParameter(target, TextureParameterName.TextureWrapT, (int)edge);
        if (_extensions.Contains("GL_EXT_texture_filter_anisotropic")) _gl.TexParameter(target, TextureParameterName.TextureMaxAnisotropy, Math.Clamp(anisotropy, 1f, 16f));
    }

    void DeleteTexture(uint texture)
    {
        _shapes.Remove(texture);
        _cubes.Remove(texture);
        _gl.DeleteTexture(texture);
    }

    /// <summary>Binds on the last unit, which no shader reads.</summary>
    TextureTarget BindForEdit(int texture)
    {
        SetTexture(MostUnits - 1, texture);
        Activate(MostUnits - 1);
        return _cubes.Contains((uint)texture) ? TextureTarget.TextureCubeMap : TextureTarget.Texture2D;
    }

    void Swizzle(TextureTarget target, GLEnum r, GLEnum g, GLEnum b, GLEnum a)
    {
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleR, (int)r);
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleG, (int)g);
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleB, (int)b);
        _gl.TexParameter(target, TextureParameterName.TextureSwizzleA, (int)a);
    }
}
