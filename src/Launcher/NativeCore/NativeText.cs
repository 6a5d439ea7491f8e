using System;
using System.Runtime.InteropServices;
using System.Text;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>
/// Texts as the native library gets them: UTF-8, one byte per character, or the system's encoding. Their length alone decides, as the library's
/// callers rely on it.
/// </summary>
static unsafe class NativeText
{
    /// <summary>Texts shorter than this need no block of the heap.</summary>
    internal const int BufferSize = 1024;

    internal const int LongestUtf8Text = (BufferSize - 1) / 5;

    /// <summary>
    /// Writes the text into the buffer, or into a block of the heap when it is too long. The caller frees the block, which is null otherwise.
    /// </summary>
    internal static byte* Write(string? str, byte* buffer, out byte* text)
    {
        text = str == null ? null : buffer;
        if (string.IsNullOrEmpty(str)) return null;
        if (str.Length <= LongestUtf8Text)
        {
            int end = str.IndexOf('\0');
            Encoding.UTF8.GetBytes(end < 0 ? str : str.AsSpan(0, end), new Span<byte>(buffer, BufferSize - 1));
            return null;
        }
        if (str.Length < BufferSize)
        {
            CutToBytes(str, buffer);
            return null;
        }
        return text = Encode(str);
    }

    static byte* Encode(string str)
    {
        try
        {
            int length = DLLAPI.systemEncoding.GetByteCount(str);
            byte* block = (byte*)NativeMemory.Alloc((nuint)length + 1);
            DLLAPI.systemEncoding.GetBytes(str, new Span<byte>(block, length));
            block[length] = 0;
            return block;
        }
        catch (EncoderFallbackException e)
        {
            if (UDebug.enabled) ULogFile.Shared.instance.LogException(e);
            byte* block = (byte*)NativeMemory.Alloc((nuint)str.Length + 1);
            CutToBytes(str, block);
            return block;
        }
    }

    static void CutToBytes(string str, byte* target)
    {
        for (int i = 0; i < str.Length; i++) target[i] = (byte)str[i];
        target[str.Length] = 0;
    }
}
