using System.Runtime.InteropServices;

namespace Morvek.NativeCore;

/// <summary>A zero-terminated copy of a text for one call.</summary>
readonly ref struct Utf8Argument(string? text)
{
    internal nint Pointer { get; } = Marshal.StringToCoTaskMemUTF8(text);

    public void Dispose() => Marshal.FreeCoTaskMem(Pointer);
}
