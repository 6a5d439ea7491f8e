using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace NativeCore;

/// <summary>Memory, the last error and the locale, under their names of the C library.</summary>
static unsafe class RuntimeFunctions
{
    const int Categories = 6;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void* Allocate(int size)
    {
        try
        {
            return size < 0 ? null : Marshal.AllocHGlobal(size).ToPointer();
        }
        catch (OutOfMemoryException failure)
        {
            LastError.Answer(failure, 0);
            return null;
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void Free(void* memory) => Marshal.FreeHGlobal((nint)memory);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int GetError() => LastError.Number;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static byte* GetErrorText() => LastError.Description;

    /// <summary>Texts are UTF-8 whatever is asked for: the one locale is answered, others are refused.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static byte* SetLocale(int category, byte* locale)
    {
        var name = "C.UTF-8"u8;
        bool isKnown = category is >= 0 and < Categories && (locale == null || *locale == 0 || NativeText.Bytes(locale).SequenceEqual(name));
        return isKnown ? (byte*)Unsafe.AsPointer(ref MemoryMarshal.GetReference(name)) : null;
    }
}
