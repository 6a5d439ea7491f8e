using System;
using System.Buffers.Binary;
using System.IO;
using static StbTrueTypeSharp.StbTrueType;

namespace Engine;

/// <summary>
/// Opens fonts whose outlines are small programs (charstrings), in the table "CFF ". The font reader has checks for all that it reads there, but
/// takes the table to be 512 MB long. So it first sees an empty one, and then gets the true one, with its length.
/// </summary>
static unsafe class ProgramOutlines
{
    const int Programs = 17, Fonts = 0x124, FontOfEach = 0x125;

    /// <summary>Four bytes of a head, no names, one dictionary that says where the programs are, no texts, no common routines. The programs are none.</summary>
    static ReadOnlySpan<byte> Empty => [1, 0, 4, 1, 0, 0, 0, 1, 1, 1, 3, 139 + 4, Programs, 0, 0, 0, 0];

    /// <param name="table">Where it lies in the file.</param>
    /// <exception cref="InvalidDataException">There are not as many programs as letters.</exception>
    internal static stbtt_fontinfo? Open(byte[] file, Range table)
    {
        (int start, int length) = table.GetOffsetAndLength(file.Length);
        // The empty one lies behind all others: in the place of the true one it could spoil a table that overlaps with it, after that was checked.
        byte[] opened = [.. file, .. Empty];
        int entry = FontTables.Head;
        while (!file.AsSpan(entry).StartsWith("CFF "u8)) entry += FontTables.Entry;
        BinaryPrimitives.WriteInt32BigEndian(opened.AsSpan(entry + 8), file.Length);
        if (CreateFont(opened, 0) is not { } font) return null;
        Read(font, stbtt__new_buf(font.data + start, (ulong)length));
        stbtt__buf programs = font.charstrings;
        return stbtt__cff_index_count(&programs) == font.numGlyphs ? font : throw FontTables.Damaged("CFF ");
    }

    /// <summary>In the order of the table: names, dictionaries, texts, common routines; the rest lies where the first dictionary says.</summary>
    static void Read(stbtt_fontinfo font, stbtt__buf table)
    {
        stbtt__buf at = font.cff = table;
        stbtt__buf_seek(&at, 2);
        stbtt__buf_seek(&at, stbtt__buf_get8(&at));
        stbtt__cff_get_index(&at);
        stbtt__buf dictionary = stbtt__cff_index_get(stbtt__cff_get_index(&at), 0);
        stbtt__cff_get_index(&at);
        font.gsubrs = stbtt__cff_get_index(&at);
        font.subrs = stbtt__get_subrs(at, dictionary);
        if (Find(dictionary, Fonts) is > 0 and int fonts)
        {
            font.fontdicts = ReadIndex(table, fonts);
            int each = Find(dictionary, FontOfEach);
            font.fdselect = stbtt__buf_range(&table, each, table.size - each);
        }
        font.charstrings = ReadIndex(table, Find(dictionary, Programs));
    }

    static stbtt__buf ReadIndex(stbtt__buf table, int place)
    {
        stbtt__buf_seek(&table, place);
        return stbtt__cff_get_index(&table);
    }

    static int Find(stbtt__buf dictionary, int key)
    {
        uint found = 0;
        stbtt__dict_get_ints(&dictionary, key, 1, &found);
        return (int)found;
    }
}
