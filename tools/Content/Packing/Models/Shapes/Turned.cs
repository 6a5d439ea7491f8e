/*
 * Adds one ring of vertices for each point of the outline, then lets the draft connect the rings.
 */
using System;
using Engine;

namespace Content;

/// <summary>An outline of radius and height that goes once around the y axis.</summary>
static class Turned
{
    internal static void Add(MeshDraft draft, Vector2[] outline, int sides, Color[] colors)
    {
        int first = -1;
        for (int i = 0; i < outline.Length; i++)
        {
            // The direction from the point before to the point after, turned by a right angle,
            // gives the normal; it faces outwards where the outline runs upwards.
            Vector2 along = outline[Math.Min(i + 1, outline.Length - 1)] - outline[Math.Max(i - 1, 0)];
            float up = (float)i / (outline.Length - 1);
            // The last vertex repeats the place of the first with u = 1, so 24 sides take 25
            // vertices.
            for (int j = 0; j <= sides; j++)
            {
                (float sin, float cos) = MathF.SinCos(MathF.Tau * j / sides);
                int at = draft.Add(new Vector3(cos * outline[i].x, outline[i].y, sin * outline[i].x), new Vector3(cos * along.y, -along.x, sin * along.y),
                    new Vector2((float)j / sides, up), Piece.At01(colors, up));
                if (first < 0) first = at;
            }
        }
        draft.Connect(first, outline.Length, sides + 1);
    }
}
