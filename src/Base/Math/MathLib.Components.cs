/*
 * Does arithmetic on vectors and colours one component at a time, with the same method names for
 * Vector2, Vector3, Vector4 and Color. Each operation returns a new value and, except for Lerp,
 * also has a Self form that writes the result back through its first argument. Nothing here keeps
 * state, so calls can come in any order.
 */
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
    public static Vector2 Add(in Vector2 a, in Vector2 b) => a + b;
    public static Vector3 Add(in Vector3 a, in Vector3 b) => a + b;
    public static Vector4 Add(in Vector4 a, in Vector4 b) => a + b;
    public static Color Add(in Color a, in Color b) => a + b;

    public static Vector2 Sub(in Vector2 a, in Vector2 b) => a - b;
    public static Vector3 Sub(in Vector3 a, in Vector3 b) => a - b;
    public static Vector4 Sub(in Vector4 a, in Vector4 b) => a - b;
    public static Color Sub(in Color a, in Color b) => a - b;

    public static Vector2 Mul(in Vector2 a, in Vector2 b) => a * b;
    /// <summary>
    /// Vector3 and Vector4 go through the engine's Scale, Vector2 and Color through their operator.
    /// Both work per component: (1, 2, 3) and (4, 5, 6) give (4, 10, 18), not a dot product.
    /// </summary>
    public static Vector3 Mul(in Vector3 a, in Vector3 b) => Vector3.Scale(a, b);
    public static Vector4 Mul(in Vector4 a, in Vector4 b) => Vector4.Scale(a, b);
    public static Color Mul(in Color a, in Color b) => a * b;

    public static Vector2 Scale(in Vector2 a, float b) => a * b;
    public static Vector3 Scale(in Vector3 a, float b) => a * b;
    public static Vector4 Scale(in Vector4 a, float b) => a * b;
    public static Color Scale(in Color a, float b) => a * b;

    /// <summary>
    /// The sum is complete before it is stored, so b may be the same variable as a: AddSelf(ref v,
    /// v) doubles v.
    /// </summary>
    public static void AddSelf(ref Vector2 a, in Vector2 b) => a += b;
    public static void AddSelf(ref Vector3 a, in Vector3 b) => a += b;
    public static void AddSelf(ref Vector4 a, in Vector4 b) => a += b;
    public static void AddSelf(ref Color a, in Color b) => a += b;

    public static void SubSelf(ref Vector2 a, in Vector2 b) => a -= b;
    public static void SubSelf(ref Vector3 a, in Vector3 b) => a -= b;
    public static void SubSelf(ref Vector4 a, in Vector4 b) => a -= b;
    public static void SubSelf(ref Color a, in Color b) => a -= b;

    public static void MulSelf(ref Vector2 a, in Vector2 b) => a = a * b;
    public static void MulSelf(ref Vector3 a, in Vector3 b) => a = Vector3.Scale(a, b);
    public static void MulSelf(ref Vector4 a, in Vector4 b) => a = Vector4.Scale(a, b);
    public static void MulSelf(ref Color a, in Color b) => a = a * b;

    public static void ScaleSelf(ref Vector2 a, float b) => a *= b;
    public static void ScaleSelf(ref Vector3 a, float b) => a *= b;
    public static void ScaleSelf(ref Vector4 a, float b) => a *= b;
    public static void ScaleSelf(ref Color a, float b) => a *= b;

    // Goes on outside 0 to 1.
    public static Vector2 Lerp(in Vector2 a, in Vector2 b, float t) => a + (b - a) * t;
    /// <summary>
    /// From 2 to 10 with t = 1.5 gives 2 + 8 * 1.5 = 14. At t = 1 rounding can leave the result
    /// slightly off b.
    /// </summary>
    public static Vector3 Lerp(in Vector3 a, in Vector3 b, float t) => a + (b - a) * t;
    public static Vector4 Lerp(in Vector4 a, in Vector4 b, float t) => a + (b - a) * t;
    public static Color Lerp(in Color a, in Color b, float t) => a + (b - a) * t;
}
