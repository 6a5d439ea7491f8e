using System;

namespace Engine;

/// <summary>Shapes drawn once over the picture of the main camera, from the callback OnDebugDraw(); dropped elsewhere.</summary>
public static class DebugDraw
{
    const int Sides = 24;

    /// <summary>The developer's switch. While it is off the callbacks run all the same, so that shapes with a time of their own end.</summary>
    public static bool enabled { get; set; }

    public static Color color { get; set => field = value.Or(field); } = Color.white;
    /// <summary>Places, turns and scales the shapes that are drawn after it is set.</summary>
    public static Matrix4x4 matrix { get; set; } = Matrix4x4.identity;

    public static void Cube(Vector3 center, Vector3 size) => Solid(BuiltinMeshes.Cube, center, size);
    public static void Sphere(Vector3 center, float radius) => Solid(BuiltinMeshes.Sphere, center, Vector3.one * (radius * 2));

    public static void Line(Vector3 from, Vector3 to) => DebugShapes.Add(matrix.MultiplyPoint3x4(from), matrix.MultiplyPoint3x4(to), color);
    public static void Ray(Vector3 from, Vector3 direction) => Line(from, from + direction);

    public static void WireCube(Vector3 center, Vector3 size)
    {
        Span<Vector3> corners = stackalloc Vector3[8];
        for (int i = 0; i < 8; i++) corners[i] = center + Vector3.Scale(size / 2, new Vector3((i & 1) * 2 - 1, (i & 2) - 1, (i >> 2) * 2 - 1));
        DrawBox(corners);
    }

    public static void WireSphere(Vector3 center, float radius)
    {
        ReadOnlySpan<(Vector3, Vector3)> planes = [(Vector3.right, Vector3.up), (Vector3.up, Vector3.forward), (Vector3.forward, Vector3.right)];
        foreach (var (right, up) in planes)
        {
            Vector3 last = center + right * radius;
            for (int i = 1; i <= Sides; i++)
            {
                (float sin, float cos) = MathF.SinCos(MathF.Tau * i / Sides);
                Vector3 next = center + (right * cos + up * sin) * radius;
                Line(last, next);
                last = next;
            }
        }
    }

    /// <summary>What a camera at the centre sees that looks along z.</summary>
    public static void Frustum(Vector3 center, float fieldOfView, float far, float near, float aspect)
    {
        float slope = MathF.Tan(fieldOfView * MathF.PI / 360);
        Span<Vector3> corners = stackalloc Vector3[8];
        for (int i = 0; i < 8; i++)
        {
            float away = (i & 4) == 0 ? near : far;
            corners[i] = center + new Vector3(((i & 1) * 2 - 1) * slope * aspect * away, ((i & 2) - 1) * slope * away, away);
        }
        DrawBox(corners);
    }

    static void Solid(Mesh mesh, Vector3 center, Vector3 size) =>
        DebugShapes.Add(mesh, matrix * Matrix4x4.TRS(center, Quaternion.identity, size), color);

    /// <summary>Corners that differ in one bit of their number share an edge.</summary>
    static void DrawBox(ReadOnlySpan<Vector3> corners)
    {
        for (int i = 0; i < 8; i++)
        {
            for (int bit = 1; bit < 8; bit <<= 1)
            {
                if ((i & bit) == 0) Line(corners[i], corners[i | bit]);
            }
        }
    }
}
