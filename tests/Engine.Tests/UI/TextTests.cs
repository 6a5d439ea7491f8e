using System.Linq;

namespace Engine.Tests;

public class TextTests
{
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
        Assert.Equal(Write("ab"), Write("<color=#FF0000>a</color><i>b</i>"));
        Assert.Equal(Write("1 < 2"), Write("1 < 2</b>"));
        Assert.Equal(Write("42"), Write("<sprite name=\"4\"><sprite name=\"2\">"));
        Assert.True(Write("<size=200%>a</size>").Width > Write("a").Width * 1.9f);
    }

    [Fact]
    public void Lines_break_at_blanks_and_at_chinese_characters()
    {
        TestHost.Get();
        var line = Write("one");
        Assert.Equal(line.Height * 3, Write("one two six", line.Width * 1.5f).Height);
        Assert.Equal(line.Height * 2, Write("one\ntwo").Height);
        Assert.Equal(line.Height, Write("oneonetwo", line.Width * 0.1f).Height / 9, 0.01f);
    }

    [Fact]
    public void Records_stay_true_however_many_characters_follow()
    {
        TestHost.Get();
        Font font = UiStage.Font;
        Assert.Equal('0', font.glyphs[0].code);
        Assert.True(font.GetGlyph('1', out Glyph one));
        for (int code = 0x100; code < 0x500; code++) font.GetGlyph(code, 40, out _);
        Assert.True(font.GetGlyph('1', out Glyph again));
        Assert.Equal(one, again);
        Assert.False(font.GetGlyph(0xE0FF, out _));
        Texture2D texture = (Texture2D)font.material!.mainTexture!;
        Assert.Equal(0, texture.GetPixel32(0, 0).a);
        Assert.Equal(52, System.Runtime.CompilerServices.Unsafe.SizeOf<Glyph>());
        Assert.Equal(0, texture.GetPixel32((int)(one.uv.xMin * texture.width) - 1, (int)(one.uv.yMin * texture.height)).a);
        Assert.Contains(Enumerable.Range((int)(one.uv.xMin * texture.width), one.maxX - one.minX), x => texture.GetPixel32(x, (int)(one.uv.yMin * texture.height) + 5).a > 200);
    }

    [Fact]
    public void A_font_whose_texture_is_full_still_writes_what_it_knows()
    {
        TestHost.Get();
        var font = new Font(new FontOutline(System.IO.File.ReadAllBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")));
        int code = 0x100;
        while (font.GetGlyph(code, 160, out _)) code++;
        Assert.True(font.GetGlyph('W', 159, out Glyph known));
        Assert.Equal(font.size, known.size);
    }
}
