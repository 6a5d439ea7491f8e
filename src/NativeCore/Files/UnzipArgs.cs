using System.Runtime.InteropServices;

namespace NativeCore;

[StructLayout(LayoutKind.Sequential)]
unsafe struct UnzipArgs
{
    /// <summary>Zero-terminated names one after the other, the last followed by one more zero; null for everything, or nothing.</summary>
    internal byte* Sources, Excluded;
    internal delegate* unmanaged[Cdecl]<nint, void> OnBegin;
    internal delegate* unmanaged[Cdecl]<byte*, int, nint, void> OnProgress;
    internal delegate* unmanaged[Cdecl]<nint, void> OnEnd;
    internal int ScanOnly;
    /// <summary>Not 0: paths in the target folder begin below the source folder that an entry was chosen by.</summary>
    internal int BelowSource;
    internal int TotalSize, TotalWritten, FileCount;
    internal nint Context;
}
