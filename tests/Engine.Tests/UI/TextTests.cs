/*
 * Checks how text is measured, broken into lines and turned into quads, and how a font fills its
 * texture with glyphs. Line and width tests go through Write, which uses the one shared layout:
 * Arrange must come first, since Write and Size take what it left there. Tests of resting text
 * draw a canvas frame by frame instead. UiStage.Font is shared among tests, so those that fill a
 * texture to its end or add a fallback make a font of their own.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Runtime.CompilerServices;

namespace Engine.Tests;

public class TextTests
{
    /// <summary>
    /// The results are compared as a whole, so two texts count as equal when width, number of quads
    /// and height all agree. A quad has four vertices. The 500 x 500 rectangle merely places the
    /// quads; lines break at the width given to Arrange.
    /// </summary>
    static (float Width, int Quads, float Height) Write(string text, float width = float.PositiveInfinity)
    {
        var quads = new QuadList();
        TextLayout.Shared.Arrange(text, UiStage.Font, new TextStyle(Color.white, 20, false, false), width, true);
        TextLayout.Shared.Write(quads, UiStage.Font, new Rect(0, 0, 500, 500), TextAnchor.UpperLeft, false);
        return (TextLayout.Shared.Size.x, quads.Vertices.Length / 4, TextLayout.Shared.Size.y);
    }

    [Fact]
    public void Zeros_and_marks_take_no_room()
    {
        TestHost.Get();
        Assert.Equal(Write("ab"), Write("a\0b"));
        Assert.Equal(Write("a\nb"), Write("a\r\nb"));
        Assert.Equal(Write("ab"), Write("<color=#FF0000>a</color><i>b</i>"));
        // A "<" that opens no tag is written as it stands, while a closing tag without its opening
        // one vanishes.
        Assert.Equal(Write("1 < 2"), Write("1 < 2</b>"));
        // A sprite named by a digit is expected to measure the same as that digit.
        Assert.Equal(Write("42"), Write("<sprite name=\"4\"><sprite name=\"2\">"));
        Assert.True(Write("<size=200%>a</size>").Width > Write("a").Width * 1.9f);
    }

    [Fact]
    public void Lines_break_at_blanks_and_at_chinese_characters()
    {
        TestHost.Get();
        var line = Write("one");
        // One and a half words of room hold one word, which gives three lines.
        Assert.Equal(line.Height * 3, Write("one two six", line.Width * 1.5f).Height);
        Assert.Equal(line.Height * 2, Write("one\ntwo").Height);
        // A tenth of a word is narrower than a letter. The nine letters still get a line each
        // instead of being dropped or looping without end.
        Assert.Equal(line.Height, Write("oneonetwo", line.Width * 0.1f).Height / 9, 0.01f);
        // What goes on to the next line is broken there again, and takes its height along.
        float narrow = Write("on").Width - 1;
        // The limit is one less than "on" needs. After the break at the blank the word itself has
        // to be broken once more.
        Assert.InRange(Write(" on", narrow).Width, 0, narrow);
        // "one" and the large "t" fit, but the "w" does not, so the whole word moves down. The
        // first line falls back to height 1 and the second has 2, together 3; a height left behind
        // would give 4.
        Assert.Equal(line.Height * 3, Write("one <size=200%>t</size>wo<size=200%>i</size>", Write("one <size=200%>t</size>").Width + 1).Height, 0.01f);
    }

    [Fact]
    public void A_font_that_nobody_uses_any_more_takes_its_texture_along()
    {
        HeadlessHost host = TestHost.Get();
        WeakReference texture = MakeTexture();
        host.Step(0.01);
        AsyncOperation freeing = Resources.UnloadUnusedAssets();
        while (!freeing.isDone) host.Step(0.01);
        Assert.False(texture.IsAlive);
    }

    /// <summary>
    /// Kept out of line so that no reference to the font or its texture remains in the caller's
    /// frame, where it could keep the texture alive.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    static WeakReference MakeTexture() => new(UiStage.MakeFont().material!.mainTexture);

    [Fact]
    public void Records_stay_true_however_many_characters_follow()
    {
        TestHost.Get();
        Font font = UiStage.Font;
        Assert.Equal('0', font.glyphs[0].code);
        Assert.True(font.GetGlyph('1', out Glyph one));
        // Adds up to 1024 further characters after '1'. The record of '1' must come back
        // unchanged, so its place in the texture may not move.
        for (int code = 0x100; code < 0x500; code++) font.GetGlyph(code, 40, 0, out _);
        Assert.True(font.GetGlyph('1', out Glyph again));
        Assert.Equal(one, again);
        Assert.False(font.GetGlyph(0xE0FF, out _));
        Texture2D texture = (Texture2D)font.material!.mainTexture!;
        Assert.Equal(0, texture.GetPixel32(0, 0).a);
        // Pins the size of the record in memory; a new or widened field in Glyph fails here.
        Assert.Equal(52, Unsafe.SizeOf<Glyph>());
        // The pixel just left of the letter must be empty, or filtering at the edge would show a
        // piece of a neighbour.
        Assert.Equal(0, texture.GetPixel32((int)(one.uv.xMin * texture.width) - 1, (int)(one.uv.yMin * texture.height)).a);
        int row = (int)(one.uv.yMin * texture.height) + 5;
        // Looks along a row five pixels into the letter for one that is nearly opaque, which
        // proves that the uv points at real ink.
        Assert.Contains(Enumerable.Range((int)(one.uv.xMin * texture.width), one.maxX - one.minX), x => texture.GetPixel32(x, row).a > 200);
    }

    [Fact]
    public void A_font_whose_texture_is_full_still_writes_what_it_knows()
    {
        TestHost.Get();
        var font = new Font(new FontOutline(System.IO.File.ReadAllBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")));
        int code = 0x100;
        while (font.GetGlyph(code, 160, 0, out _)) code++;
        // 159 was not asked for before. With no room left, 'W' comes back in the font's base size,
        // which the caller can scale, instead of failing.
        Assert.True(font.GetGlyph('W', 159, 0, out Glyph known));
        Assert.Equal(font.size, known.size);
    }

    /// <summary>As many new characters as before have room, and letters are never stretched by much.</summary>
    [Fact]
    public void A_title_that_grows_leaves_room_for_other_texts()
    {
        TestHost.Get();
        var font = new Font(new FontOutline(System.IO.File.ReadAllBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")));
        for (int size = 10; size <= 160; size++)
        {
            foreach (char letter in "A title of many different words: jumping quickly")
            {
                Assert.True(font.GetGlyph(letter, size, 0, out Glyph glyph));
                // A glyph may serve several sizes, but it is at least as large as asked and at
                // most a quarter larger: for 100, anything from 100 to 125.
                Assert.InRange(glyph.size, size, size * 1.25f);
            }
        }
        // After 151 sizes of the title, 200 new characters must still find room, and in exactly
        // the size asked for.
        Assert.All(Enumerable.Range(0x400, 200), code => Assert.True(font.GetGlyph(code, 28, 0, out Glyph glyph) && glyph.size == 28));
    }

    [Theory]
    [InlineData(TextAnchor.UpperLeft)]
    [InlineData(TextAnchor.MiddleLeft)]
    [InlineData(TextAnchor.LowerLeft)]
    public void A_text_that_is_cut_stays_in_its_rectangle(TextAnchor alignment)
    {
        TestHost.Get();
        var quads = new QuadList();
        // Two and a half lines of room take two whole lines of three letters, hence six quads. The
        // half line is left out, whichever the alignment.
        var place = new Rect(0, 0, 500, Write("one").Height * 2.5f);
        TextLayout.Shared.Arrange("one\ntwo\nsix\nten", UiStage.Font, new TextStyle(Color.white, 20, false, false), float.PositiveInfinity, false);
        TextLayout.Shared.Write(quads, UiStage.Font, place, alignment, true);
        quads.Measure();
        Assert.Equal(6, quads.Vertices.Length / 4);
        Assert.True(quads.Area.yMin >= place.yMin && quads.Area.yMax <= place.yMax, $"{quads.Area}");
    }

    [Fact]
    public void A_text_that_stands_still_does_so_on_whole_pixels()
    {
        TestHost.Get().Step(1 / 60d);   // within the time of this frame a pixel is a fast step
        using var stage = new Stage();
        var canvas = stage.Add<Canvas>();
        var text = UiStage.Add<global::Engine.Text>(canvas.transform, "text", new Vector2(100, 20), new Vector2(0.3f, 0.4f));
        (text.font, text.text) = (UiStage.Font, "l");
        // Frames 0 and 1 move the text by one pixel and keep the fractions 0.3 and 0.4. In frame 2
        // it stands still and is put on whole pixels.
        Vector3[] places = [.. Enumerable.Range(0, 3).Select(frame =>
        {
            if (frame < 2) text.rectTransform.anchoredPosition += Vector2.right;
            return UiStage.Draw(canvas)[0].position;
        })];
        Assert.Equal((1, 0.3f, 0.4f), (MathF.Round(places[1].x - places[0].x, 3), MathF.Round(places[1].x % 1, 3), MathF.Round(places[1].y % 1, 3)));
        Assert.Equal((0f, 0f), (places[2].x % 1, places[2].y % 1));
    }

    /// <summary>As a sign in the world does, which the camera follows more and more slowly: some frames bring no step at all.</summary>
    [Fact]
    public void A_text_that_comes_to_rest_becomes_sharp_once_and_stays_so()
    {
        using var stage = new Stage();
        var canvas = stage.Add<Canvas>();
        var text = UiStage.Add<global::Engine.Text>(canvas.transform, "text", new Vector2(100, 20));
        (text.font, text.text) = (UiStage.Font, "l");
        var places = new List<float>();
        for (float time = 0; time < 3; time += 1 / 60f)
        {
            canvas.enabled = false;   // the frame would draw it too
            TestHost.Get().Step(1 / 60d);
            canvas.enabled = true;
            // Rounding to hundredths makes late frames bring no step at all. The extra 0.003 keeps
            // the asked position off whole pixels, so a whole one can come just from the snapping.
            text.rectTransform.anchoredPosition = new Vector2(MathF.Round(40 * MathF.Exp(-3.5f * time), 2) + 0.003f, 0);
            places.Add(UiStage.Draw(canvas)[0].position.x);
        }
        // The frame after the last fractional place. The checks below demand that no earlier frame
        // was whole, so the text may not flicker between sharp and soft.
        int sharp = places.FindLastIndex(static place => place % 1 != 0) + 1;
        Assert.InRange(sharp, 30, 90);
        Assert.All(places.Take(sharp), static place => Assert.NotEqual(0, place % 1));
        Assert.InRange(places[sharp] - places[^1], 0, 1);
    }

    [Fact]
    public void A_font_without_latin_letters_borrows_them()
    {
        TestHost.Get();
        var chinese = new Font(new FontOutline(System.IO.File.ReadAllBytes("/usr/share/fonts-droid-fallback/truetype/DroidSansFallback.ttf")));
        Assert.False(chinese.GetGlyph('A', out _));
        // The same question failed a moment ago, so the miss may not be remembered once a fallback
        // is there.
        chinese.AddFallback(UiStage.Font);
        Assert.True(chinese.GetGlyph('A', out _));
    }

    /// <summary>Two that lie over each other would be seen where they do, when the text fades.</summary>
    [Fact]
    public void A_bold_letter_is_one_wider_quad()
    {
        TestHost.Get();
        var (plain, bold) = (Write("ill"), Write("<b>ill</b>"));
        // Bold adds one pixel to each of the three letters and no quads.
        Assert.Equal((3, 3, plain.Width + 3), (plain.Quads, bold.Quads, bold.Width));
        UiStage.Font.GetGlyph('l', 20, 0, out Glyph thin);
        UiStage.Font.GetGlyph('l', 20, Font.Bold, out Glyph wide);
        Assert.Equal(thin.vertex.width + 1, wide.vertex.width);
    }
}
