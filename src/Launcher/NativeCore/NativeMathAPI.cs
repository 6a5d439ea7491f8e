using System;

namespace Morvek.NativeCore;

public static class NativeMathAPI
{
    static object[]? s_api;

    public static object[] GetInterfaces() => s_api ??=
    [
        new Action<nint, nint>(DLLAPI.Morvek_Math_Mat4_Inverse),
        new Action<nint, nint, nint>(DLLAPI.Morvek_Math_Mat4_Mul),
        new Action<nint, nint, nint, int>(DLLAPI.Morvek_Math_Mat4_Mul_P3Array),
    ];
}
