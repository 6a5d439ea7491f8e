using System;
using System.Buffers.Binary;

namespace Engine;

/// <summary>
/// Reads the outlines of a TrueType file in the same steps as <see cref="GlyphShape"/> and the font reader, which check no bounds. What would lead them
/// out of a glyph's data fails here, and so does a glyph that is made of too many others.
/// </summary>
/// <param name="outlines">The table of outlines.</param>
/// <param name="places">Where each glyph begins in it, and at last the end.</param>
readonly ref struct GlyphCheck(ReadOnlySpan<byte> outlines, int[] places)
{
    /// <summary>Glyphs are made of others, those of others again; fonts have two or three such steps.</summary>
    const int MostSteps = 16;
    /// <summary>As many as a font can announce.</summary>
    const int MostPoints = ushort.MaxValue;

    internal const int HeadLength = 10;
    const int IsShort = 1 << 1, Repeats = 1 << 3, IsSame = 1 << 4;
    /// <summary>Of a part of a glyph.</summary>
    internal const int HasWords = 1 << 0, HasOffset = 1 << 1, HasMore = 1 << 5;
    const int HasScale = 1 << 3, HasTwoScales = 1 << 6, HasMatrix = 1 << 7;

    readonly ReadOnlySpan<byte> _outlines = outlines;
    readonly int[] _places = places;
    /// <summary>For each glyph: its points and 1, and its steps; 0 is not known yet.</summary>
    readonly (int Points, int Steps)[] _known = new (int, int)[places.Length - 1];

    /// <exception cref="ArgumentException">Something lies outside.</exception>
    internal void Run()
    {
        for (int glyph = 0; glyph < _known.Length; glyph++) Follow(glyph, 0);
    }

    (int Points, int Steps) Follow(int glyph, int depth)
    {
        if (glyph >= _known.Length || depth > MostSteps) throw new ArgumentException("a glyph is made of itself, or of one that is not there");
        if (_known[glyph].Points > 0) return _known[glyph];
        ReadOnlySpan<byte> data = _outlines[_places[glyph].._places[glyph + 1]];
        int contours = data.IsEmpty ? 0 : BinaryPrimitives.ReadInt16BigEndian(data);
        (int points, int steps) = contours < 0 ? FollowParts(data[HeadLength..], depth) : (data.IsEmpty ? 0 : CountPoints(data[HeadLength..], contours), 0);
        if (points > MostPoints || steps > MostSteps) throw new ArgumentException("a glyph is made of too many others");
        return _known[glyph] = (points + 1, steps);
    }

    (int Points, int Steps) FollowParts(ReadOnlySpan<byte> data, int depth)
    {
        (int points, int steps, int flags) = (0, 0, HasMore);
        while ((flags & HasMore) != 0)
        {
            flags = Number(data);
            (int morePoints, int moreSteps) = Follow(Number(data[2..]), depth + 1);
            (points, steps) = (Math.Min(points + morePoints, MostPoints + 1), Math.Max(steps, moreSteps + 1));
            data = data[(((flags & HasWords) != 0 ? 8 : 6) + 2 * CountScales(flags))..];
        }
        return (points, steps);
    }

    /// <summary>How many numbers there are for the size of a part: one, one for each axis, or a matrix.</summary>
    internal static int CountScales(int flags) => (flags & HasScale) != 0 ? 1 : (flags & HasTwoScales) != 0 ? 2 : (flags & HasMatrix) != 0 ? 4 : 0;

    /// <summary>The ends of the contours, instructions, then a flag for each point, which says how long its x and y are.</summary>
    static int CountPoints(ReadOnlySpan<byte> data, int contours)
    {
        int points = 0;
        for (int i = 0; i < contours; i++)
        {
            int end = Number(data[(i * 2)..]) + 1;
            if (end < points) throw new ArgumentException("contours overlap");
            points = end;
        }
        if (points == 0) return 0;
        data = data[(contours * 2)..];
        data = data[(2 + Number(data))..];
        int length = 0, at = 0;
        for (int i = 0, count; i < points; i += count)
        {
            int flag = data[at++];
            count = Math.Min(points - i, 1 + ((flag & Repeats) != 0 ? data[at++] : 0));
            length += count * (LengthOf(flag) + LengthOf(flag >> 1));
        }
        _ = data[(at + length)..];
        return points;
    }

    /// <summary>Of one coordinate.</summary>
    static int LengthOf(int flag) => (flag & IsShort) != 0 ? 1 : (flag & IsSame) != 0 ? 0 : 2;

    static int Number(ReadOnlySpan<byte> data) => BinaryPrimitives.ReadUInt16BigEndian(data);
}
