/*
 * Writes pixels to 4 by 4 textures, first through Texture2D and then straight through the graphics
 * device, and checks that writing one rectangle leaves the rest alone. Look brings a texture into
 * a render target, and Read turns its 16 pixels into letters for the asserts to compare.
 */
using System;
using System.Linq;
using System.Runtime.InteropServices;
using Engine;

/// <summary>What every graphics device does with the pixels of a texture; the tests of each run it.</summary>
static class TextureContract
{
    internal static void PartsOfATextureAreWrittenByThemselves()
    {
        var texture = new Texture2D(4, 4, TextureFormat.RGBA32, mipmaps: false) { filterMode = FilterMode.Point };
        texture.SetPixels32([.. Enumerable.Repeat(new Color32(255, 255, 255, 255), 16)]);
        Assert.Equal("wwww wwww wwww wwww", Look(texture));
        // Covers x 1 and 2 of row 1, which are pixels 5 and 6, so the second group reads wrbw.
        texture.SetPixels32(1, 1, 2, 1, [new Color32(255, 0, 0, 255), new Color32(0, 0, 0, 255)]);
        texture.SetPixels32(3, 3, 1, 1, [new Color32(0, 0, 0, 255)]);
        texture.Apply();
        Assert.Equal("wwww wrbw wwww wwwb", Look(texture));
        EngineObject.DestroyImmediate(texture);

        IGraphicsDevice device = Graphics.Device;
        int bare = device.CreateTexture(new TextureShape(4, 4, TextureFormat.RGBA32, 1));
        Color32[] white = [.. Enumerable.Repeat(new Color32(255, 255, 255, 255), 8)];
        // Each half is 2 by 4, the 8 pixels of white; at x 0 and 2 they fill the texture.
        foreach (int half in (int[])[0, 2]) device.WriteTexture(bare, 0, 0, new RectInt(half, 0, 2, 4), MemoryMarshal.AsBytes<Color32>(white));
        Assert.Equal("wwww wwww wwww wwww", Look(bare));
        device.Delete(DeviceObject.Texture, bare);
    }

    static string Look(Texture2D texture)
    {
        var target = new RenderTexture(4, 4, 0);
        Graphics.Blit(texture, target);
        return Read(target);
    }

    static string Look(int texture)
    {
        var target = new RenderTexture(4, 4, 0);
        Graphics.Device.Copy(texture, target.RequireTarget());
        return Read(target);
    }

    /// <summary>
    /// Destroys the target, so a caller must not use it afterwards.
    /// </summary>
    static string Read(RenderTexture target)
    {
        Span<Color32> pixels = stackalloc Color32[16];
        Graphics.Device.ReadPixels(target.RequireTarget(), new RectInt(0, 0, 4, 4), pixels);
        EngineObject.DestroyImmediate(target);
        string letters = "";
        // Green is tested before red because white has both; the other way round white would read
        // as r.
        for (int i = 0; i < pixels.Length; i++) letters += (i is 4 or 8 or 12 ? " " : "") + (pixels[i].g > 0 ? 'w' : pixels[i].r > 0 ? 'r' : 'b');
        return letters;
    }
}
