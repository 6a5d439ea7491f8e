using System;
using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace NativeCore;

/// <summary>What a phone's library does to its process, as far as it has a meaning here.</summary>
static unsafe class ProcessFunctions
{
    const int Ok = 1;

    /// <summary>Faults end the process through the runtime, which writes the report; there is nothing to hook into.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int SetFaultHook(nint hook) => 0;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int BeginGuard() => 0;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void EndGuard() { }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void Break()
    {
        if (Debugger.IsAttached) Debugger.Break();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void Crash() => Environment.FailFast("The program was told to crash.");

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int ShowMessage(byte* title, byte* message, uint flags) => Ok;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static nint CallJava(byte* className, byte* method, byte* parameters, nint arguments) => 0;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static nint TestJava(byte* format, nint arguments) => 0;
}
