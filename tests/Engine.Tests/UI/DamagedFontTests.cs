/*
 * Damages fonts in memory and checks that the outline reader either refuses them with
 * InvalidDataException or gets through measuring and drawing. Find locates a table by its entry in
 * the font's list of tables, Draw goes through a range of letters, and CanDraw turns a refusal
 * into false. Other kinds of exception are not caught there and fail the test. The damage is done
 * on copies, except in the test of the content tool, which changes its instance's own bytes.
 */
using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;

namespace Engine.Tests;

/// <summary>The font reader trusts its file. What it cannot bear ends the process, beyond any catch.</summary>
public class DamagedFontTests
{
    /// <summary>
    /// Read anew for each test, since xUnit makes a new instance each time, so a test may change
    /// these bytes.
    /// </summary>
    readonly byte[] _font = File.ReadAllBytes("/usr/share/fonts/truetype/dejavu/DejaVuSerif-Bold.ttf");

    (int Start, int Length) Find(string table)
    {
        // An entry has 16 bytes: the name, a checksum, then offset and length, big-endian, at 8
        // and 12. The first place where the name occurs is taken for it.
        Span<byte> entry = _font.AsSpan(_font.AsSpan().IndexOf(Encoding.ASCII.GetBytes(table)), 16);
        return (BinaryPrimitives.ReadInt32BigEndian(entry[8..]), BinaryPrimitives.ReadInt32BigEndian(entry[12..]));
    }

    [Fact]
    public void A_font_with_changed_bytes_is_refused_or_can_be_drawn()
    {
        string[] tables = ["cmap", "glyf", "head", "maxp"];
        var refused = new HashSet<string>();
        int drawn = 0;
        for (int seed = 0; seed < 200; seed++)
        {
            // A fixed seed makes a failure repeatable, and the seed modulo 4 gives each table 50
            // of the 200 rounds.
            var random = new System.Random(seed);
            string table = tables[seed % tables.Length];
            (int start, int length) = Find(table);
            byte[] changed = [.. _font];
            for (int i = 0; i < 5; i++) changed[start + random.Next(length)] = (byte)random.Next(256);
            try
            {
                Draw(new FontOutline(changed));
                drawn++;
            }
            catch (InvalidDataException)
            {
                refused.Add(table);
            }
        }
        // Each table has to be refused at least once and more than 20 fonts drawn, so neither a
        // reader that takes everything nor one that refuses everything passes.
        Assert.Equal((tables.Length, true), (refused.Count, drawn > 20));
    }

    static void Draw(FontOutline outline)
    {
        foreach (int glyph in Enumerable.Range(0, 0x300).Select(outline.Find))
        {
            RectInt box = outline.Measure(glyph, 12);
            // Empty letters have nothing to draw, and damaged ones may state huge boxes, which are
            // left out.
            if (box.width is > 0 and < 1000 && box.height is > 0 and < 1000) outline.Draw(glyph, 12, box.width, box.height, false);
        }
    }

    [Fact]
    public void The_content_tool_refuses_a_font_with_a_letter_that_is_made_of_itself()
    {
        var outline = new FontOutline(_font);
        // The first one that is composed, and begins with an A.
        int at = Find("glyf").Start, letter = outline.Find('A');
        while (BinaryPrimitives.ReadInt16BigEndian(_font.AsSpan(at)) != -1 || BinaryPrimitives.ReadUInt16BigEndian(_font.AsSpan(at + 12)) != letter) at += 2;
        // In glyf a count of -1 marks a composed letter, and the number of its first part stands
        // 12 bytes in. Putting the letter's own number there makes the circle, provided the one
        // found is À.
        BinaryPrimitives.WriteUInt16BigEndian(_font.AsSpan(at + 12), (ushort)outline.Find('À'));
        using var content = new ContentFolder();
        content.Write("Resources/Round.ttf", _font);
        string told = Assert.Throws<Content.ContentException>(() => content.Build()).Message;
        Assert.Contains("Round.ttf(1): error: it is a damaged TrueType font: its table 'glyf'", told);
    }

    /// <summary>Its outlines are programs; the A is a box.</summary>
    [Fact]
    public void A_font_of_the_other_kind_is_refused_or_can_be_drawn()
    {
        using var packed = new GZipStream(new MemoryStream(Convert.FromBase64String(
            "H4sIAAAAAAACA/MPCfFnYGMAA2c3NwUIiyEHiCOScxMLoPwjQCyRkZqYAuXfAWKzDKAAhMsoBCRUMnJLKqB8MyDBkZtYAdXPaAck2BgZWBgZGBkZmSJAJI8Mg6agDAOLDIM7SDdQhFOG"
            + "gUGGaQ8rNwMTUJEknwxDClBEVOb/VFkZxi9AJiuQyQUUZhGGK//rAlQO1M3ADMQMDDxAv/AAaUcgj5EBAzC/YCAKMCv8t8AjzcT4BUjsYQCGRgCQAQCkHyGORAEAAA==")),
            CompressionMode.Decompress);
        var file = new MemoryStream();
        packed.CopyTo(file);
        byte[] font = file.ToArray();
        var outline = new FontOutline(font);
        RectInt box = outline.Measure(outline.Find('A'), 100);
        Assert.Equal(new RectInt(10, 0, 50, 70), box);
        Assert.All(outline.Draw(outline.Find('A'), 100, 50, 70, false), static pixel => Assert.Equal(255, pixel));

        int refused = 0;
        // Starts behind the 16 bytes of the table's entry and sets one byte at a time to 255.
        for (int at = font.AsSpan().IndexOf("CFF "u8) + 16; at < font.Length; at++)
        {
            byte[] changed = [.. font];
            changed[at] = 255;
            if (!CanDraw(changed)) refused++;
        }
        // Some changes must be noticed, but others do not hinder drawing, so at most half may be
        // refused.
        Assert.InRange(refused, 10, font.Length / 2);

        // The outlines may begin anywhere, also in the list of tables or in another table.
        refused = 0;
        int entry = font.AsSpan().IndexOf("CFF "u8);
        for (int start = 0; start + 100 < font.Length; start++)
        {
            byte[] changed = [.. font];
            BinaryPrimitives.WriteInt32BigEndian(changed.AsSpan(entry + 8), start);
            BinaryPrimitives.WriteInt32BigEndian(changed.AsSpan(entry + 12), 100);
            if (!CanDraw(changed)) refused++;
        }
        // Most places hold no outlines, so at least half of the font's length in attempts has to
        // be refused.
        Assert.InRange(refused, font.Length / 2, font.Length);
    }

    static bool CanDraw(byte[] font)
    {
        try
        {
            Draw(new FontOutline(font));
            return true;
        }
        catch (InvalidDataException)
        {
            return false;
        }
    }
}
