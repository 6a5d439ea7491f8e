/*
 * Checks textures and render targets by drawing them with Graphics.Blit or Graphics.Clear and
 * reading the pixels back through PixelScene.Read. Covered are sample counts, depth buffers, wrap
 * modes, smaller levels and pictures wider than the card takes. The constructor sets up the
 * graphics context before a test makes its first texture.
 */
using System;
using System.Linq;
using System.Runtime.InteropServices;

namespace Engine.Tests;

public sealed class TextureTests
{
    static readonly Color32 s_red = new(255, 0, 0, 255), s_green = new(0, 255, 0, 255), s_white = new(255, 255, 255, 255);

    public TextureTests() => GraphicsContext.Get();

    [Fact]
    public void Targets_take_as_many_samples_as_the_card_has()
    {
        var target = new RenderTexture(4, 4, 24) { antiAliasing = 1024 };
        RenderTexture.active = target;
        Graphics.Clear(true, true, Color.red);
        RenderTexture.active = null;
        Assert.All(PixelScene.Read(target), pixel => Assert.Equal(s_red, pixel));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(4)]
    public void Copies_with_a_depth_test_reach_a_new_texture(int samples)
    {
        var target = new RenderTexture(4, 4, 24) { antiAliasing = samples };
        // Nothing clears the target beforehand, so the copy must arrive whatever the depth test
        // finds in the new buffer.
        Graphics.Blit(Texture2D.white, target, PixelScene.Unlit(Color.red));
        Assert.All(PixelScene.Read(target), pixel => Assert.Equal(s_red, pixel));
    }

    [Theory]
    [InlineData(TextureWrapMode.MirrorOnce, "grrg gggg")]
    [InlineData(TextureWrapMode.Mirror, "grrg grrg")]
    [InlineData(TextureWrapMode.Clamp, "rrrg gggg")]
    [InlineData(TextureWrapMode.Repeat, "rgrg rgrg")]
    public void Beyond_the_edge_a_picture_goes_on_as_it_is_told(TextureWrapMode mode, string expected)
    {
        // A pixel of the target is half a picture wide, so each pair of letters is one picture and
        // the second pair is the picture itself, "rg". MirrorOnce gives "gr" before it and then
        // stays at the last colour, green.
        var picture = new Texture2D(2, 1, TextureFormat.RGBA32, false) { filterMode = FilterMode.Point, wrapMode = mode };
        picture.SetPixels32([s_red, s_green]);
        var target = new RenderTexture(8, 1, 0);
        var material = PixelScene.Unlit(Color.white);
        // From -1 to 3 across the target.
        (material.mainTextureScale, material.mainTextureOffset) = (new Vector2(4, 1), new Vector2(-1, 0));
        Graphics.Blit(picture, target, material);
        string seen = string.Concat(PixelScene.Read(target).Select(pixel => pixel.r > 0 ? 'r' : 'g'));
        Assert.Equal(expected, seen.Insert(4, " "));
    }

    [Fact]
    public void Smaller_levels_are_those_of_the_program_until_it_writes_pixels()
    {
        var picture = new Texture2D(2, 2);
        // Four pixels for the 2 x 2 level, then one for the 1 x 1 level. An average of the red
        // ones could not be green, so the colour tells where the level came from.
        Color32[] levels = [s_red, s_red, s_red, s_red, s_green];
        picture.LoadRawData(MemoryMarshal.AsBytes<Color32>(levels));
        picture.Apply();
        Assert.Equal(s_green, Shrink(picture));
        // Only the large level is written here, and Apply has to make the small one anew from it.
        picture.SetPixels32([s_white, s_white, s_white, s_white]);
        picture.Apply();
        Assert.Equal(s_white, Shrink(picture));
        picture.LoadRawData(MemoryMarshal.AsBytes<Color32>(levels));
        picture.Apply(mipmaps: false);
        Assert.Equal(s_green, Shrink(picture));

        static Color32 Shrink(Texture2D picture)
        {
            var target = new RenderTexture(1, 1, 0);
            // Drawn into one pixel, the 2 x 2 picture is seen through its 1 x 1 level.
            Graphics.Blit(picture, target);
            return PixelScene.Read(target)[0];
        }
    }

    [Fact]
    public void A_picture_that_is_too_large_is_shown_smaller_or_white_with_a_word()
    {
        // Twice the limit, so the picture's second level just fits.
        int width = Graphics.Device.LargestTexture * 2;
        string log = "";
        Application.LogCallback listen = (message, _, _) => log += message;
        Application.logMessageReceived += listen;
        Texture2D withLevels = new(width, 1, TextureFormat.R8, true), without = new(width, 1, TextureFormat.R8, false) { name = "panorama" };
        // Room for all levels at a byte per pixel, for a width that is a power of two: 8 + 4 + 2 +
        // 1 = 15 = 2 * 8 - 1.
        byte[] pixels = new byte[width * 2 - 1];
        Array.Fill(pixels, (byte)255);
        withLevels.LoadRawData(pixels);
        without.LoadRawData(pixels.AsSpan(0, width));
        // The tuple is evaluated from left to right, so the log is read after the picture was
        // drawn and must still be empty. R8 holds red alone, hence red and not white.
        Assert.Equal((s_red, ""), (See(withLevels), log));
        // Without smaller levels there is nothing that fits, so white is drawn and the message is
        // logged, which the last assert reads.
        Assert.Equal(s_white, See(without));
        Application.logMessageReceived -= listen;
        Assert.Contains($"'panorama' is drawn white: it has {width} x 1 pixels", log);

        static Color32 See(Texture2D picture)
        {
            var target = new RenderTexture(4, 1, 0);
            Graphics.Blit(picture, target);
            return PixelScene.Read(target)[0];
        }
    }
}
