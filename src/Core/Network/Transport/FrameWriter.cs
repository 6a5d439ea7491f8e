using System.IO;
using Morvek.Base;

namespace Network;

/// <summary>Writes messages as frames: length, number of the message, checksum, body. Each frame takes the place of the one before.</summary>
sealed class FrameWriter
{
    readonly FastestBinaryWriter _writer;

    internal FrameWriter() => _writer = new FastestBinaryWriter(Buffer);

    internal byte[] Buffer { get; } = new byte[BaseMessage.BYTE_BUFFER_SIZE];

    /// <summary>Gives the writer for the body.</summary>
    internal FastestBinaryWriter Begin(MessageBaseType id)
    {
        _writer.Seek(0, SeekOrigin.Begin);
        _writer.Write(0);
        _writer.Write((ushort)id);
        _writer.Write((byte)0);
        return _writer;
    }

    /// <summary>Gives the length of the whole frame.</summary>
    internal int Finish(int bodyLength)
    {
        int length = bodyLength + NetPacker.SendHeadSize;
        _writer.Seek(0, SeekOrigin.Begin);
        _writer.Write(length);
        Buffer[MessageData.HeaderBufferSize] = Networker.CheckSum(Buffer, length);
        return length;
    }

    internal void Close() => _writer.Close();
}
