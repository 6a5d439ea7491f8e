using Engine;

namespace Morvek.Base;

/// <summary>
/// The framework's math. The ground plane is XOZ with y up: what ends in _XOZ works on x and z only. Arguments are read, never
/// changed, unless the name says Self; each operation rounds to single precision on its own, in the order written.
/// </summary>
public static partial class MathLib
{
    public const float PI2 = 6.2831855f, PI_Div2 = 1.5707964f, PI_Div4 = 0.7853982f, PI_Div8 = 0.3926991f;

    public static readonly float Sqrt2 = 1.4142135f, Sqrt2Half = 0.70710677f;
    public static readonly Quaternion Quaternion_identity = Quaternion.identity;
    public static readonly Matrix4x4 Matrix4x4_identity = Matrix4x4.identity;

    public static readonly Vector2 Vector2_zero = Vector2.zero, Vector2_one = Vector2.one;
    public static readonly Vector2 Vector2_max = Vector2_one * float.MaxValue, Vector2_min = Vector2_one * float.MinValue;
    public static readonly Vector3 Vector3_zero = Vector3.zero, Vector3_one = Vector3.one;
    public static readonly Vector3 Vector3_max = Vector3_one * float.MaxValue, Vector3_min = Vector3_one * float.MinValue;
    public static readonly Vector4 Vector4_zero = Vector4.zero, Vector4_one = Vector4.one;
    public static readonly Vector4 Vector4_max = Vector4_one * float.MaxValue, Vector4_min = Vector4_one * float.MinValue;
}
