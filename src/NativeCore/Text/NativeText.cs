using System;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Unicode;

namespace NativeCore;

static unsafe class NativeText
{
    /// <summary>Callers send UTF-8, or one byte per character for longer texts.</summary>
    internal static string Read(byte* text)
    {
        var bytes = Bytes(text);
        return (Utf8.IsValid(bytes) ? Encoding.UTF8 : Encoding.Latin1).GetString(bytes);
    }

    /// <exception cref="ArgumentException">There is no path.</exception>
    internal static string ReadPath(byte* path) => path != null && *path != 0 ? Read(path) : throw new ArgumentException("the path is empty");

    internal static ReadOnlySpan<byte> Bytes(byte* text) => MemoryMarshal.CreateReadOnlySpanFromNullTerminated(text);
}
