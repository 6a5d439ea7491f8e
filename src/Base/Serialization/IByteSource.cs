using System;
using System.IO;

namespace Morvek.Base;

interface IByteSource
{
    /// <exception cref="EndOfStreamException">There are fewer bytes left.</exception>
    void Read(Span<byte> target);
}

interface IByteSink
{
    void Write(ReadOnlySpan<byte> source);
}

readonly struct StreamSource(BinaryReader reader) : IByteSource
{
    public void Read(Span<byte> target)
    {
        while (target.Length > 0)
        {
            int count = reader.Read(target);
            if (count <= 0) throw new EndOfStreamException($"{target.Length} bytes are missing at the end of the data");
            target = target[count..];
        }
    }
}

readonly struct StreamSink(BinaryWriter writer) : IByteSink
{
    public void Write(ReadOnlySpan<byte> source) => writer.Write(source);
}

readonly struct CursorSource(FastestBinaryReader reader) : IByteSource
{
    public void Read(Span<byte> target) => reader.Read(target);
}

readonly struct CursorSink(FastestBinaryWriter writer) : IByteSink
{
    public void Write(ReadOnlySpan<byte> source) => writer.Write(source);
}
