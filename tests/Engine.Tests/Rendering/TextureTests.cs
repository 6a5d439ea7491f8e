/*
 * Runs render textures against the headless device: the pool of temporary ones, clearing and
 * copying, and creation on demand. xUnit makes an instance for each test, so the stage is built
 * before it and disposed after it, even when it fails. Stepping the shared host lets frames pass,
 * which is how released textures grow old.
 */
using System;

namespace Engine.Tests;

public sealed class TextureTests : IDisposable
{
    readonly Stage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Parts_are_written_by_themselves() => TextureContract.PartsOfATextureAreWrittenByThemselves();

    [Fact]
    public void Temporary_textures_come_again_and_die_unused()
    {
        var texture = RenderTexture.GetTemporary(64, 64, 0, RenderTextureFormat.R8);
        RenderTexture.ReleaseTemporary(texture);
        Assert.NotEqual(texture, RenderTexture.GetTemporary(64, 32, 0, RenderTextureFormat.R8));
        // The pool goes by what is asked for: a height of 32 got another texture, the same request
        // gets this one back.
        Assert.Equal(texture, RenderTexture.GetTemporary(64, 64, 0, RenderTextureFormat.R8));
        (texture.filterMode, texture.wrapMode, texture.anisoLevel, texture.useMipMap) = (FilterMode.Point, TextureWrapMode.Repeat, 4, true);
        RenderTexture.ReleaseTemporary(texture);
        // Handed out again, the texture has its default settings, not those its last user left.
        Assert.Equal(texture, RenderTexture.GetTemporary(64, 64, 0, RenderTextureFormat.R8));
        Assert.Equal((FilterMode.Bilinear, TextureWrapMode.Clamp, 1, false), (texture.filterMode, texture.wrapMode, texture.anisoLevel, texture.useMipMap));
        RenderTexture.ReleaseTemporary(texture);
        RenderTexture.ReleaseTemporary(texture);
        for (int i = 0; i < 20; i++) TestHost.Get().Step(0.01);
        // The variable still holds the object; the overloaded comparison tells that it was
        // destroyed.
        Assert.True(texture == null);
        Assert.NotEqual(texture, RenderTexture.GetTemporary(64, 64, 0, RenderTextureFormat.R8));
    }

    /// <summary>While its edge is dragged there is another one in every frame.</summary>
    [Fact]
    public void Temporary_textures_of_a_window_that_had_another_size_die_at_once()
    {
        TestHost.Get().Step(0.01);
        Vector2Int size = Graphics.Device.WindowSize;
        var texture = RenderTexture.GetTemporary(size.x, size.y);
        RenderTexture.ReleaseTemporary(texture);
        TestHost.Get().Step(0.01);
        // A frame with the same window leaves it in the pool; once the window is a pixel wider, a
        // single frame ends it.
        Assert.False(texture == null);
        Graphics.Device.WindowSize = new Vector2Int(size.x + 1, size.y);
        TestHost.Get().Step(0.01);
        Assert.True(texture == null);
        Graphics.Device.WindowSize = size;
    }

    [Fact]
    public void Clears_and_copies_reach_every_pixel_and_leave_the_active_target()
    {
        RenderTexture from = new(4, 4, 0), to = new(4, 4, 0), active = new(2, 2, 0);
        RenderTexture.active = from;
        Graphics.Clear(true, true, Color.red);
        RenderTexture.active = active;
        Graphics.Blit(from, to);
        Assert.Equal(active, RenderTexture.active);
        // Copying a texture onto itself has to keep its pixels, which are read only after this.
        Graphics.Blit(to, to);
        RenderTexture.active = null;
        var pixels = new Color32[16];
        Graphics.Device.ReadPixels(to.RequireTarget(), new RectInt(0, 0, 4, 4), pixels);
        Assert.All(pixels, pixel => Assert.Equal(new Color32(255, 0, 0, 255), pixel));
    }

    [Fact]
    public void Released_render_textures_are_made_anew_when_used()
    {
        var texture = new RenderTexture(4, 4, 16);
        Assert.False(texture.IsCreated());
        Assert.True(texture.Create());
        int old = texture.RequireTarget();
        texture.antiAliasing = 4;
        // A new sample count needs another target, so the handle changes although the object
        // stays.
        Assert.NotEqual(old, texture.RequireTarget());
        texture.Release();
        Assert.Equal((false, true), (texture.IsCreated(), texture != null));
    }
}
