using System.Runtime.InteropServices;

namespace Morvek.NativeCore;

/// <summary>Texts of one byte per character, each closed by a zero byte, and one more zero byte at the end; null for an empty list.</summary>
readonly unsafe ref struct TextList
{
    internal readonly nint Pointer;

    internal TextList(string[]? texts)
    {
        if (texts is not { Length: > 0 }) return;
        int size = 1;
        foreach (string text in texts) size += string.IsNullOrEmpty(text) ? 0 : text.Length + 1;
        byte* next = (byte*)NativeMemory.AllocZeroed((nuint)size);
        Pointer = (nint)next;
        foreach (string text in texts)
        {
            if (string.IsNullOrEmpty(text)) continue;
            foreach (char c in text) *next++ = (byte)c;
            next++;
        }
    }

    public void Dispose() => NativeMemory.Free((void*)Pointer);
}
