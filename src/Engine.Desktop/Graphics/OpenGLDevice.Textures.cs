/*
 * Makes, fills, samples and deletes textures, and the render targets that draw into them. Texture
 * edits go through BindForEdit, which keeps the record of bound units true. A target is known by
 * the name of the framebuffer drawn into; with several samples its texture hangs on a second
 * framebuffer, Resolved, and ResolveTarget carries the picture across. Methods that bind other
 * framebuffers on the way finish with BackToTarget, so drawing continues in the one that _target
 * names.
 */
using System;
using System.Collections.Generic;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

public sealed partial class OpenGLDevice
{
    /// <summary>
    /// CreateTexture fills this and WriteTexture reads the format and size from it. Textures of
    /// render targets are not entered, so they cannot be written that way.
    /// </summary>
    readonly Dictionary<uint, TextureShape> _shapes = [];
    readonly HashSet<uint> _cubes = [];

    /// <summary>
    /// The key is the framebuffer drawn into. The window is target 0 and has no entry, so lookups
    /// must treat it apart.
    /// </summary>
    readonly Dictionary<int, RenderTarget> _targets = [];
    int _target;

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
        // This must come before BindForEdit, which looks here for the kind of texture, and the
        // first bind fixes that kind for good.
        if (shape.IsCube) _cubes.Add(texture);
        var target = BindForEdit((int)texture);
        // The last level is Levels - 1, so one level gives 0. With a higher limit than there are
        // levels, the texture would be incomplete for mipmap filters.
        _gl.TexParameter(target, TextureParameterName.TextureMaxLevel, shape.Levels - 1);
        // The only stored channel is read as alpha, and the color is white.
        if (shape.Format == TextureFormat.Alpha8) Swizzle(target, GLEnum.One, GLEnum.One, GLEnum.One, GLEnum.Red);
        // The stored channels are in the order A, R, G, B, so red is read from the second, green
        // from the third, blue from the fourth and alpha from the first.
        if (shape.Format == TextureFormat.ARGB32) Swizzle(target, GLEnum.Green, GLEnum.Blue, GLEnum.Alpha, GLEnum.Red);
        return (int)texture;
    }

    public unsafe void WriteTexture(int texture, int face, int level, RectInt area, ReadOnlySpan<byte> pixels)
    {
        var target = BindForEdit(texture);
        // The six faces have consecutive numbers starting at positive X, so face 3 is negative Y.
        if (target == TextureTarget.TextureCubeMap) target = TextureTarget.TextureCubeMapPositiveX + face;
        var shape = _shapes[(uint)texture];
        var layout = PixelLayout.Of(shape.Format);
        uint width = (uint)area.width, height = (uint)area.height;
        // Sizes halve with each level but stop at 1: a 256 by 64 texture has a level 7 of 2 by 1,
        // as 64 >> 7 is 0.
        uint levelWidth = (uint)Math.Max(1, shape.Width >> level), levelHeight = (uint)Math.Max(1, shape.Height >> level);
        if (layout.IsCompressed)
        {
            // Compressed data replaces the level with an image of the area's size and ignores its
            // x and y, so the area must cover the level.
            _gl.CompressedTexImage2D(target, level, (InternalFormat)layout.Internal, width, height, 0, pixels);
            return;
        }
        if ((width, height) == (levelWidth, levelHeight))
        {
            _gl.TexImage2D(target, level, (InternalFormat)layout.Internal, width, height, 0, layout.Format, layout.Type, pixels);
            return;
        }
        // A level without storage reports the width 0. TexSubImage2D can only write into storage,
        // so the level is first allocated at its full size.
        _gl.GetTexLevelParameter(target, level, GetTextureParameter.TextureWidth, out int present);
        if (present == 0) _gl.TexImage2D(target, level, (InternalFormat)layout.Internal, levelWidth, levelHeight, 0, layout.Format, layout.Type, null);
        _gl.TexSubImage2D(target, level, area.x, area.y, width, height, layout.Format, layout.Type, pixels);
    }

    public void GenerateMipmaps(int texture) => _gl.GenerateMipmap(BindForEdit(texture));

    public void SetSampling(int texture, FilterMode filter, TextureWrapMode wrap, int anisotropy)
    {
        var target = BindForEdit(texture);
        // This reads back the limit set when the texture was made; the name ending in Sgis has the
        // same number as TextureMaxLevel. A mipmap filter is chosen only if there is more than one
        // level.
        _gl.GetTexParameter(target, GetTextureParameter.TextureMaxLevelSgis, out int lastLevel);
        bool levels = lastLevel > 0;
        var smaller = filter switch
        {
            FilterMode.Point => levels ? GLEnum.NearestMipmapNearest : GLEnum.Nearest,
            FilterMode.Bilinear => levels ? GLEnum.LinearMipmapNearest : GLEnum.Linear,
            _ => levels ? GLEnum.LinearMipmapLinear : GLEnum.Linear,
        };
        // MirrorOnce needs an extension, and without it the texture mirrors endlessly.
        var edge = wrap switch
        {
            TextureWrapMode.Clamp => GLEnum.ClampToEdge,
            TextureWrapMode.MirrorOnce when _mirrorsOnce => GLEnum.MirrorClampToEdge,
            TextureWrapMode.Mirror or TextureWrapMode.MirrorOnce => GLEnum.MirroredRepeat,
            _ => GLEnum.Repeat,
        };
        _gl.TexParameter(target, TextureParameterName.TextureMinFilter, (int)smaller);
        _gl.TexParameter(target, TextureParameterName.TextureMagFilter, (int)(filter == FilterMode.Point ? GLEnum.Nearest : GLEnum.Linear));
        _gl.TexParameter(target, TextureParameterName.TextureWrapS, (int)edge);
        _gl.TexParameter(target, TextureParameterName.TextureWrapT, (int)edge);
        if (_extensions.Contains("GL_EXT_texture_filter_anisotropic"))
            _gl.TexParameter(target, TextureParameterName.TextureMaxAnisotropy, Math.Clamp(anisotropy, 1f, 16f));
    }

    void DeleteTexture(uint texture)
    {
        // OpenGL may give the freed name to a new texture, and an old entry in _cubes would bind a
        // flat one as a cube.
        _shapes.Remove(texture);
        _cubes.Remove(texture);
        _gl.DeleteTexture(texture);
    }

    /// <summary>Binds on the last unit, which no shader reads.</summary>
    TextureTarget BindForEdit(int texture)
    {
        // SetTexture does nothing if the texture is bound here already, and then another unit may
        // be active. Activate makes sure that the edits that follow reach this one.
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

    public bool Supports(RenderTextureFormat format) => PixelLayout.Of(format) != null;

    /// <summary>With fewer samples where the card has no more. All is black and far away until something is drawn.</summary>
    public unsafe int CreateTarget(in TargetShape wanted, out int texture)
    {
        // A wish for 8 samples becomes 4 on a card that has at most 4, and the stored shape shows
        // the 4.
        var shape = wanted with { Samples = Math.Min(wanted.Samples, _mostSamples) };
        var layout = PixelLayout.Of(shape.Format) ?? throw new NotSupportedException($"The graphics device cannot draw into the format {shape.Format}");
        uint width = (uint)shape.Width, height = (uint)shape.Height, color = _gl.GenTexture();
        texture = (int)color;
        BindForEdit(texture);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, shape.Levels - 1);
        _gl.TexImage2D(TextureTarget.Texture2D, 0, (InternalFormat)layout.Internal, width, height, 0, layout.Format, layout.Type, null);

        bool onlyDepth = layout.Format == PixelFormat.DepthComponent;
        var place = onlyDepth ? FramebufferAttachment.DepthAttachment : FramebufferAttachment.ColorAttachment0;
        // With one sample a single framebuffer is both drawn into and resolved. With more,
        // resolved keeps the texture while drawn gets a renderbuffer with several samples.
        uint resolved = _gl.GenFramebuffer(), drawn = resolved, colorBuffer = 0, depthBuffer = 0;
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, resolved);
        _gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, place, TextureTarget.Texture2D, color, 0);
        if (shape.Samples > 1)
        {
            // The framebuffer with the texture is still bound here, and the clear further down
            // reaches only the drawn one.
            Clear(color: true, depth: true, default, 1);
            drawn = _gl.GenFramebuffer();
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, drawn);
            colorBuffer = AttachBuffer(shape, place, layout.Internal);
        }
        if (shape.DepthBits > 0 && !onlyDepth)
            depthBuffer = AttachBuffer(shape, FramebufferAttachment.DepthAttachment, shape.DepthBits <= 16 ? GLEnum.DepthComponent16 : GLEnum.DepthComponent24);
        if (onlyDepth)
        {
            // A framebuffer without a color attachment counts as incomplete while it names one for
            // drawing or reading, so both are switched off before the status check.
            _gl.DrawBuffer(DrawBufferMode.None);
            _gl.ReadBuffer(ReadBufferMode.None);
        }

        var status = _gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer);
        if (status == GLEnum.FramebufferComplete) Clear(color: true, depth: true, default, 1);
        // The entry is stored before the status is judged, so that the deletion after a refusal
        // can find and free all its objects.
        _targets[(int)drawn] = new RenderTarget(shape, drawn, color) { Resolved = resolved, ColorBuffer = colorBuffer, DepthBuffer = depthBuffer };
        BackToTarget();
        if (status == GLEnum.FramebufferComplete) return (int)drawn;
        Delete(Engine.DeviceObject.Target, (int)drawn);
        throw new NotSupportedException($"The graphics device refuses the target {shape}: {status}");
    }

    /// <summary>
    /// Attaches to the framebuffer bound at the time, so the caller binds that first.
    /// </summary>
    uint AttachBuffer(in TargetShape shape, FramebufferAttachment place, GLEnum format)
    {
        uint buffer = _gl.GenRenderbuffer();
        _gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
        // A count of 0 asks for ordinary storage, so Samples of 1 is passed on as 0.
        uint samples = shape.Samples > 1 ? (uint)shape.Samples : 0;
        _gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, samples, (InternalFormat)format, (uint)shape.Width, (uint)shape.Height);
        _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer);
        return buffer;
    }

    /// <summary>
    /// The texture of a target with several samples shows what was drawn only after this call, and
    /// smaller levels are rebuilt from the new picture. The window is not accepted, having no entry
    /// in _targets.
    /// </summary>
    public void ResolveTarget(int target)
    {
        var known = _targets[target];
        if (known.Resolved != known.Framebuffer) Join(known.Framebuffer, known.Resolved, known.Shape.Width, known.Shape.Height);
        if (known.Shape.Levels > 1) GenerateMipmaps((int)known.Texture);
    }

    public void SetTarget(int target)
    {
        if (_target != target) _gl.BindFramebuffer(FramebufferTarget.Framebuffer, (uint)target);
        _target = target;
        // The viewport is set even if the target stays the same, because WindowSize can change
        // while the window is the target.
        var size = SizeOf(target);
        _gl.Viewport(0, 0, (uint)size.x, (uint)size.y);
    }

    public void Clear(bool color, bool depth, Color value, float depthValue)
    {
        // OpenGL's clear obeys the write masks, so a state without depth writing would keep the
        // old depth. All masks are opened first and the known state's are put back after.
        _gl.ColorMask(true, true, true, true);
        _gl.DepthMask(true);
        _gl.ClearColor(value.r, value.g, value.b, value.a);
        _gl.ClearDepth(depthValue);
        _gl.Clear((color ? ClearBufferMask.ColorBufferBit : 0) | (depth ? ClearBufferMask.DepthBufferBit : 0));
        if (_stateKnown) SetMasks(_state);
    }

    public void CopyWindow(int target) => Join(0, (uint)target, WindowSize.x, WindowSize.y);

    public void ReadPixels(int target, RectInt area, Span<Color32> pixels)
    {
        // A target is read from the framebuffer with its texture, after a resolve if that is a
        // separate one.
        uint source = target == 0 ? 0 : _targets[target].Resolved, joined = 0, buffer = 0;
        if (target != 0 && source != target) ResolveTarget(target);
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, source);
        if (target == 0 && _gl.GetInteger(GetPName.SampleBuffers) > 0)
        {
            // A window with several samples cannot be read directly.
            joined = _gl.GenFramebuffer();
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, joined);
            buffer = AttachBuffer(new TargetShape(WindowSize.x, WindowSize.y, default, 0, 1, 1), FramebufferAttachment.ColorAttachment0, GLEnum.Rgba8);
            Join(0, joined, WindowSize.x, WindowSize.y);
            // Join ends by binding the current target again, so the joined framebuffer has to be
            // bound once more for reading.
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, joined);
        }
        _gl.ReadPixels(area.x, area.y, (uint)area.width, (uint)area.height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        if (joined != 0) _gl.DeleteFramebuffer(joined);
        if (buffer != 0) _gl.DeleteRenderbuffer(buffer);
        BackToTarget();
    }

    void Join(uint source, uint target, int width, int height)
    {
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, source);
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        // Both rectangles have the same size, as OpenGL demands when the source has several
        // samples. Only color is copied, not depth.
        _gl.BlitFramebuffer(0, 0, width, height, 0, 0, width, height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        BackToTarget();
    }

    /// <summary>Textures are made and joined also between two draws, when a shader first asks for them: the picture goes on where it was.</summary>
    void BackToTarget() => _gl.BindFramebuffer(FramebufferTarget.Framebuffer, (uint)_target);

    void DeleteTarget(int target)
    {
        if (!_targets.Remove(target, out var old)) return;
        _gl.DeleteTexture(old.Texture);
        _gl.DeleteRenderbuffer(old.ColorBuffer);
        _gl.DeleteRenderbuffer(old.DepthBuffer);
        _gl.DeleteFramebuffer(old.Framebuffer);
        // With one sample this is the same name as the line before, and OpenGL ignores names that
        // no longer exist, as it ignores a 0 for a missing renderbuffer.
        _gl.DeleteFramebuffer(old.Resolved);
        // OpenGL falls back to the window when the bound framebuffer is deleted, so _target must
        // follow.
        if (_target != target) return;
        _target = 0;
        BackToTarget();
    }

    Vector2Int SizeOf(int target) => target == 0 ? WindowSize : new Vector2Int(_targets[target].Shape.Width, _targets[target].Shape.Height);
}
