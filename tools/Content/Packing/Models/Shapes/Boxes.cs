/*
 * Adds a box to a draft as six separate sides of four vertices each, since corners that share a
 * place still differ in their normals.
 */
using System;
using Engine;

namespace Content;

/// <summary>Boxes that stand on their place.</summary>
static class Boxes
{
    static readonly Vector3[] s_sides = [new(1, 0, 0), new(-1, 0, 0), new(0, 1, 0), new(0, -1, 0), new(0, 0, 1), new(0, 0, -1)];

    internal static void Add(MeshDraft draft, Vector3 size, Color[] colors)
    {
        Span<int> corners = stackalloc int[4];
        foreach (Vector3 side in s_sides)
        {
            Vector3 right = side.y != 0 ? new Vector3(1, 0, 0) : new Vector3(side.z, 0, -side.x), up = Vector3.Cross(side, right);
            for (int i = 0; i < 4; i++)
            {
                // i from 0 to 3 gives (-1, -1), (1, -1), (-1, 1) and (1, 1).
                float x = (i & 1) * 2 - 1, y = (i >> 1) * 2 - 1;
                Vector3 corner = (side + right * x + up * y) * 0.5f;
                // Adding 0.5 moves the height from -0.5..0.5 to 0..1, so the box starts at y = 0
                // and its colours run from bottom to top.
                corners[i] = draft.Add(new Vector3(corner.x * size.x, (corner.y + 0.5f) * size.y, corner.z * size.z), side,
                    new Vector2(x, y) * 0.5f + Vector2.one * 0.5f, Piece.At01(colors, corner.y + 0.5f));
            }
            draft.Triangle(corners[0], corners[1], corners[2]);
            draft.Triangle(corners[2], corners[1], corners[3]);
        }
    }
}
