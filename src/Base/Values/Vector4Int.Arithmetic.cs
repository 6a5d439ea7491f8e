/*
 * Does arithmetic on vectors of four ints, part by part. Most methods return a new value, while
 * Clamp and the Scale with one argument overwrite the vector they are called on. Lengths are
 * summed in int and become float only at the root. Float vectors come in through Floor, Ceil or
 * Round, which settle the fraction before Cut casts.
 */
using System;
using Engine;

namespace Morvek.Base;

partial struct Vector4Int
{
    /// <summary>
    /// The sum has to fit an int: a single part of 46,340 gives 2,147,395,600 and fits, 46,341 does
    /// not.
    /// </summary>
    public readonly int sqrMagnitude => m_X * m_X + m_Y * m_Y + m_Z * m_Z + m_W * m_W;
    public readonly float magnitude => MathF.Sqrt(sqrMagnitude);

    public static float Distance(Vector4Int a, Vector4Int b) => (a - b).magnitude;

    public static Vector4Int Min(Vector4Int a, Vector4Int b) =>
        new(Math.Min(a.m_X, b.m_X), Math.Min(a.m_Y, b.m_Y), Math.Min(a.m_Z, b.m_Z), Math.Min(a.m_W, b.m_W));
    public static Vector4Int Max(Vector4Int a, Vector4Int b) =>
        new(Math.Max(a.m_X, b.m_X), Math.Max(a.m_Y, b.m_Y), Math.Max(a.m_Z, b.m_Z), Math.Max(a.m_W, b.m_W));

    public static Vector4Int Scale(Vector4Int a, Vector4Int b) => a * b;
    public void Scale(Vector4Int scale) => this *= scale;

    /// <summary>The upper bound wins where the bounds cross.</summary>
    public void Clamp(Vector4Int min, Vector4Int max) => this = Min(max, Max(min, this));

    public static implicit operator Vector4(Vector4Int v) => new(v.m_X, v.m_Y, v.m_Z, v.m_W);

    /// <summary>
    /// The cast in Cut goes towards zero, so -1.5 has to be floored to -2 first; cast alone, it
    /// would become -1.
    /// </summary>
    public static Vector4Int FloorToInt(Vector4 v) => Cut(MathF.Floor(v.x), MathF.Floor(v.y), MathF.Floor(v.z), MathF.Floor(v.w));
    public static Vector4Int CeilToInt(Vector4 v) => Cut(MathF.Ceiling(v.x), MathF.Ceiling(v.y), MathF.Ceiling(v.z), MathF.Ceiling(v.w));
    /// <summary>A half goes to the even neighbour.</summary>
    public static Vector4Int RoundToInt(Vector4 v) => Cut(MathF.Round(v.x), MathF.Round(v.y), MathF.Round(v.z), MathF.Round(v.w));

    static Vector4Int Cut(float x, float y, float z, float w) => new((int)x, (int)y, (int)z, (int)w);

    public static Vector4Int operator +(Vector4Int a, Vector4Int b) => new(a.m_X + b.m_X, a.m_Y + b.m_Y, a.m_Z + b.m_Z, a.m_W + b.m_W);
    public static Vector4Int operator -(Vector4Int a, Vector4Int b) => new(a.m_X - b.m_X, a.m_Y - b.m_Y, a.m_Z - b.m_Z, a.m_W - b.m_W);
    public static Vector4Int operator *(Vector4Int a, Vector4Int b) => new(a.m_X * b.m_X, a.m_Y * b.m_Y, a.m_Z * b.m_Z, a.m_W * b.m_W);
    public static Vector4Int operator *(Vector4Int a, int b) => new(a.m_X * b, a.m_Y * b, a.m_Z * b, a.m_W * b);
}
