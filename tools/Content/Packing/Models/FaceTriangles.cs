using System;
using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Content;

/// <summary>Divides a face with any number of corners. Corner by corner is cut off, where the triangle that goes with it holds nothing else of the face.</summary>
static class FaceTriangles
{
    /// <summary>Places in the list, in its order. A face without inner corners becomes a fan around its first one.</summary>
    internal static List<(int A, int B, int C)> Divide(Vector3[] face)
    {
        var triangles = new List<(int, int, int)>();
        (double X, double Y)[] points = Flatten(face);
        List<int> left = [.. Enumerable.Range(0, face.Length)];
        for (int at = 1, failed = 0; left.Count > 2;)
        {
            int a = left[(at + left.Count - 1) % left.Count], b = left[at], c = left[(at + 1) % left.Count];
            // Where no corner can be cut off, the face crosses itself, or has no area left.
            if (failed < left.Count && !CanCutOff(points, left, a, b, c))
            {
                at = (at + 1) % left.Count;
                failed++;
                continue;
            }
            triangles.Add((a, b, c));
            left.RemoveAt(at);
            (at, failed) = (at % left.Count, 0);
        }
        return triangles;
    }

    static bool CanCutOff((double X, double Y)[] points, List<int> left, int a, int b, int c)
    {
        if (Turn(points[a], points[b], points[c]) <= 0) return false;
        foreach (int i in left)
        {
            // A face with a hole goes twice through the corners where the way to it begins and ends.
            if (points[i] == points[a] || points[i] == points[b] || points[i] == points[c]) continue;
            if (Turn(points[a], points[b], points[i]) >= 0 && Turn(points[b], points[c], points[i]) >= 0 && Turn(points[c], points[a], points[i]) >= 0) return false;
        }
        return true;
    }

    /// <summary>Above 0 when the way from a over b to c turns left.</summary>
    static double Turn((double X, double Y) a, (double X, double Y) b, (double X, double Y) c) => (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);

    /// <summary>Sees the face along the axis that it looks at most, from the side on which its corners go round to the left.</summary>
    static (double X, double Y)[] Flatten(Vector3[] face)
    {
        double x = 0, y = 0, z = 0;
        for (int i = 0; i < face.Length; i++)
        {
            Vector3 a = face[i], b = face[(i + 1) % face.Length];
            x += ((double)a.y - b.y) * ((double)a.z + b.z);
            y += ((double)a.z - b.z) * ((double)a.x + b.x);
            z += ((double)a.x - b.x) * ((double)a.y + b.y);
        }
        double most = Math.Max(Math.Abs(x), Math.Max(Math.Abs(y), Math.Abs(z)));
        bool isFromBehind = (most == Math.Abs(x) ? x : most == Math.Abs(y) ? y : z) < 0;
        return Array.ConvertAll(face, corner =>
        {
            (double X, double Y) point = most == Math.Abs(x) ? (corner.y, corner.z) : most == Math.Abs(y) ? (corner.z, corner.x) : (corner.x, corner.y);
            return isFromBehind ? (point.Y, point.X) : point;
        });
    }
}
