using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

namespace Morvek.Base;

// A negative length means that of the stream itself. A stream that ends before is an error: nobody gets half a file.
partial class StreamingAssetsLoader
{
    /// <inheritdoc cref="LoadBytes(string, ref bool, bool, bool)"/>
    public static (int length, byte[]? bytes) ReadBytesFromStream(
        Stream? stream, bool useBytesPool, long streamLength = -1, bool closeStreamAfterDone = false)
    {
        if (stream is not { CanRead: true }) return default;
        try
        {
            int length = checked((int)(streamLength < 0 ? stream.Length : streamLength));
            byte[] bytes = useBytesPool ? BlockPool<byte>.sharedInstance.Allocate(length) : new byte[length];
            stream.ReadExactly(bytes, 0, length);
            return (length, bytes);
        }
        finally
        {
            if (closeStreamAfterDone) stream.Dispose();
        }
    }

    /// <summary>Into memory outside of the managed heap, which the caller frees.</summary>
    public static unsafe (int length, nint block) ReadMemoryFromStream(Stream? stream, long streamLength = -1, bool closeStreamAfterDone = false)
    {
        if (stream is not { CanRead: true }) return default;
        (int length, nint block) memory = default;
        try
        {
            int length = checked((int)(streamLength < 0 ? stream.Length : streamLength));
            memory = (length, Marshal.AllocHGlobal(length));
            MarshalMemoryStat.IncrementHGlobal(length);
            stream.ReadExactly(new Span<byte>((void*)memory.block, length));
            return memory;
        }
        catch
        {
            FreeMemory(ref memory);
            throw;
        }
        finally
        {
            if (closeStreamAfterDone) stream.Dispose();
        }
    }

    /// <summary>The statistics still count the block: its length is not known here.</summary>
    public static void FreeMemory(ref nint block)
    {
        Marshal.FreeHGlobal(block);
        block = 0;
    }

    public static void FreeMemory(ref (int length, nint block) memory)
    {
        if (memory.block == 0) return;
        Marshal.FreeHGlobal(memory.block);
        MarshalMemoryStat.DecrementHGlobal(memory.length);
        memory = default;
    }

    /// <summary>The stream is closed in any case.</summary>
    public static string ReadStringFromUTF8Stream(Stream? stream, bool closeStreamAfterDone = false)
    {
        if (stream is not { CanRead: true }) return "";
        using var reader = new StreamReader(stream, Encoding.UTF8, detectEncodingFromByteOrderMarks: false);
        return reader.ReadToEnd();
    }
}
