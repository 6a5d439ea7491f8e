/*
 * Offers named read and write methods for the types that messages and data files hold, once over
 * memory with FastestBinaryReader and FastestBinaryWriter and once over streams with BinaryReader
 * and BinaryWriter. Numbers go straight to the carrier. Blocks, texts, vectors and lists go
 * through the same code in BinForms for both halves, by way of a source or sink struct. The reader
 * must ask for values in the order and types of the writes. Two buffers per thread spare
 * allocations, one for texts and one for callers.
 */
using System;
using System.Collections.Generic;
using System.IO;
using Engine;

namespace Morvek.Base;

/// <summary>
/// The little-endian forms of messages and data files: no alignment, no type marks. Texts are UTF-8; counts have 16 bits and reach to 32767.
/// </summary>
public static class BinSerializer
{
    /// <summary>
    /// Decides in BinForms whether a text uses the thread's buffer or an array of its own. Reading
    /// compares the byte count, so 512 still fits; writing compares three times the number of
    /// characters, so 170 fit and 171 do not.
    /// </summary>
    internal const int TextScratch = 512;

    /// <summary>
    /// A thread-static field starts as null in every thread, and an initialiser would run in one
    /// thread only, so TextBuffer and binBuff create their arrays at first use.
    /// </summary>
    [ThreadStatic] static byte[]? s_textBuffer;
    /// <summary>
    /// Separate from the text buffer, so that values a caller has put together here survive the
    /// reading or writing of a text.
    /// </summary>
    [ThreadStatic] static byte[]? s_byteBuffer;

    /// <summary>128 bytes in which the calling thread can put values together.</summary>
    public static byte[] binBuff => s_byteBuffer ??= new byte[128];

    /// <summary>
    /// Reading and writing share this array, and a new text overwrites the old one. BinForms
    /// therefore turns the bytes into a string, or hands them to the sink, before it starts the
    /// next text.
    /// </summary>
    internal static byte[] TextBuffer => s_textBuffer ??= new byte[TextScratch];

    // In memory, for messages that come many times a frame.

    public static bool Read_Boolean(FastestBinaryReader reader) => reader.ReadBoolean();
    public static sbyte Read_SByte(FastestBinaryReader reader) => reader.ReadSByte();
    public static byte Read_Byte(FastestBinaryReader reader) => reader.ReadByte();
    public static short Read_Int16(FastestBinaryReader reader) => reader.ReadInt16();
    public static int Read_Int32(FastestBinaryReader reader) => reader.ReadInt32();
    public static long Read_Int64(FastestBinaryReader reader) => reader.ReadInt64();
    public static ushort Read_UInt16(FastestBinaryReader reader) => reader.ReadUInt16();
    public static uint Read_UInt32(FastestBinaryReader reader) => reader.ReadUInt32();
    public static ulong Read_UInt64(FastestBinaryReader reader) => reader.ReadUInt64();
    public static float Read_Single(FastestBinaryReader reader) => reader.ReadSingle();
    public static double Read_Double(FastestBinaryReader reader) => reader.ReadDouble();

    public static void Write_Boolean(FastestBinaryWriter writer, bool value) => writer.Write(value);
    public static void Write_SByte(FastestBinaryWriter writer, sbyte value) => writer.Write(value);
    public static void Write_Byte(FastestBinaryWriter writer, byte value) => writer.Write(value);
    public static void Write_Int16(FastestBinaryWriter writer, short value) => writer.Write(value);
    public static void Write_Int32(FastestBinaryWriter writer, int value) => writer.Write(value);
    /// <summary>
    /// A caller's value is first converted to the type of the parameter: an int given here is
    /// widened and written as a long, so it must be read with Read_Int64.
    /// </summary>
    public static void Write_Int64(FastestBinaryWriter writer, long value) => writer.Write(value);
    public static void Write_UInt16(FastestBinaryWriter writer, ushort value) => writer.Write(value);
    public static void Write_UInt32(FastestBinaryWriter writer, uint value) => writer.Write(value);
    public static void Write_UInt64(FastestBinaryWriter writer, ulong value) => writer.Write(value);
    public static void Write_Single(FastestBinaryWriter writer, float value) => writer.Write(value);
    public static void Write_Double(FastestBinaryWriter writer, double value) => writer.Write(value);

    /// <summary>
    /// The result is an array apart from the cursor's memory, so the caller may keep it after the
    /// cursor has moved on.
    /// </summary>
    public static byte[] Read_Bytes(FastestBinaryReader reader) => BinForms.ReadBytes(new CursorSource(reader));
    /// <summary>
    /// The count is written first and then the bytes: 7 8 9 go out as 03 00 07 08 09.
    /// </summary>
    public static void Write_Bytes(FastestBinaryWriter writer, byte[]? value) => BinForms.WriteBytes(new CursorSink(writer), value);
    /// <summary>
    /// The caller has to give the length used for writing. Zeros that were added as padding stay in
    /// the array.
    /// </summary>
    public static byte[]? Read_BytesFixSize(FastestBinaryReader reader, ushort length) => BinForms.ReadBytesFixSize(new CursorSource(reader), length);
    public static void Write_BytesFixSize(FastestBinaryWriter writer, byte[]? value, ushort length) =>
        BinForms.WriteBytesFixSize(new CursorSink(writer), value, length);
    public static string Read_String(FastestBinaryReader reader) => BinForms.ReadString(new CursorSource(reader));
    /// <summary>
    /// Null and "" both go out as the two bytes 00 00.
    /// </summary>
    public static void Write_String(FastestBinaryWriter writer, string? value) => BinForms.WriteString(new CursorSink(writer), value);
    public static string Read_StringFixSize(FastestBinaryReader reader, ushort length) => BinForms.ReadStringFixSize(new CursorSource(reader), length);
    /// <summary>
    /// The length counts bytes of UTF-8 and the rest is filled with 0, so "hi" with 5 becomes 68 69
    /// 00 00 00.
    /// </summary>
    public static void Write_StringFixSize(FastestBinaryWriter writer, string? value, ushort length) =>
        BinForms.WriteStringFixSize(new CursorSink(writer), value, length);
    /// <summary>
    /// For code that wants the bytes of a text without a string being made. It reads what
    /// Write_String writes and has no writer of its own.
    /// </summary>
    public static byte[]? Read_RawString(FastestBinaryReader reader, bool cstyle) => BinForms.ReadRawString(new CursorSource(reader), cstyle);

    public static Vector2 Read_Vector2(FastestBinaryReader reader) => BinForms.Read<CursorSource, Vector2>(new CursorSource(reader));
    public static void Write_Vector2(FastestBinaryWriter writer, Vector2 value) => BinForms.Write(new CursorSink(writer), value);
    public static Vector3 Read_Vector3(FastestBinaryReader reader) => BinForms.Read<CursorSource, Vector3>(new CursorSource(reader));
    public static void Write_Vector3(FastestBinaryWriter writer, Vector3 value) => BinForms.Write(new CursorSink(writer), value);
    public static Vector4 Read_Vector4(FastestBinaryReader reader) => BinForms.Read<CursorSource, Vector4>(new CursorSource(reader));
    public static void Write_Vector4(FastestBinaryWriter writer, Vector4 value) => BinForms.Write(new CursorSink(writer), value);
    /// <summary>
    /// The rotation comes back with the bits that were written; nothing here normalises it.
    /// </summary>
    public static Quaternion Read_Quaternion(FastestBinaryReader reader) => BinForms.Read<CursorSource, Quaternion>(new CursorSource(reader));
    public static void Write_Quaternion(FastestBinaryWriter writer, Quaternion value) => BinForms.Write(new CursorSink(writer), value);

    /// <summary>
    /// Each element takes one byte: 03 00 00 02 01 gives false, true, true.
    /// </summary>
    public static List<bool>? ReadList_Boolean(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, bool>(new CursorSource(reader));
    public static void WriteList_Boolean(FastestBinaryWriter writer, List<bool>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<sbyte>? ReadList_SByte(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, sbyte>(new CursorSource(reader));
    public static void WriteList_SByte(FastestBinaryWriter writer, List<sbyte>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<byte>? ReadList_Byte(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, byte>(new CursorSource(reader));
    /// <summary>
    /// The same form as Write_Bytes, a count and the bytes, so Read_Bytes can read it too; there an
    /// empty list becomes an empty array, not null.
    /// </summary>
    public static void WriteList_Byte(FastestBinaryWriter writer, List<byte>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<short>? ReadList_Int16(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, short>(new CursorSource(reader));
    public static void WriteList_Int16(FastestBinaryWriter writer, List<short>? value) => BinForms.WriteList(new CursorSink(writer), value);
    /// <summary>
    /// The data 02 00 05 00 00 00 FF FF FF FF gives 5 and -1.
    /// </summary>
    public static List<int>? ReadList_Int32(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, int>(new CursorSource(reader));
    public static void WriteList_Int32(FastestBinaryWriter writer, List<int>? value) => BinForms.WriteList(new CursorSink(writer), value);
    /// <summary>
    /// The elements start right behind the two bytes of the count. They are copied as bytes into
    /// the list, so they need no alignment in the data.
    /// </summary>
    public static List<long>? ReadList_Int64(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, long>(new CursorSource(reader));
    public static void WriteList_Int64(FastestBinaryWriter writer, List<long>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<ushort>? ReadList_UInt16(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, ushort>(new CursorSource(reader));
    public static void WriteList_UInt16(FastestBinaryWriter writer, List<ushort>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<uint>? ReadList_UInt32(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, uint>(new CursorSource(reader));
    public static void WriteList_UInt32(FastestBinaryWriter writer, List<uint>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<ulong>? ReadList_UInt64(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, ulong>(new CursorSource(reader));
    public static void WriteList_UInt64(FastestBinaryWriter writer, List<ulong>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<float>? ReadList_Single(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, float>(new CursorSource(reader));
    public static void WriteList_Single(FastestBinaryWriter writer, List<float>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<double>? ReadList_Double(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, double>(new CursorSource(reader));
    public static void WriteList_Double(FastestBinaryWriter writer, List<double>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<byte[]>? ReadList_Bytes(FastestBinaryReader reader) =>
        BinForms.ReadList<CursorSource, byte[]>(new CursorSource(reader), BinForms.ReadBytes);
    /// <summary>
    /// An array with the byte 7 and an empty one go out as 02 00 01 00 07 00 00: the count of the
    /// list, then each array behind its own count.
    /// </summary>
    public static void WriteList_Bytes(FastestBinaryWriter writer, List<byte[]>? value) =>
        BinForms.WriteList(new CursorSink(writer), value, BinForms.WriteBytes);
    public static List<string>? ReadList_String(FastestBinaryReader reader) =>
        BinForms.ReadList<CursorSource, string>(new CursorSource(reader), BinForms.ReadString);
    /// <summary>
    /// An element that is too long raises the exception only when its turn comes; the count and the
    /// elements before it have been written by then.
    /// </summary>
    public static void WriteList_String(FastestBinaryWriter writer, List<string>? value) =>
        BinForms.WriteList(new CursorSink(writer), value, BinForms.WriteString);

    // In streams.

    public static bool Read_Boolean(BinaryReader reader) => reader.ReadBoolean();
    /// <summary>
    /// For this and the other numbers, BinaryReader takes the lowest byte first and raises
    /// EndOfStreamException when the stream ends too early.
    /// </summary>
    public static sbyte Read_SByte(BinaryReader reader) => reader.ReadSByte();
    public static byte Read_Byte(BinaryReader reader) => reader.ReadByte();
    /// <summary>
    /// The bytes 34 12 give 0x1234, whatever the byte order of the machine.
    /// </summary>
    public static short Read_Int16(BinaryReader reader) => reader.ReadInt16();
    public static int Read_Int32(BinaryReader reader) => reader.ReadInt32();
    public static long Read_Int64(BinaryReader reader) => reader.ReadInt64();
    /// <summary>
    /// The bytes FF FF give 65535 here, and -1 in Read_Int16.
    /// </summary>
    public static ushort Read_UInt16(BinaryReader reader) => reader.ReadUInt16();
    public static uint Read_UInt32(BinaryReader reader) => reader.ReadUInt32();
    public static ulong Read_UInt64(BinaryReader reader) => reader.ReadUInt64();
    /// <summary>
    /// The 4 bytes are taken as an IEEE 754 number: 00 00 80 3F gives 1.
    /// </summary>
    public static float Read_Single(BinaryReader reader) => reader.ReadSingle();
    public static double Read_Double(BinaryReader reader) => reader.ReadDouble();

    public static void Write_Boolean(BinaryWriter writer, bool value) => writer.Write(value);
    public static void Write_SByte(BinaryWriter writer, sbyte value) => writer.Write(value);
    public static void Write_Byte(BinaryWriter writer, byte value) => writer.Write(value);
    public static void Write_Int16(BinaryWriter writer, short value) => writer.Write(value);
    /// <summary>
    /// The value 1 takes four bytes, 01 00 00 00; small numbers are not shortened.
    /// </summary>
    public static void Write_Int32(BinaryWriter writer, int value) => writer.Write(value);
    public static void Write_Int64(BinaryWriter writer, long value) => writer.Write(value);
    public static void Write_UInt16(BinaryWriter writer, ushort value) => writer.Write(value);
    public static void Write_UInt32(BinaryWriter writer, uint value) => writer.Write(value);
    public static void Write_UInt64(BinaryWriter writer, ulong value) => writer.Write(value);
    public static void Write_Single(BinaryWriter writer, float value) => writer.Write(value);
    public static void Write_Double(BinaryWriter writer, double value) => writer.Write(value);

    /// <summary>
    /// The count stands in the stream, so this is not the same as reader.ReadBytes, which is told
    /// how many to read.
    /// </summary>
    public static byte[] Read_Bytes(BinaryReader reader) => BinForms.ReadBytes(new StreamSource(reader));
    /// <summary>
    /// At 32768 bytes the exception comes before the count is written, so the stream stays as it
    /// was.
    /// </summary>
    public static void Write_Bytes(BinaryWriter writer, byte[]? value) => BinForms.WriteBytes(new StreamSink(writer), value);
    public static byte[]? Read_BytesFixSize(BinaryReader reader, ushort length) => BinForms.ReadBytesFixSize(new StreamSource(reader), length);
    /// <summary>
    /// The field takes the same room for null as for a full value, unless the length is 0xFFFF:
    /// null with 3 gives 00 00 00.
    /// </summary>
    public static void Write_BytesFixSize(BinaryWriter writer, byte[]? value, ushort length) =>
        BinForms.WriteBytesFixSize(new StreamSink(writer), value, length);
    /// <summary>
    /// Not the form of BinaryReader.ReadString, whose length prefix has another coding. What
    /// BinaryWriter.Write(string) puts out as 02 48 69 stands here as 02 00 48 69, so the two must
    /// not be mixed.
    /// </summary>
    public static string Read_String(BinaryReader reader) => BinForms.ReadString(new StreamSource(reader));
    public static void Write_String(BinaryWriter writer, string? value) => BinForms.WriteString(new StreamSink(writer), value);
    /// <summary>
    /// Asks the stream for all length bytes even when the text ends earlier, so the next value is
    /// found at its place.
    /// </summary>
    public static string Read_StringFixSize(BinaryReader reader, ushort length) => BinForms.ReadStringFixSize(new StreamSource(reader), length);
    /// <summary>
    /// A longer text is cut at length bytes, without an exception.
    /// </summary>
    public static void Write_StringFixSize(BinaryWriter writer, string? value, ushort length) =>
        BinForms.WriteStringFixSize(new StreamSink(writer), value, length);
    public static byte[]? Read_RawString(BinaryReader reader, bool cstyle) => BinForms.ReadRawString(new StreamSource(reader), cstyle);

    public static Color32 Read_Color32(BinaryReader reader) => BinForms.Read<StreamSource, Color32>(new StreamSource(reader));
    public static void Write_Color32(BinaryWriter writer, Color32 value) => BinForms.Write(new StreamSink(writer), value);
    /// <summary>
    /// Fills a variable of the caller in place. The old value stays if the read raises an
    /// exception, as the assignment comes last.
    /// </summary>
    public static void Read_Color32(BinaryReader reader, ref Color32 value) => value = Read_Color32(reader);
    /// <summary>
    /// The word ref at the call chooses this overload; the value is read and not changed.
    /// </summary>
    public static void Write_Color32(BinaryWriter writer, ref Color32 value) => Write_Color32(writer, value);
    public static Vector2 Read_Vector2(BinaryReader reader) => BinForms.Read<StreamSource, Vector2>(new StreamSource(reader));
    public static void Write_Vector2(BinaryWriter writer, Vector2 value) => BinForms.Write(new StreamSink(writer), value);
    public static void Read_Vector2(BinaryReader reader, ref Vector2 value) => value = Read_Vector2(reader);
    public static void Write_Vector2(BinaryWriter writer, ref Vector2 value) => Write_Vector2(writer, value);
    public static Vector3 Read_Vector3(BinaryReader reader) => BinForms.Read<StreamSource, Vector3>(new StreamSource(reader));
    public static void Write_Vector3(BinaryWriter writer, Vector3 value) => BinForms.Write(new StreamSink(writer), value);
    public static void Read_Vector3(BinaryReader reader, ref Vector3 value) => value = Read_Vector3(reader);
    public static void Write_Vector3(BinaryWriter writer, ref Vector3 value) => Write_Vector3(writer, value);
    public static Vector4 Read_Vector4(BinaryReader reader) => BinForms.Read<StreamSource, Vector4>(new StreamSource(reader));
    public static void Write_Vector4(BinaryWriter writer, Vector4 value) => BinForms.Write(new StreamSink(writer), value);
    public static void Read_Vector4(BinaryReader reader, ref Vector4 value) => value = Read_Vector4(reader);
    public static void Write_Vector4(BinaryWriter writer, ref Vector4 value) => Write_Vector4(writer, value);
    public static Quaternion Read_Quaternion(BinaryReader reader) => BinForms.Read<StreamSource, Quaternion>(new StreamSource(reader));
    public static void Write_Quaternion(BinaryWriter writer, Quaternion value) => BinForms.Write(new StreamSink(writer), value);
    public static void Read_Quaternion(BinaryReader reader, ref Quaternion value) => value = Read_Quaternion(reader);
    public static void Write_Quaternion(BinaryWriter writer, ref Quaternion value) => Write_Quaternion(writer, value);

    public static List<bool>? ReadList_Boolean(BinaryReader reader) => BinForms.ReadList<StreamSource, bool>(new StreamSource(reader));
    public static void WriteList_Boolean(BinaryWriter writer, List<bool>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<sbyte>? ReadList_SByte(BinaryReader reader) => BinForms.ReadList<StreamSource, sbyte>(new StreamSource(reader));
    public static void WriteList_SByte(BinaryWriter writer, List<sbyte>? value) => BinForms.WriteList(new StreamSink(writer), value);
    /// <summary>
    /// Gives null for a count of 0, where Read_Bytes gives an empty array for the same data.
    /// </summary>
    public static List<byte>? ReadList_Byte(BinaryReader reader) => BinForms.ReadList<StreamSource, byte>(new StreamSource(reader));
    public static void WriteList_Byte(BinaryWriter writer, List<byte>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<short>? ReadList_Int16(BinaryReader reader) => BinForms.ReadList<StreamSource, short>(new StreamSource(reader));
    public static void WriteList_Int16(BinaryWriter writer, List<short>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<int>? ReadList_Int32(BinaryReader reader) => BinForms.ReadList<StreamSource, int>(new StreamSource(reader));
    public static void WriteList_Int32(BinaryWriter writer, List<int>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<long>? ReadList_Int64(BinaryReader reader) => BinForms.ReadList<StreamSource, long>(new StreamSource(reader));
    public static void WriteList_Int64(BinaryWriter writer, List<long>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<ushort>? ReadList_UInt16(BinaryReader reader) => BinForms.ReadList<StreamSource, ushort>(new StreamSource(reader));
    public static void WriteList_UInt16(BinaryWriter writer, List<ushort>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<uint>? ReadList_UInt32(BinaryReader reader) => BinForms.ReadList<StreamSource, uint>(new StreamSource(reader));
    public static void WriteList_UInt32(BinaryWriter writer, List<uint>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<ulong>? ReadList_UInt64(BinaryReader reader) => BinForms.ReadList<StreamSource, ulong>(new StreamSource(reader));
    public static void WriteList_UInt64(BinaryWriter writer, List<ulong>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<float>? ReadList_Single(BinaryReader reader) => BinForms.ReadList<StreamSource, float>(new StreamSource(reader));
    public static void WriteList_Single(BinaryWriter writer, List<float>? value) => BinForms.WriteList(new StreamSink(writer), value);
    public static List<double>? ReadList_Double(BinaryReader reader) => BinForms.ReadList<StreamSource, double>(new StreamSource(reader));
    public static void WriteList_Double(BinaryWriter writer, List<double>? value) => BinForms.WriteList(new StreamSink(writer), value);
    /// <summary>
    /// Color32 counts as a structure of plain numbers here, so the list is read as one block,
    /// without a call for each element.
    /// </summary>
    public static List<Color32>? ReadList_Color32(BinaryReader reader) => BinForms.ReadList<StreamSource, Color32>(new StreamSource(reader));
    public static void WriteList_Color32(BinaryWriter writer, List<Color32>? value) => BinForms.WriteList(new StreamSink(writer), value);
    /// <summary>
    /// The element reader gets a copy of the StreamSource each time; the position is kept by the
    /// stream behind the reader, so it moves on all the same.
    /// </summary>
    public static List<byte[]>? ReadList_Bytes(BinaryReader reader) => BinForms.ReadList<StreamSource, byte[]>(new StreamSource(reader), BinForms.ReadBytes);
    public static void WriteList_Bytes(BinaryWriter writer, List<byte[]>? value) => BinForms.WriteList(new StreamSink(writer), value, BinForms.WriteBytes);
    /// <summary>
    /// A count of 0 or less in an element gives "", and the reading goes on with the next.
    /// </summary>
    public static List<string>? ReadList_String(BinaryReader reader) => BinForms.ReadList<StreamSource, string>(new StreamSource(reader), BinForms.ReadString);
    /// <summary>
    /// The elements "a" and "" go out as 02 00 01 00 61 00 00.
    /// </summary>
    public static void WriteList_String(BinaryWriter writer, List<string>? value) => BinForms.WriteList(new StreamSink(writer), value, BinForms.WriteString);
}
