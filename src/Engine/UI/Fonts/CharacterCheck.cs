using System;
using System.Buffers.Binary;

namespace Engine;

/// <summary>Goes to all places where the font reader could look for a character's glyph.</summary>
static class CharacterCheck
{
    const int Head = 4, Entry = 8, Windows = 3, Basic = 1, Full = 10;

    /// <exception cref="ArgumentException">One of them lies outside of the table.</exception>
    internal static void Run(ReadOnlySpan<byte> table)
    {
        int map = 0;
        for (int i = 0; i < Number(table, 2); i++)
        {
            int at = Head + i * Entry, platform = Number(table, at), encoding = Number(table, at + 2);
            // The reader takes the last one that is in Unicode.
            if (platform == 0 || (platform == Windows && encoding is Basic or Full)) map = BinaryPrimitives.ReadInt32BigEndian(table[(at + 4)..]);
        }
        if (map == 0) throw new ArgumentException("no characters in Unicode");
        table = table[map..];
        switch (Number(table, 0))
        {
            case 0: _ = table[Math.Max(6, Number(table, 2))..]; break;
            case 4: CheckSegments(table); break;
            case 6: _ = table[(10 + Number(table, 8) * 2)..]; break;
            case 12 or 13: _ = table[16..][(int)Math.Min(int.MaxValue, BinaryPrimitives.ReadUInt32BigEndian(table[12..]) * 12L)..]; break;
        }
    }

    /// <summary>Four lists: the last characters of all segments, their first ones, the ways to their glyphs, and where those that are listed lie.</summary>
    static void CheckSegments(ReadOnlySpan<byte> table)
    {
        int count = Number(table, 6) / 2, reach = Number(table, 8) / 2, steps = Number(table, 10), last = Number(table, 12) / 2;
        // As in the binary search of the reader, the step is halved each time.
        for (; steps > 0; steps--) last += reach >>= 1;
        if (last >= count) throw new ArgumentException("the search leaves the segments");
        ReadOnlySpan<byte> ends = table[14..], starts = ends[(count * 2 + 2)..], places = starts[(count * 4)..];
        _ = places[(count * 2)..];
        for (int i = 0; i < count; i++)
        {
            int start = Number(starts, i * 2), end = Math.Min(Number(ends, i * 2), FontOutline.NoCharacter - 1), place = Number(places, i * 2);
            if (place != 0 && start <= end) _ = Number(places, i * 2 + place + (end - start) * 2);
        }
    }

    static int Number(ReadOnlySpan<byte> data, int at) => BinaryPrimitives.ReadUInt16BigEndian(data[at..]);
}
