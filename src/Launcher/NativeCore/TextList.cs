using System;
using System.Runtime.InteropServices;
using System.Text;

namespace Morvek.NativeCore;

/// <summary>Texts in UTF-8, each closed by a zero byte, and one more zero byte at the end; null for an empty list.</summary>
readonly unsafe ref struct TextList
{
    internal readonly nint Pointer;

    internal TextList(string[]? texts)
    {
        if (texts is not { Length: > 0 }) return;
        int size = 1;
        foreach (string text in texts) size += string.IsNullOrEmpty(text) ? 0 : Encoding.UTF8.GetByteCount(text) + 1;
        byte* next = (byte*)NativeMemory.AllocZeroed((nuint)size);
        Pointer = (nint)next;
        foreach (string text in texts)
        {
            if (string.IsNullOrEmpty(text)) continue;
            int length = Encoding.UTF8.GetByteCount(text);
            Encoding.UTF8.GetBytes(text, new Span<byte>(next, length));
            next += length + 1;
        }
    }

    public void Dispose() => NativeMemory.Free((void*)Pointer);
}
