/*
 * Forwards matrix work to the native library by address alone. The caller owns the input and
 * output memory and must keep it from moving during a call, by pinning it or by taking it from
 * unmanaged memory.
 */
namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_Morvek_Math_Mat4_Inverse = new("Morvek_Math_Mat4_Inverse");
    public static void Morvek_Math_Mat4_Inverse(nint pout, nint _mat) => ((delegate* unmanaged[Cdecl]<nint, nint, void>)s_Morvek_Math_Mat4_Inverse.Address)(pout, _mat);

    static NativeEntry s_Morvek_Math_Mat4_Mul = new("Morvek_Math_Mat4_Mul");
    /// <summary>
    /// The operands go on in the order given; matrix products are not commutative, so swapping them
    /// changes the result.
    /// </summary>
    public static void Morvek_Math_Mat4_Mul(nint pout, nint _m1, nint _m2) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, void>)s_Morvek_Math_Mat4_Mul.Address)(pout, _m1, _m2);

    static NativeEntry s_Morvek_Math_Mat4_Mul_P3Array = new("Morvek_Math_Mat4_Mul_P3Array");
    public static void Morvek_Math_Mat4_Mul_P3Array(nint pout, nint _mat, nint _p3, int p3_array_len) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int, void>)s_Morvek_Math_Mat4_Mul_P3Array.Address)(pout, _mat, _p3, p3_array_len);
}
