using System;
using System.Numerics;

namespace ZUVovadar;

/// <summary>Glyphs are quads whose corners follow each other from the top left, against the clock. So one list of indices serves any text.</summary>
static class QuadPattern
{
    internal const int Corners = 4, Indices = 6;

    /// <summary>Writes the two triangles of each quad.</summary>
    internal static void Fill<T>(Span<T> indices) where T : INumberBase<T>
    {
        ReadOnlySpan<int> quad = [0, 3, 1, 1, 3, 2];
        for (int i = 0; i < indices.Length; i++) indices[i] = T.CreateChecked(i / Indices * Corners + quad[i % Indices]);
    }
}
