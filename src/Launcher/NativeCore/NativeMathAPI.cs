using System;

namespace Morvek.NativeCore;

public static class NativeMathAPI
{
    static object[]? _API;

    public static object[] GetInterfaces() => _API ??=
    [
        new Action<nint, nint>(DLLAPI.Morvek_Math_Mat4_Inverse),
        new Action<nint, nint, nint>(DLLAPI.Morvek_Math_Mat4_Mul),
        new Action<nint, nint, nint, int>(DLLAPI.Morvek_Math_Mat4_Mul_P3Array),
    ];
}
