using System;
using System.Runtime.InteropServices;
using System.Text;
using Morvek.Base;

namespace Morvek.NativeCore;

// A text becomes UTF-8, one byte per character or the system's encoding by its length alone: the library's callers rely on it.
unsafe partial class DLLAPI
{
    const int LongestUtf8Text = (StringByteBufferSize - 1) / 5;

    /// <summary>Hands the text to native code. The pointer is good only inside the call.</summary>
    public static TRet MarshalStringCall<TCtx, TRet>(string? str, TCtx ctx, Func<nint, TCtx, TRet> func)
    {
        byte* buffer = stackalloc byte[StringByteBufferSize];
        byte* block = ToNative(str, buffer, out byte* text);
        try
        {
            return func((nint)text, ctx);
        }
        finally
        {
            NativeMemory.Free(block);
        }
    }

    public static TRet MarshalStringCall<TCtx, TRet>(string? str1, string? str2, TCtx ctx, Func<nint, nint, TCtx, TRet> func)
    {
        byte* buffer1 = stackalloc byte[StringByteBufferSize], buffer2 = stackalloc byte[StringByteBufferSize];
        byte* block1 = ToNative(str1, buffer1, out byte* text1), block2 = null;
        try
        {
            block2 = ToNative(str2, buffer2, out byte* text2);
            return func((nint)text1, (nint)text2, ctx);
        }
        finally
        {
            NativeMemory.Free(block1);
            NativeMemory.Free(block2);
        }
    }

    /// <summary>Whether native code would see another path than the text says: longer texts lose the characters that their form does not have.</summary>
    internal static bool IsCut(string? path) => path != null && path.Length switch
    {
        <= LongestUtf8Text => false,
        < StringByteBufferSize => path.AsSpan().ContainsAnyExceptInRange('\0', '\u00FF'),
        _ => systemEncoding.CodePage != Encoding.UTF8.CodePage && !Ascii.IsValid(path),
    };

    /// <summary>Gives the heap block that a long text needed, to be freed.</summary>
    static byte* ToNative(string? str, byte* buffer, out byte* text)
    {
        text = str == null ? null : buffer;
        if (string.IsNullOrEmpty(str)) return null;
        if (str.Length <= LongestUtf8Text)
        {
            int end = str.IndexOf('\0');
            Encoding.UTF8.GetBytes(end < 0 ? str : str.AsSpan(0, end), new Span<byte>(buffer, StringByteBufferSize - 1));
            return null;
        }
        if (str.Length < StringByteBufferSize)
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
            int length = systemEncoding.GetByteCount(str);
            byte* block = (byte*)NativeMemory.Alloc((nuint)length + 1);
            systemEncoding.GetBytes(str, new Span<byte>(block, length));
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
