/*
 * Gives message code one named method for each type, to read from or write to memory through
 * FastestBinaryReader and FastestBinaryWriter. Plain numbers go straight to the cursor; blocks,
 * texts, vectors and lists wrap it in a CursorSource or CursorSink and leave the format to
 * BinForms. Nothing in the data tells its type, so reads must follow the order and types of the
 * writes. Readers and writers come in pairs, except for Read_RawString, which reads what
 * Write_String wrote.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

// Over memory, for what comes and goes many times a frame.
partial class BinSerializer
{
    /// <summary>
    /// The name carries the type because C# cannot overload by the result type alone.
    /// </summary>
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

    /// <summary>
    /// The type of the parameter chooses the overload of Write, so changing it can change the form
    /// in the data.
    /// </summary>
    public static void Write_Boolean(FastestBinaryWriter writer, bool value) => writer.Write(value);
    public static void Write_SByte(FastestBinaryWriter writer, sbyte value) => writer.Write(value);
    public static void Write_Byte(FastestBinaryWriter writer, byte value) => writer.Write(value);
    public static void Write_Int16(FastestBinaryWriter writer, short value) => writer.Write(value);
    public static void Write_Int32(FastestBinaryWriter writer, int value) => writer.Write(value);
    public static void Write_Int64(FastestBinaryWriter writer, long value) => writer.Write(value);
    public static void Write_UInt16(FastestBinaryWriter writer, ushort value) => writer.Write(value);
    public static void Write_UInt32(FastestBinaryWriter writer, uint value) => writer.Write(value);
    public static void Write_UInt64(FastestBinaryWriter writer, ulong value) => writer.Write(value);
    public static void Write_Single(FastestBinaryWriter writer, float value) => writer.Write(value);
    public static void Write_Double(FastestBinaryWriter writer, double value) => writer.Write(value);

    /// <summary>
    /// A count of 16 bits comes first; below 0 it raises InvalidDataException, and 0 gives an empty
    /// array.
    /// </summary>
    public static byte[] Read_Bytes(FastestBinaryReader reader) => BinForms.ReadBytes(new CursorSource(reader));
    /// <summary>
    /// More than 32767 bytes raise ArgumentException before anything is written.
    /// </summary>
    public static void Write_Bytes(FastestBinaryWriter writer, byte[]? value) => BinForms.WriteBytes(new CursorSink(writer), value);
    /// <summary>
    /// The length comes from the caller, not from the data; 0 reads nothing and gives null.
    /// </summary>
    public static byte[]? Read_BytesFixSize(FastestBinaryReader reader, ushort length) => BinForms.ReadBytesFixSize(new CursorSource(reader), length);
    /// <summary>
    /// Exactly length bytes go out: with 4, the bytes 1 2 become 1 2 0 0, and 1 2 3 4 5 lose the 5.
    /// The length 0xFFFF is the exception and takes the value's own length.
    /// </summary>
    public static void Write_BytesFixSize(FastestBinaryWriter writer, byte[]? value, ushort length) => BinForms.WriteBytesFixSize(new CursorSink(writer), value, length);
    public static string Read_String(FastestBinaryReader reader) => BinForms.ReadString(new CursorSource(reader));
    /// <summary>
    /// The limit of 32767 counts UTF-8 bytes, so a text with many non-ASCII characters reaches it
    /// sooner than its length suggests.
    /// </summary>
    public static void Write_String(FastestBinaryWriter writer, string? value) => BinForms.WriteString(new CursorSink(writer), value);
    /// <summary>
    /// Reads the whole field, then keeps what stands before the first 0.
    /// </summary>
    public static string Read_StringFixSize(FastestBinaryReader reader, ushort length) => BinForms.ReadStringFixSize(new CursorSource(reader), length);
    public static void Write_StringFixSize(FastestBinaryWriter writer, string? value, ushort length) => BinForms.WriteStringFixSize(new CursorSink(writer), value, length);
    /// <summary>
    /// With cstyle the array ends in an added 0 that the data does not hold; a negative count then
    /// raises an exception instead of giving null.
    /// </summary>
    public static byte[]? Read_RawString(FastestBinaryReader reader, bool cstyle) => BinForms.ReadRawString(new CursorSource(reader), cstyle);

    /// <summary>
    /// The type arguments are spelled out because T appears only in the result, where C# does not
    /// infer it.
    /// </summary>
    public static Vector2 Read_Vector2(FastestBinaryReader reader) => BinForms.Read<CursorSource, Vector2>(new CursorSource(reader));
    /// <summary>
    /// Written as the structure lies in memory, without a count, so the fields of the type fix the
    /// format.
    /// </summary>
    public static void Write_Vector2(FastestBinaryWriter writer, Vector2 value) => BinForms.Write(new CursorSink(writer), value);
    public static Vector3 Read_Vector3(FastestBinaryReader reader) => BinForms.Read<CursorSource, Vector3>(new CursorSource(reader));
    public static void Write_Vector3(FastestBinaryWriter writer, Vector3 value) => BinForms.Write(new CursorSink(writer), value);
    public static Vector4 Read_Vector4(FastestBinaryReader reader) => BinForms.Read<CursorSource, Vector4>(new CursorSource(reader));
    public static void Write_Vector4(FastestBinaryWriter writer, Vector4 value) => BinForms.Write(new CursorSink(writer), value);
    public static Quaternion Read_Quaternion(FastestBinaryReader reader) => BinForms.Read<CursorSource, Quaternion>(new CursorSource(reader));
    public static void Write_Quaternion(FastestBinaryWriter writer, Quaternion value) => BinForms.Write(new CursorSink(writer), value);

    /// <summary>
    /// Bytes other than 0 and 1 are turned into 1, so that each element is a proper bool.
    /// </summary>
    public static List<bool>? ReadList_Boolean(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, bool>(new CursorSource(reader));
    /// <summary>
    /// Null is written like an empty list; either reads back as null, so callers of the reader must
    /// expect null.
    /// </summary>
    public static void WriteList_Boolean(FastestBinaryWriter writer, List<bool>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<sbyte>? ReadList_SByte(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, sbyte>(new CursorSource(reader));
    public static void WriteList_SByte(FastestBinaryWriter writer, List<sbyte>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<byte>? ReadList_Byte(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, byte>(new CursorSource(reader));
    public static void WriteList_Byte(FastestBinaryWriter writer, List<byte>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<short>? ReadList_Int16(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, short>(new CursorSource(reader));
    public static void WriteList_Int16(FastestBinaryWriter writer, List<short>? value) => BinForms.WriteList(new CursorSink(writer), value);
    public static List<int>? ReadList_Int32(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, int>(new CursorSource(reader));
    /// <summary>
    /// The elements 1 and 2 go out as 02 00, 01 00 00 00, 02 00 00 00 on a little-endian machine.
    /// </summary>
    public static void WriteList_Int32(FastestBinaryWriter writer, List<int>? value) => BinForms.WriteList(new CursorSink(writer), value);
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
    /// <summary>
    /// The count is in elements, not bytes: the most are 32767 doubles, which take 262136 bytes.
    /// </summary>
    public static void WriteList_Double(FastestBinaryWriter writer, List<double>? value) => BinForms.WriteList(new CursorSink(writer), value);
    /// <summary>
    /// An array is a reference and cannot be copied as raw memory, so each element is read by its
    /// own call, with its own count.
    /// </summary>
    public static List<byte[]>? ReadList_Bytes(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, byte[]>(new CursorSource(reader), static source => BinForms.ReadBytes(source));
    /// <summary>
    /// The keyword static keeps the lambda from capturing anything, so one delegate can serve all
    /// calls.
    /// </summary>
    public static void WriteList_Bytes(FastestBinaryWriter writer, List<byte[]>? value) => BinForms.WriteList(new CursorSink(writer), value, static (sink, element) => BinForms.WriteBytes(sink, element));
    public static List<string>? ReadList_String(FastestBinaryReader reader) => BinForms.ReadList<CursorSource, string>(new CursorSource(reader), static source => BinForms.ReadString(source));
    /// <summary>
    /// A null element is written as an empty text and comes back as one.
    /// </summary>
    public static void WriteList_String(FastestBinaryWriter writer, List<string>? value) => BinForms.WriteList(new CursorSink(writer), value, static (sink, element) => BinForms.WriteString(sink, element));
}
