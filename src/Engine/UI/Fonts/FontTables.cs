using System;
using System.Buffers.Binary;
using System.IO;

namespace Engine;

/// <summary>
/// Looks a TrueType file over before it is used: the font reader trusts every place that stands in it, and one outside of the file would end the process.
/// </summary>
static class FontTables
{
    /// <summary>Of the list of tables, and what each takes in it.</summary>
    internal const int Head = 12, Entry = 16;
    /// <summary>Outlines are drawn on a grid; so many of its units make the size of a letter.</summary>
    const int LeastUnits = 16, MostUnits = 16384;

    /// <exception cref="InvalidDataException">The file is no font, or is damaged.</exception>
    internal static void Check(ReadOnlySpan<byte> file)
    {
        if (file.StartsWith("ttcf"u8)) throw new InvalidDataException("it is a collection of fonts; save the one that you need as a .ttf of its own");
        if (file.StartsWith("wOF"u8)) throw new InvalidDataException("it is a font packed for web pages (WOFF); save it as an unpacked .ttf");
        if (file.Length < Head || Head + Entry * Number(file, 4) > file.Length) throw new InvalidDataException("it is no TrueType font");
        ReadOnlySpan<byte> most = Find(file, "maxp"u8, 6), head = Find(file, "head"u8, 54);
        ReadOnlySpan<byte> metrics = Find(file, "hhea"u8, 36), widths = Find(file, "hmtx"u8, 4);
        int glyphs = Number(most, 4), wide = Number(metrics, 34), format = Number(head, 50);
        if (wide == 0 || widths.Length < 4 * wide + 2 * Math.Max(0, glyphs - wide)) throw Damaged("hmtx");
        if (Number(head, 18) is < LeastUnits or > MostUnits || format > 1) throw Damaged("head");
        Try("cmap", Find(file, "cmap"u8, 4), static table => CharacterCheck.Run(table));
        if (!TryFind(file, "glyf"u8, out Range place)) return;
        ReadOnlySpan<byte> outlines = file[place];
        int[] places = ReadPlaces(Find(file, "loca"u8, 0), outlines.Length, glyphs, isLong: format != 0);
        Try("glyf", outlines, table => new GlyphCheck(table, places).Run());
    }

    /// <summary>There is a place for each glyph, and one for the end of the last; they rise, and lie in the table of outlines.</summary>
    static int[] ReadPlaces(ReadOnlySpan<byte> table, int length, int glyphs, bool isLong)
    {
        if (table.Length < (glyphs + 1) * (isLong ? 4 : 2)) throw Damaged("loca");
        int[] places = new int[glyphs + 1];
        long before = 0;
        for (int i = 0; i <= glyphs; i++)
        {
            long place = isLong ? BinaryPrimitives.ReadUInt32BigEndian(table[(i * 4)..]) : Number(table, i * 2) * 2L;
            if (place < before || place > length) throw Damaged("loca");
            before = places[i] = (int)place;
        }
        return places;
    }

    /// <summary>The checks read as the font reader does. What it would read from outside of the table ends them.</summary>
    static void Try(string name, ReadOnlySpan<byte> table, Action<ReadOnlySpan<byte>> check)
    {
        try
        {
            check(table);
        }
        catch (Exception failure) when (failure is ArgumentException or IndexOutOfRangeException)
        {
            throw Damaged(name);
        }
    }

    static ReadOnlySpan<byte> Find(ReadOnlySpan<byte> file, ReadOnlySpan<byte> name, int least) =>
        TryFind(file, name, out Range place) && file[place].Length >= least ? file[place] : throw Damaged(System.Text.Encoding.ASCII.GetString(name));

    internal static bool TryFind(ReadOnlySpan<byte> file, ReadOnlySpan<byte> name, out Range table)
    {
        table = default;
        bool isFound = false;
        for (int i = 0, at = Head; i < Number(file, 4); i++, at += Entry)
        {
            long start = BinaryPrimitives.ReadUInt32BigEndian(file[(at + 8)..]), length = BinaryPrimitives.ReadUInt32BigEndian(file[(at + 12)..]);
            if (start + length > file.Length) throw new InvalidDataException("it is a TrueType font that is cut off");
            if (isFound || !file[at..].StartsWith(name)) continue;
            isFound = true;
            table = (int)start..(int)(start + length);
        }
        return isFound;
    }

    internal static InvalidDataException Damaged(string table) =>
        new($"it is a damaged TrueType font: its table '{table}' is missing, or holds what cannot be");

    static int Number(ReadOnlySpan<byte> data, int at) => BinaryPrimitives.ReadUInt16BigEndian(data[at..]);
}
