/*
 * Turns values into bytes and back with one set of methods for memory and streams: a source or
 * sink is a small struct over either, and the code here sees only its Read and Write. Variable
 * data goes as a 16-bit count followed by the contents; fixed-size data has no count, so reader
 * and writer must agree on the length. Short texts pass through one buffer per thread, so a span
 * from TextRoom or Encode must be used up before another is asked for.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

namespace Morvek.Base;

/// <summary>How vectors, texts and lists are written and read, in memory as in streams.</summary>
static class BinForms
{
    /// <summary>
    /// As the length of a fixed-size write it means the value's own length, so nothing is padded.
    /// </summary>
    const ushort OwnLength = 0xFFFF;

    /// <summary>
    /// Fills the value's own memory, so the layout of T is the data format. The source is passed by
    /// value; its position has to live in the object behind it.
    /// </summary>
    internal static T Read<TSource, T>(TSource source) where TSource : struct, IByteSource where T : unmanaged
    {
        T value = default;
        source.Read(MemoryMarshal.AsBytes(new Span<T>(ref value)));
        return value;
    }

    internal static void Write<TSink, T>(TSink sink, T value) where TSink : struct, IByteSink where T : unmanaged =>
        sink.Write(MemoryMarshal.AsBytes(new ReadOnlySpan<T>(in value)));

    internal static byte[] ReadBytes<TSource>(TSource source) where TSource : struct, IByteSource
    {
        int count = Read<TSource, short>(source);
        if (count < 0) throw new InvalidDataException($"a block of {count} bytes was announced");
        return ReadBlock(source, count);
    }

    /// <summary>
    /// Null and an empty array are written alike, as a count of 0, and both come back as an empty
    /// array.
    /// </summary>
    internal static void WriteBytes<TSink>(TSink sink, byte[]? value) where TSink : struct, IByteSink
    {
        WriteCount(sink, value?.Length ?? 0, "bytes");
        sink.Write(value);
    }

    internal static byte[]? ReadBytesFixSize<TSource>(TSource source, ushort length) where TSource : struct, IByteSource =>
        length == 0 ? null : ReadBlock(source, length);

    internal static void WriteBytesFixSize<TSink>(TSink sink, byte[]? value, ushort length) where TSink : struct, IByteSink =>
        WriteFixSize(sink, value, length == OwnLength ? (ushort)(value?.Length ?? 0) : length);

    internal static string ReadString<TSource>(TSource source) where TSource : struct, IByteSource
    {
        int count = Read<TSource, short>(source);
        if (count < 1) return "";
        Span<byte> bytes = TextRoom(count);
        source.Read(bytes);
        return Encoding.UTF8.GetString(bytes);
    }

    internal static void WriteString<TSink>(TSink sink, string? value) where TSink : struct, IByteSink
    {
        // Encoded first because the count is in bytes: "é" is one character but goes out as 02 00
        // C3 A9.
        ReadOnlySpan<byte> text = Encode(value);
        WriteCount(sink, text.Length, "bytes of text");
        sink.Write(text);
    }

    internal static string ReadStringFixSize<TSource>(TSource source, ushort length) where TSource : struct, IByteSource
    {
        if (length == 0) return "";
        Span<byte> bytes = TextRoom(length);
        source.Read(bytes);
        // The first 0 ends the text, though the whole field has been read: 61 62 00 00 gives "ab".
        int end = bytes.IndexOf((byte)0);
        return Encoding.UTF8.GetString(end < 0 ? bytes : bytes[..end]);
    }

    internal static void WriteStringFixSize<TSink>(TSink sink, string? value, ushort length) where TSink : struct, IByteSink
    {
        if (length == 0) return;
        ReadOnlySpan<byte> text = Encode(value);
        WriteFixSize(sink, text, length == OwnLength ? (ushort)text.Length : length);
    }

    /// <summary>
    /// Returns the bytes of the text undecoded. With closed a 0 follows them, so 3 bytes give an
    /// array of 4 and an empty text an array of 1; without it an empty text gives null.
    /// </summary>
    internal static byte[]? ReadRawString<TSource>(TSource source, bool closed) where TSource : struct, IByteSource
    {
        int count = Read<TSource, short>(source);
        if (!closed) return count < 1 ? null : ReadBlock(source, count);
        if (count < 0) throw new InvalidDataException($"a text of {count} bytes was announced");
        byte[] text = new byte[count + 1];
        source.Read(text.AsSpan(0, count));
        return text;
    }

    /// <summary>Reads a list whose elements are plain numbers, or structures of them.</summary>
    internal static List<T>? ReadList<TSource, T>(TSource source) where TSource : struct, IByteSource where T : unmanaged
    {
        int count = Read<TSource, short>(source);
        if (count < 1) return null;
        var list = new List<T>(count);
        // The span reaches only as far as Count, so the count is set before the elements are read
        // in one go.
        CollectionsMarshal.SetCount(list, count);
        Span<T> elements = CollectionsMarshal.AsSpan(list);
        source.Read(MemoryMarshal.AsBytes(elements));
        // Any byte that is not 0 means true; as it came it would be neither true nor false.
        if (typeof(T) == typeof(bool)) foreach (ref byte flag in MemoryMarshal.AsBytes(elements)) flag = flag == 0 ? (byte)0 : (byte)1;
        return list;
    }

    /// <summary>
    /// Null and an empty list are written alike, and both come back as null.
    /// </summary>
    internal static void WriteList<TSink, T>(TSink sink, List<T>? value) where TSink : struct, IByteSink where T : unmanaged
    {
        WriteCount(sink, value?.Count ?? 0, "elements");
        sink.Write(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(value)));
    }

    internal static List<T>? ReadList<TSource, T>(TSource source, Func<TSource, T> readElement) where TSource : struct, IByteSource
    {
        int count = Read<TSource, short>(source);
        if (count < 1) return null;
        var list = new List<T>(count);
        for (int i = 0; i < count; i++) list.Add(readElement(source));
        return list;
    }

    internal static void WriteList<TSink, T>(TSink sink, List<T>? value, Action<TSink, T> writeElement) where TSink : struct, IByteSink
    {
        WriteCount(sink, value?.Count ?? 0, "elements");
        // The list must not change while it is written: a span does not notice it.
        foreach (T element in CollectionsMarshal.AsSpan(value)) writeElement(sink, element);
    }

    /// <summary>A larger count would read back as a negative one, and everything after it as rubbish.</summary>
    static void WriteCount<TSink>(TSink sink, int count, string what) where TSink : struct, IByteSink =>
        Write(sink, count <= short.MaxValue
            ? (short)count
            : throw new ArgumentException($"{count} {what} do not fit: a message holds {short.MaxValue} at most"));

    static void WriteFixSize<TSink>(TSink sink, ReadOnlySpan<byte> value, ushort length) where TSink : struct, IByteSink
    {
        ReadOnlySpan<byte> kept = value[..Math.Min(value.Length, length)];
        sink.Write(kept);
        // Zeros for the padding, written as often as needed: 10 bytes in a field of 100 leave 90,
        // which go out as 64 and 26.
        Span<byte> rest = stackalloc byte[64];
        rest.Clear();
        for (int left = length - kept.Length; left > 0; left -= rest.Length) sink.Write(rest[..Math.Min(left, rest.Length)]);
    }

    static byte[] ReadBlock<TSource>(TSource source, int count) where TSource : struct, IByteSource
    {
        if (count == 0) return [];
        byte[] block = new byte[count];
        source.Read(block);
        return block;
    }

    static Span<byte> TextRoom(int count) => count <= BinSerializer.TextScratch ? BinSerializer.TextBuffer.AsSpan(0, count) : new byte[count];

    static ReadOnlySpan<byte> Encode(string? value)
    {
        if (string.IsNullOrEmpty(value)) return [];
        // A UTF-16 character takes at most 3 bytes in UTF-8, so up to 170 characters (510 bytes)
        // surely fit the 512 of the buffer and need no counting; from 171 on the exact size is
        // allocated.
        const int MostBytes = 3;
        byte[] room = value.Length * MostBytes <= BinSerializer.TextScratch ? BinSerializer.TextBuffer : new byte[Encoding.UTF8.GetByteCount(value)];
        return room.AsSpan(0, Encoding.UTF8.GetBytes(value, room));
    }
}
