using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Threading;
using Morvek.Base;

namespace Network;

/// <summary>What is known of a frame that has arrived whole.</summary>
/// <param name="size">Of its body.</param>
/// <param name="timeStamp">When its head was there.</param>
public readonly record struct DataHeader(uint size, ushort id, int timeStamp);

public delegate void NetMsgPackRecvCallback(DataHeader header);

/// <summary>The bytes of one connection, cut into frames. One thread puts them in, another takes the frames out.</summary>
sealed class ReceivedFrames
{
    internal const int DefaultReceiveBufferSize = 204800;
    /// <summary>A length beyond is none that a server sends: the stream is lost.</summary>
    const int LargestFrame = 4 << 20;
    /// <summary>When so many bytes wait, at least one whole frame among them, the line has to wait too.</summary>
    const int MostWaiting = 2 * LargestFrame, MostDescribed = 100;

    readonly RingBuffer _bytes = new(DefaultReceiveBufferSize);
    readonly Queue<DataHeader> _headers = [];
    /// <summary>Of the frame that is coming in, and of the one that goes out.</summary>
    readonly byte[] _head = new byte[MessageData.HeaderBufferSize], _takenHead = new byte[MessageData.HeaderBufferSize];
    int _headSize, _bodyLeft, _timeStamp;
    bool _isClosed;

    /// <summary>Hears of each frame on the thread that receives.</summary>
    internal NetMsgPackRecvCallback? Arrived;

    /// <summary>Bytes since the connection began.</summary>
    internal long Total { get; private set; }

    internal bool IsEmpty
    {
        get
        {
            lock (_headers) return _bytes.Count == 0;
        }
    }

    /// <exception cref="InvalidDataException">A frame tells a length that cannot be.</exception>
    internal void Add(byte[] chunk, int size)
    {
        lock (_headers)
        {
            MakeRoom(size);
            _bytes.Write(chunk, size);
            Total += size;
            for (ReadOnlySpan<byte> rest = chunk.AsSpan(0, size); rest.Length > 0;) rest = rest[Follow(rest)..];
        }
    }

    /// <summary>For the thread that receives: until enough was taken out, or nothing more can come.</summary>
    internal void WaitForRoom()
    {
        lock (_headers)
        {
            while (_bytes.Count > MostWaiting && !_isClosed) Monitor.Wait(_headers);
        }
    }

    /// <summary>Nobody waits any more. What has arrived can still be taken.</summary>
    internal void Close()
    {
        lock (_headers)
        {
            _isClosed = true;
            Monitor.PulseAll(_headers);
        }
    }

    /// <summary>The oldest frame that is whole, with its body in a block of the pool; null when there is none. Main thread.</summary>
    internal MessageData? Take()
    {
        lock (_headers)
        {
            if (!_headers.TryDequeue(out DataHeader header)) return null;
            MessageData message = MessageData.Allocate();
            Monitor.Pulse(_headers);
            _bytes.Read(_takenHead, _takenHead.Length);
            message.FromReceivedBuf(_takenHead);
            message.timeStamp = header.timeStamp;
            int size = (int)message.dataSize;
            if (size == 0) return message;
            message.data = BlockPool<byte>.sharedInstance.Allocate(size);
            _bytes.Read(message.data, size);
            // Who reads beyond the end must not find an older message there.
            message.data.AsSpan(size).Clear();
            return message;
        }
    }

    /// <summary>Gives back the room that a large frame needed.</summary>
    internal void Trim()
    {
        lock (_headers)
        {
            if (_bytes.Capacity > DefaultReceiveBufferSize && _bytes.Count * 2 < _bytes.Capacity)
                _bytes.Capacity = Math.Max(_bytes.Count, DefaultReceiveBufferSize);
        }
    }

    /// <summary>What was never taken; empty when there is nothing.</summary>
    internal string Describe()
    {
        lock (_headers)
        {
            if (_bytes.Count == 0) return "";
            var text = new StringBuilder("Socket: dump internal buffers info:\n").Append("RingBuffer size = ").Append(_bytes.Count).Append('\n');
            if (_headers.Count > 0) text.Append("HeaderQueue size = ").Append(_headers.Count).Append('\n');
            foreach (DataHeader header in _headers.Take(MostDescribed))
                text.Append($"id: {NetProtoBridge.MSG_IDToName((MessageBaseType)header.id)}, size: {header.size}\n");
            return text.Append("\nSocket: dump internal buffers end.").ToString();
        }
    }

    /// <summary>Notes how far the frame that is coming in has got. Gives how many of the bytes belong to its head, or to its body.</summary>
    int Follow(ReadOnlySpan<byte> bytes)
    {
        int count;
        if (_headSize < _head.Length)
        {
            count = Math.Min(bytes.Length, _head.Length - _headSize);
            bytes[..count].CopyTo(_head.AsSpan(_headSize));
            _headSize += count;
            if (_headSize < _head.Length) return count;
            ReadHead();
        }
        else
        {
            count = Math.Min(bytes.Length, _bodyLeft);
            _bodyLeft -= count;
        }
        if (_bodyLeft == 0) Finish();
        return count;
    }

    void ReadHead()
    {
        _timeStamp = (int)Utils.GetSystemTicksMS64();
        uint length = BinaryPrimitives.ReadUInt32LittleEndian(_head);
        if (length is < MessageData.HeaderBufferSize or > LargestFrame) throw new InvalidDataException($"The server sent a frame of {length} bytes");
        _bodyLeft = (int)length - _head.Length;
        MakeRoom(_bodyLeft);
    }

    /// <summary>In large steps: to grow with every piece would copy what waits again and again.</summary>
    void MakeRoom(int size)
    {
        if (_bytes.Count + size > _bytes.Capacity) _bytes.Capacity = Math.Max(_bytes.Count + size, 2 * _bytes.Capacity);
    }

    void Finish()
    {
        var header = new DataHeader(BinaryPrimitives.ReadUInt32LittleEndian(_head) - (uint)_head.Length,
            BinaryPrimitives.ReadUInt16LittleEndian(_head.AsSpan(4)), _timeStamp);
        _headers.Enqueue(header);
        _headSize = 0;
        if (Arrived is { } listeners) Utils.PCall(static call => call.listeners(call.header), (listeners, header));
    }
}
