using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// One typed argument of a format string, without a heap object: the place of the value on the caller's stack and the code that
/// writes its type. Only valid while the method that owns the value runs.
/// </summary>
internal readonly unsafe struct FormatArgument<TSink> where TSink : struct, ITextSink, allows ref struct
{
    readonly void* _value;
    readonly delegate*<void*, ref TSink, ReadOnlySpan<char>, void> _write;

    FormatArgument(void* value, delegate*<void*, ref TSink, ReadOnlySpan<char>, void> write)
    {
        _value = value;
        _write = write;
    }

    /// <summary><paramref name="value"/> must be a parameter or local variable of the caller, or pinned.</summary>
    public static FormatArgument<TSink> Of<T>(ref T value) => new(Unsafe.AsPointer(ref value), &Write<T>);

    public void WriteTo(ref TSink sink, ReadOnlySpan<char> format) => _write(_value, ref sink, format);

    static void Write<T>(void* value, ref TSink sink, ReadOnlySpan<char> format) => sink.Append(Unsafe.AsRef<T>(value), format);
}
