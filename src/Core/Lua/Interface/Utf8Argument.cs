using System;
using System.Runtime.InteropServices;
using System.Text;

namespace NativeLua;

/// <summary>Zero-terminated UTF-8 of a text for one call, in the caller's buffer where the text is short enough.</summary>
readonly unsafe ref struct Utf8Argument : IDisposable
{
    readonly void* _block;

    internal Utf8Argument(string? text, Span<byte> stackBuffer)
    {
        if (text == null) return;
        Span<byte> bytes = stackBuffer;
        if (stackBuffer.IsEmpty)
        {
            int size = checked(Encoding.UTF8.GetByteCount(text) + 1);
            _block = NativeMemory.Alloc((nuint)size);
            bytes = new Span<byte>(_block, size);
        }
        Length = Encoding.UTF8.GetBytes(text, bytes);
        bytes[Length] = 0;
        Pointer = (byte*)System.Runtime.CompilerServices.Unsafe.AsPointer(ref bytes[0]);
    }

    internal byte* Pointer { get; }
    internal int Length { get; }
    internal ReadOnlySpan<byte> Bytes => new(Pointer, Length);

    /// <summary>The size of the buffer that the caller puts on its stack; 0 for text that is too long or missing.</summary>
    internal static int Room(string? text) => text is { Length: < LuaDLL.MAX_STACKALLOC_SIZE } ? text.Length * 3 + 1 : 0;

    public void Dispose() => NativeMemory.Free(_block);
}
