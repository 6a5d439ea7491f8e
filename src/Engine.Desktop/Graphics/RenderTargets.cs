/*
 * Makes, selects, reads and deletes the framebuffers that stand behind render targets. A target's
 * number is the framebuffer that is drawn into, and _targets maps it to the texture and buffers
 * that go with it. With several samples the drawing reaches the texture only through Resolve,
 * which has to run before the texture is used; Read does that itself. _target remembers the
 * selection of Set, and the methods that bind other framebuffers for their work end by binding it
 * again.
 */
using System;
using System.Collections.Generic;
using Silk.NET.OpenGL;

namespace Engine.Desktop;

/// <summary>What can be drawn into besides the window. Target 0 is the window itself.</summary>
sealed class RenderTargets(GL gl, OpenGLDevice device, int mostSamples)
{
    readonly GL _gl = gl;
    readonly OpenGLDevice _device = device;
    readonly Dictionary<int, RenderTarget> _targets = [];
    /// <summary>The one that is drawn into.</summary>
    int _target;

    /// <summary>With fewer samples where the card has no more. All is black and far away until something is drawn.</summary>
    internal unsafe int Create(in TargetShape wanted, out int texture)
    {
        // With a limit of 4, a wish for 8 samples gives 4. The reduced shape is the one that is
        // stored, so later steps see the real count.
        var shape = wanted with { Samples = Math.Min(wanted.Samples, mostSamples) };
        // Thrown before any OpenGL object is made, so nothing has to be freed.
        var layout = PixelLayout.Of(shape.Format) ?? throw new NotSupportedException($"The graphics device cannot draw into the format {shape.Format}");
        uint width = (uint)shape.Width, height = (uint)shape.Height, color = _gl.GenTexture();
        texture = (int)color;
        _device.BindForEdit(texture);
        // Levels count from 0, so one level gives a maximum of 0. Without this limit OpenGL
        // expects a full chain of mipmaps and treats the texture as incomplete under a mipmapping
        // filter.
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, shape.Levels - 1);
        _gl.TexImage2D(TextureTarget.Texture2D, 0, (InternalFormat)layout.Internal, width, height, 0, layout.Format, layout.Type, null);

        bool onlyDepth = layout.Format == PixelFormat.DepthComponent;
        var place = onlyDepth ? FramebufferAttachment.DepthAttachment : FramebufferAttachment.ColorAttachment0;
        uint resolved = _gl.GenFramebuffer(), drawn = resolved, colorBuffer = 0, depthBuffer = 0;
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, resolved);
        _gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, place, TextureTarget.Texture2D, color, 0);
        // The framebuffer with the texture is cleared now, while it is still bound; the clear
        // further down reaches only the second framebuffer, which takes its place for drawing.
        if (shape.Samples > 1)
        {
            _device.Clear(color: true, depth: true, default, 1);
            drawn = _gl.GenFramebuffer();
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, drawn);
            colorBuffer = AttachBuffer(shape, place, layout.Internal);
        }
        // Goes to whichever framebuffer is bound, the one that is drawn into. 16 bits or fewer
        // give a 16-bit buffer, 24 or 32 a 24-bit one. A depth format needs none, since its main
        // attachment already holds the depth.
        if (shape.DepthBits > 0 && !onlyDepth)
            depthBuffer = AttachBuffer(shape, FramebufferAttachment.DepthAttachment, shape.DepthBits <= 16 ? GLEnum.DepthComponent16 : GLEnum.DepthComponent24);
        if (onlyDepth)
        {
            // There is no colour attachment to write or read, and some drivers call a framebuffer
            // incomplete that still names one.
            _gl.DrawBuffer(DrawBufferMode.None);
            _gl.ReadBuffer(ReadBufferMode.None);
        }

        var status = _gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer);
        if (status == GLEnum.FramebufferComplete) _device.Clear(color: true, depth: true, default, 1);
        // Stored before the status is judged, because Delete finds the objects of a target only
        // through this entry.
        _targets[(int)drawn] = new RenderTarget(shape, drawn, color) { Resolved = resolved, ColorBuffer = colorBuffer, DepthBuffer = depthBuffer };
        BackToTarget();
        if (status == GLEnum.FramebufferComplete) return (int)drawn;
        _device.Delete(Engine.DeviceObject.Target, (int)drawn);
        throw new NotSupportedException($"The graphics device refuses the target {shape}: {status}");
    }

    /// <summary>
    /// The order matters: the smaller levels are computed from level 0, which the join has just
    /// filled. The window has no entry, so 0 is not accepted here.
    /// </summary>
    internal void Resolve(int target)
    {
        var known = _targets[target];
        if (known.Resolved != known.Framebuffer) Join(known.Framebuffer, known.Resolved, known.Shape.Width, known.Shape.Height);
        if (known.Shape.Levels > 1) _device.GenerateMipmaps((int)known.Texture);
    }

    /// <summary>
    /// Binding is skipped for the target already selected, but the viewport is set each time, as
    /// the window may have changed its size meanwhile.
    /// </summary>
    internal void Set(int target)
    {
        if (_target != target) _gl.BindFramebuffer(FramebufferTarget.Framebuffer, (uint)target);
        _target = target;
        var size = SizeOf(target);
        _gl.Viewport(0, 0, (uint)size.x, (uint)size.y);
    }

    /// <summary>
    /// Both rectangles have the window's size, so nothing is scaled; what lies outside a smaller
    /// target is cut off.
    /// </summary>
    internal void CopyWindow(int target) => Join(0, (uint)target, _device.WindowSize.x, _device.WindowSize.y);

    internal void Read(int target, RectInt area, Span<Color32> pixels)
    {
        uint source = target == 0 ? 0 : _targets[target].Resolved, joined = 0, buffer = 0;
        if (target != 0 && source != target) Resolve(target);
        // Bound after Resolve, which ends by going back to the selected target. The query for
        // sample buffers below also answers for the framebuffer that is bound here.
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, source);
        if (target == 0 && _gl.GetInteger(GetPName.SampleBuffers) > 0)
        {
            // A window with several samples cannot be read directly.
            joined = _gl.GenFramebuffer();
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, joined);
            var window = new TargetShape(_device.WindowSize.x, _device.WindowSize.y, default, 0, 1, 1);
            buffer = AttachBuffer(window, FramebufferAttachment.ColorAttachment0, GLEnum.Rgba8);
            Join(0, joined, _device.WindowSize.x, _device.WindowSize.y);
            // Join has gone back to the selected target, so the joined copy must be bound again
            // before it is read.
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, joined);
        }
        _gl.ReadPixels(area.x, area.y, (uint)area.width, (uint)area.height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        if (joined != 0) _gl.DeleteFramebuffer(joined);
        if (buffer != 0) _gl.DeleteRenderbuffer(buffer);
        BackToTarget();
    }

    internal void Delete(int target)
    {
        // Unknown numbers, and 0 for the window, end here without effect.
        if (!_targets.Remove(target, out var old)) return;
        _gl.DeleteTexture(old.Texture);
        _gl.DeleteRenderbuffer(old.ColorBuffer);
        _gl.DeleteRenderbuffer(old.DepthBuffer);
        _gl.DeleteFramebuffer(old.Framebuffer);
        // Without multisampling this is the same number as the line before; OpenGL ignores names
        // that no longer exist, and 0 as well.
        _gl.DeleteFramebuffer(old.Resolved);
        if (_target != target) return;
        // Otherwise BackToTarget would bind a framebuffer that is gone.
        _target = 0;
        BackToTarget();
    }

    /// <summary>
    /// Copies colour only, between rectangles of equal size, as OpenGL demands when samples are
    /// joined. Reading and drawing are bound apart here; BackToTarget sets both again.
    /// </summary>
    void Join(uint source, uint target, int width, int height)
    {
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, source);
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        _gl.BlitFramebuffer(0, 0, width, height, 0, 0, width, height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        BackToTarget();
    }

    /// <summary>
    /// The caller must have bound the framebuffer that is to get the buffer. Colour and depth use
    /// the same shape, which gives them the equal sample counts that a complete framebuffer needs.
    /// </summary>
    uint AttachBuffer(in TargetShape shape, FramebufferAttachment place, GLEnum format)
    {
        uint buffer = _gl.GenRenderbuffer();
        _gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
        uint samples = shape.Samples > 1 ? (uint)shape.Samples : 0;
        _gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, samples, (InternalFormat)format, (uint)shape.Width, (uint)shape.Height);
        _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer);
        return buffer;
    }

    /// <summary>Textures are made and joined also between two draws, when a shader first asks for them: the picture goes on where it was.</summary>
    void BackToTarget() => _gl.BindFramebuffer(FramebufferTarget.Framebuffer, (uint)_target);

    Vector2Int SizeOf(int target) => target == 0 ? _device.WindowSize : new Vector2Int(_targets[target].Shape.Width, _targets[target].Shape.Height);
}
