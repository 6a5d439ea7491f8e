using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Threading;
using Morvek.Base;

namespace Network;

/// <summary>Describes a frame that has arrived completely.</summary>
/// <param name="size">Of its body.</param>
/// <param name="timeStamp">When its head had arrived.</param>
public readonly record struct DataHeader(uint size, ushort id, int timeStamp);

public delegate void NetMsgPackRecvCallback(DataHeader header);

/// <summary>Cuts the bytes of one connection into frames. One thread adds the bytes, another takes the frames.</summary>
sealed class ReceivedFrames
{
    internal const int DefaultReceiveBufferSize = 204800;
    /// <summary>No server sends longer frames: beyond this length the stream is corrupt.</summary>
    const int LargestFrame = 4 << 20;
    /// <summary>When so many bytes wait, and a whole frame among them, the receiving thread pauses.</summary>
    const int MostWaiting = 2 * LargestFrame, MostDescribed = 100;

    readonly RingBuffer _bytes = new(DefaultReceiveBufferSize);
    readonly Queue<DataHeader> _headers = [];
    /// <summary>The heads of the frame that is being received, and of the one that is being taken.</summary>
    readonly byte[] _head = new byte[MessageData.HeaderBufferSize], _takenHead = new byte[MessageData.HeaderBufferSize];
    /// <summary>The frames of the present chunk, until the listeners have heard of them.</summary>
    readonly List<DataHeader> _arrived = [];
    int _headSize, _bodyLeft, _timeStamp;
    bool _isClosed;

    /// <summary>Called for each frame on the receiving thread.</summary>
    internal NetMsgPackRecvCallback? Arrived;

    /// <summary>Bytes since the connection began.</summary>
    internal long Total { get; private set; }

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
        // Not within the lock: a listener may wait for the main thread, which takes frames meanwhile.
        foreach (DataHeader header in _arrived)
        {
            foreach (NetMsgPackRecvCallback listener in Delegate.EnumerateInvocationList(Arrived))
                Utils.PCall(static call => call.listener(call.header), (listener, header));
        }
        _arrived.Clear();
    }

    /// <summary>Blocks the receiving thread until enough frames were taken, or the connection is closed.</summary>
    internal void WaitForRoom()
    {
        lock (_headers)
        {
            while (_bytes.Count > MostWaiting && !_isClosed) Monitor.Wait(_headers);
        }
    }

    /// <summary>Ends all waits. Frames that have arrived can still be taken.</summary>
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
            // The rest of the block is cleared: readers must not find an older message behind the end.
            message.data.AsSpan(size).Clear();
            return message;
        }
    }

    /// <summary>Frees the memory that a large frame needed.</summary>
    internal void Trim()
    {
        lock (_headers)
        {
            if (_bytes.Capacity > DefaultReceiveBufferSize && _bytes.Count * 2 < _bytes.Capacity)
                _bytes.Capacity = Math.Max(_bytes.Count, DefaultReceiveBufferSize);
        }
    }

    /// <summary>Describes the frames that were never taken, for the log; empty without any.</summary>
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

    /// <summary>Keeps track of the frame that is being received. Gives how many of the bytes belong to its head, or to its body.</summary>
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

    /// <summary>Grows in large steps, as each growth copies the waiting bytes.</summary>
    void MakeRoom(int size)
    {
        if (_bytes.Count + size > _bytes.Capacity) _bytes.Capacity = Math.Max(_bytes.Count + size, 2 * _bytes.Capacity);
    }

    void Finish()
    {
        var header = new DataHeader(BinaryPrimitives.ReadUInt32LittleEndian(_head) - (uint)_head.Length,
            BinaryPrimitives.ReadUInt16LittleEndian(_head.AsSpan(4)), _timeStamp);
        _headers.Enqueue(header);
        if (Arrived != null) _arrived.Add(header);
        _headSize = 0;
    }
}
