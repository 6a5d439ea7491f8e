using System.Runtime.InteropServices;

namespace NativeCore;

/// <summary>A function for every event; each answers 0 to end the reading. Null: not wanted.</summary>
[StructLayout(LayoutKind.Sequential)]
unsafe struct JsonHandler
{
    internal nint Context;
    internal delegate* unmanaged[Cdecl]<nint, int> OnNull;
    internal delegate* unmanaged[Cdecl]<nint, int, int> OnBoolean;
    internal delegate* unmanaged[Cdecl]<nint, int, int> OnInt;
    internal delegate* unmanaged[Cdecl]<nint, uint, int> OnUInt;
    internal delegate* unmanaged[Cdecl]<nint, long, int> OnInt64;
    internal delegate* unmanaged[Cdecl]<nint, ulong, int> OnUInt64;
    internal delegate* unmanaged[Cdecl]<nint, double, int> OnDouble;
    /// <summary>Stated for callers of other libraries; numbers always arrive by value.</summary>
    internal nint OnRawNumber;
    internal delegate* unmanaged[Cdecl]<nint, byte*, uint, uint, int> OnString;
    internal delegate* unmanaged[Cdecl]<nint, int> OnStartObject;
    internal delegate* unmanaged[Cdecl]<nint, byte*, uint, uint, int> OnKey;
    internal delegate* unmanaged[Cdecl]<nint, uint, int> OnEndObject;
    internal delegate* unmanaged[Cdecl]<nint, int> OnStartArray;
    internal delegate* unmanaged[Cdecl]<nint, uint, int> OnEndArray;
}
