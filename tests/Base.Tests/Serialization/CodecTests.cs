/*
 * Pins the bytes that the binary writers produce and how the readers and the ring buffer treat
 * them. One message is written over an array, passed through the ring in two pieces and read back
 * from a stream; the other tests use false lengths, buffers that are too small, a pointer into an
 * array and a ring that wraps. Reads must follow the order of the writes, as the fields carry no
 * tags.
 */
using System;
using System.IO;
using Engine;

namespace Morvek.Base.Tests;

public class CodecTests
{
    /// <summary>Written with the cursor, sent through a ring in two parts, read as a stream.</summary>
    [Fact]
    public void Both_families_and_the_ring_agree_on_every_byte()
    {
        byte[] memory = new byte[100];
        using var writer = new FastestBinaryWriter(memory);
        BinSerializer.Write_String(writer, "é€");
        // Two bytes are the limit, so é (C3 A9) is cut after C3, and the lone C3 reads back as
        // U+FFFD.
        BinSerializer.Write_StringFixSize(writer, "aé", 2);
        BinSerializer.WriteList_Int32(writer, [1, -2]);
        BinSerializer.WriteList_String(writer, []);
        // The size is only an upper limit here: the three bytes are written with neither padding
        // nor length, so the reader has to be told 3.
        BinSerializer.Write_BytesFixSize(writer, [1, 2, 3], 0xFFFF);
        BinSerializer.Write_Vector3(writer, new Vector3(1, 2, 3));
        byte[] message = memory[..writer.GetOffset()];
        Assert.Equal("0500C3A9E282AC61C302000100 0000FEFFFFFF0000010203 0000803F0000004000004040".Replace(" ", ""), Convert.ToHexString(message));

        var ring = new RingBuffer(16);
        byte[] out1 = new byte[6], out2 = new byte[30];
        // Of the 36 bytes, 10 go in and 6 come out; the 4 left and 26 more make 30, which takes
        // the capacity from 16 to 32. The tuple below is evaluated from left to right, so Count is
        // read after the ring was emptied.
        ring.Write(message, 10);
        Assert.Equal(6, ring.Read(out1, 6));
        ring.Write(message[10..], 26);
        Assert.Equal((32, 30, 0), (ring.Capacity, ring.Read(out2, 99), ring.Count));

        using var reader = new FastBinaryReader(new MemoryStream([.. out1, .. out2]));
        Assert.Equal("é€", BinSerializer.Read_String(reader));
        Assert.Equal("a\uFFFD", BinSerializer.Read_StringFixSize(reader, 2));
        Assert.Equal([1, -2], BinSerializer.ReadList_Int32(reader));
        Assert.Null(BinSerializer.ReadList_String(reader));
        Assert.Equal([1, 2, 3], BinSerializer.Read_BytesFixSize(reader, 3)!);
        Assert.Equal(new Vector3(1, 2, 3), BinSerializer.Read_Vector3(reader));
    }

    [Fact]
    public void Lengths_that_lie_are_refused_before_anything_is_read_beyond_the_end()
    {
        // The first two bytes are the length, low byte first: 32767 with one byte behind it, and 3
        // with two.
        foreach (byte[] message in new byte[][] { [0xFF, 0x7F, 1], [3, 0, 1, 2] })
        {
            using var reader = new FastestBinaryReader(message);
            Assert.Throws<EndOfStreamException>(() => BinSerializer.Read_Bytes(reader));
            using var stream = new BinaryReader(new MemoryStream(message));
            Assert.Throws<EndOfStreamException>(() => BinSerializer.Read_String(stream));
        }
        using var writer = new FastestBinaryWriter(new byte[100_000]);
        // The buffer has room for both, so the refusal is about length: 32768 is one above the
        // largest signed 16-bit number, and 20000 characters of three UTF-8 bytes each make 60000.
        Assert.Throws<ArgumentException>(() => BinSerializer.WriteList_Byte(writer, [.. new byte[32768]]));
        Assert.Throws<ArgumentException>(() => BinSerializer.Write_String(writer, new string('日', 20000)));
        using var small = new FastestBinaryWriter(new byte[3]);
        // An int needs four bytes and is refused whole, with the offset still 0. After Close even
        // a single byte is refused.
        Assert.Throws<EndOfStreamException>(() => small.Write(1));
        Assert.Equal(0, small.GetOffset());
        small.Close();
        Assert.Throws<EndOfStreamException>(() => small.Write((byte)1));
    }

    [Fact]
    public unsafe void Memory_inside_an_array_ends_with_the_array()
    {
        byte[] message = [1, 2, 3, 4, 5, 6];
        fixed (byte* place = message)
        {
            using var reader = new FastestBinaryReader([0]);
            // Index 4 of 6 leaves two bytes, as the end is taken from the array. The pointer is
            // good only while fixed holds the array in place.
            reader.BindBuffer(message, place + 4);
            Assert.Equal((5, 6), (reader.ReadByte(), reader.ReadByte()));
            Assert.Throws<EndOfStreamException>(() => reader.ReadByte());
            Assert.Equal([5, 6], new FastestBinaryReader(message, place + 4, 2).ReadBytes(2));
        }
    }

    [Fact]
    public void A_ring_keeps_its_order_when_it_wraps_and_changes_its_size()
    {
        var ring = new RingBuffer(8);
        byte[] bytes = [1, 2, 3, 4, 5, 6, 7, 8], taken = new byte[8];
        // After 8 in and 6 out, 7 and 8 remain, and four more bytes wrap round the end. The
        // capacity then shrinks to the 6 held, and one further byte makes it grow again with the
        // order kept.
        ring.Write(bytes, 8);
        ring.Read(taken, 6);
        ring.Write(bytes, 4);
        ring.Capacity = ring.Count;
        ring.Write(bytes, 1);
        Assert.Equal(7, ring.Read(taken, 8));
        Assert.Equal([7, 8, 1, 2, 3, 4, 1], taken[..7]);
        Assert.Throws<ArgumentOutOfRangeException>(() =>
        {
            ring.Write(bytes, 3);
            ring.Capacity = 2;
        });
        Assert.Equal(3, ring.Count);
    }
}
