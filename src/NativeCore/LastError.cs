using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

namespace NativeCore;

/// <summary>What went wrong last on the calling thread, as number and text. No exception ever leaves the library.</summary>
static unsafe class LastError
{
    const int NoEntry = 2, InputOutput = 5, NoMemory = 12, NoAccess = 13, InvalidArgument = 22, NoSpace = 28, BadData = 74;
    const int DiskFull = unchecked((int)0x80070070), NoSpaceLeft = 28;

    [ThreadStatic] static Text? s_text;
    [ThreadStatic] static int s_number;

    internal static int Number => s_number;

    /// <summary>Valid until the thread's next error.</summary>
    internal static byte* Description => (s_text ??= new Text()).Bytes;

    /// <summary>Notes the failure and gives the function's answer for it.</summary>
    internal static T Answer<T>(Exception failure, T answer)
    {
        s_number = NumberOf(failure);
        (s_text ??= new Text()).Set(failure.Message);
        return answer;
    }

    static int NumberOf(Exception failure) => failure switch
    {
        FileNotFoundException or DirectoryNotFoundException => NoEntry,
        UnauthorizedAccessException => NoAccess,
        InvalidDataException or EndOfStreamException => BadData,
        ArgumentException => InvalidArgument,
        OutOfMemoryException => NoMemory,
        IOException { HResult: DiskFull or NoSpaceLeft } => NoSpace,
        _ => InputOutput,
    };

    sealed class Text
    {
        const int Size = 1024;

        internal readonly byte* Bytes = (byte*)NativeMemory.AllocZeroed(Size);

        internal void Set(string text)
        {
            Encoding.UTF8.GetEncoder().Convert(text, new Span<byte>(Bytes, Size - 1), true, out _, out int used, out _);
            Bytes[used] = 0;
        }

        ~Text() => NativeMemory.Free(Bytes);
    }
}
