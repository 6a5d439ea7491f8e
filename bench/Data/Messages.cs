/*
 * Writes and reads the same 100 messages with MemoryPack and with the framework's binary writer
 * and reader. SetUp makes the messages, packs each for PackRead and runs OursWrite once, so that
 * the shared buffer is filled before OursRead. MemoryPack makes an array for each message, while
 * the framework's side puts them one after another into one buffer.
 */
using BenchmarkDotNet.Attributes;
using MemoryPack;
using Morvek.Base;

namespace Bench;

/// <summary>100 messages of plain fields and one text each, written and read back.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Messages
{
    const int Count = 100;

    /// <summary>
    /// Room for about 655 bytes a message; the writer fills it from the start on each run.
    /// </summary>
    readonly byte[] _buffer = new byte[64 * 1024];
    readonly Message[] _messages = new Message[Count];
    byte[][] _packed = null!;
    int _length;

    [GlobalSetup]
    public void SetUp()
    {
        for (int i = 0; i < Count; i++)
        {
            _messages[i] = new Message
            {
                Id = i, Sender = i * 7L, X = i, Y = 2, Z = -i, Speed = 0.5f, Flags = (ushort)i, IsFinal = i % 2 == 0, Text = "Hello, clearing",
            };
        }
        _packed = System.Array.ConvertAll(_messages, message => MemoryPackSerializer.Serialize(message));
        OursWrite();
    }

    [Benchmark(Baseline = true, Description = "write, MemoryPack")]
    public int PackWrite()
    {
        int length = 0;
        foreach (Message message in _messages) length += MemoryPackSerializer.Serialize(message).Length;
        return length;
    }

    [Benchmark(Description = "write, ours")]
    public int OursWrite()
    {
        using var writer = new FastestBinaryWriter(_buffer);
        foreach (Message message in _messages)
        {
            // The fields go out without names, so their order and types are the format: OursRead
            // must ask for them in just this sequence.
            writer.Write(message.Id);
            writer.Write(message.Sender);
            writer.Write(message.X);
            writer.Write(message.Y);
            writer.Write(message.Z);
            writer.Write(message.Speed);
            writer.Write(message.Flags);
            writer.Write(message.IsFinal);
            BinSerializer.Write_String(writer, message.Text);
        }
        return _length = writer.GetOffset();
    }

    [Benchmark(Description = "read, MemoryPack")]
    public long PackRead()
    {
        long sum = 0;
        foreach (byte[] packed in _packed) sum += MemoryPackSerializer.Deserialize<Message>(packed)!.Id;
        return sum;
    }

    [Benchmark(Description = "read, ours")]
    public long OursRead()
    {
        using var reader = new FastestBinaryReader(_buffer);
        long sum = 0;
        for (int i = 0; i < Count; i++)
        {
            // Initializers run in the order they are written, so moving one would read another
            // field's bytes. The ids 0 to 99 add up to 4950.
            var message = new Message
            {
                Id = reader.ReadInt32(), Sender = reader.ReadInt64(), X = reader.ReadSingle(), Y = reader.ReadSingle(), Z = reader.ReadSingle(),
                Speed = reader.ReadSingle(), Flags = reader.ReadUInt16(), IsFinal = reader.ReadBoolean(), Text = BinSerializer.Read_String(reader),
            };
            sum += message.Id;
        }
        return sum;
    }
}

[MemoryPackable]
public partial class Message
{
    /// <summary>
    /// MemoryPack's code is generated from these fields, but a field added here must also be put by
    /// hand into OursWrite and OursRead, at the same place in both.
    /// </summary>
    public int Id;
    public long Sender;
    public float X, Y, Z, Speed;
    public ushort Flags;
    public bool IsFinal;
    public string Text = "";
}
