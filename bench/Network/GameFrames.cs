/*
 * Sends prepared frames over loopback sockets and times their way to a handler, through Networker
 * and through a System.IO.Pipelines reader with the same unmasking. It also times unmasking a
 * large body, an update with nothing to read, and closing the line. Connect sets up both lines and
 * gives one key to the client and the packer. The client does its work inside Update, so the
 * benchmarks call it in a loop until what they wait for has happened.
 */
using System;
using System.Buffers;
using System.Buffers.Binary;
using System.IO.Pipelines;
using System.Net;
using System.Net.Sockets;
using System.Reflection;
using System.Threading.Tasks;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Morvek.Base;
using Network;

namespace Bench;

/// <summary>
/// The line to the game server: frames of 106 bytes from a socket of this machine to their handler, 1,000 at a time,
/// and what a frame without news costs.
/// </summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory), CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class GameFrames
{
    /// <summary>
    /// The length in a frame counts its head too: 106 = 6 + 100 bytes of body.
    /// </summary>
    const int Frames = 1000, FrameSize = 106, HeadSize = 6, LargeBody = 40_000;

    /// <summary>
    /// TryTake picks the key byte with i &amp; 7, which needs a key of exactly eight bytes.
    /// </summary>
    static readonly byte[] s_key = [0x5b, 0x0e, 0x8c, 0x3f, 0x71, 0xa2, 0xd6, 0x94];

    readonly byte[] _frames = new byte[Frames * FrameSize], _body = new byte[FrameSize - HeadSize], _large = new byte[LargeBody];
    /// <summary>
    /// Port 0 lets the system choose a free port, which Connect reads back once the listener has
    /// started.
    /// </summary>
    readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    NetPacker _packer = null!;
    MessageData _message = null!;
    Networker _client = null!;
    Socket _server = null!, _pipesServer = null!;
    PipeReader _pipes = null!;
    int _count;

    /// <summary>One for all, so that nothing but the way is measured.</summary>
    sealed class Message : BaseMessage
    {
        internal static readonly Message Shared = new();

        public override MessageBaseType GetId() => (MessageBaseType)1;

        public override unsafe int Deserialize(FastestBinaryReader reader)
        {
            // Steps over the 100 bytes of body without reading them, so decoding adds next to
            // nothing to the time.
            reader.Forward(FrameSize - HeadSize);
            return FrameSize - HeadSize;
        }
    }

    [GlobalSetup]
    public void Connect()
    {
        TestHost.Get();
        (_packer, _message) = (new NetPacker(), MessageData.Allocate());
        for (int i = 0; i < Frames; i++)
        {
            // The length goes into bytes 0 to 3, and the 1 at byte 4 matches the message id
            // registered below.
            BinaryPrimitives.WriteInt32LittleEndian(_frames.AsSpan(i * FrameSize), FrameSize);
            _frames[i * FrameSize + 4] = 1;
        }
        _listener.Start();
        _client = Networker.sharedInstance!;
        Func<MessageBaseType, FastestBinaryReader, BaseMessage?> create = static (_, reader) =>
        {
            Message.Shared.Deserialize(reader);
            return Message.Shared;
        };
        // The game's module has its own messages.
        typeof(NetProtoBridge).GetField("API_MessageFactory_Create", BindingFlags.Static | BindingFlags.NonPublic)!.SetValue(null, create);
        _client.Register((MessageBaseType)1, _ => _count++);
        _client.SetDecodeKey(s_key);
        _packer.SetDecodeKey(s_key);
        (_message.data, _message.dataSize) = (_large, LargeBody);
        int port = ((IPEndPoint)_listener.LocalEndpoint).Port;
        _client.SetIPAddress("127.0.0.1", port);
        // The client's line is accepted in here before the second socket connects, so the next
        // AcceptSocket returns the peer of that second socket.
        Open();
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp);
        socket.Connect(IPAddress.Loopback, port);
        _pipesServer = _listener.AcceptSocket();
        _pipes = PipeReader.Create(new NetworkStream(socket, true));
    }

    [GlobalCleanup]
    public void End() => _client.Disconnect(false, true);

    [BenchmarkCategory("a frame to its handler"), Benchmark(Description = "ours", OperationsPerInvoke = Frames)]
    public void Ours()
    {
        _count = 0;
        // Sent from another thread because a blocking Send of 106,000 bytes may wait for the
        // receiver, which is the loop below.
        Task sending = Task.Run(() => _server.Send(_frames));
        while (_count < Frames) _client.Update(0);
        sending.Wait();
    }

    [BenchmarkCategory("a frame to its handler"), Benchmark(Baseline = true, Description = "Pipelines", OperationsPerInvoke = Frames)]
    public async Task Pipelines()
    {
        _count = 0;
        Task sending = Task.Run(() => _pipesServer.Send(_frames));
        while (_count < Frames)
        {
            ReadResult read = await _pipes.ReadAsync();
            ReadOnlySequence<byte> rest = read.Buffer;
            while (TryTake(ref rest)) _count++;
            // Everything before rest.Start is used up, and all of it counts as examined. The start
            // of a cut frame is kept, and ReadAsync waits for more bytes and does not return the
            // same ones at once.
            _pipes.AdvanceTo(rest.Start, rest.End);
        }
        await sending;
    }

    [BenchmarkCategory("unmask 40,000 bytes"), Benchmark(Description = "ours")]
    public void Unmask() => _packer.Unpack(_message);

    [BenchmarkCategory("unmask 40,000 bytes"), Benchmark(Baseline = true, Description = "byte by byte")]
    public void UnmaskBytes()
    {
        // Works in place. A second pass restores the bytes, so the array needs no reset between
        // calls.
        for (int i = 0; i < _large.Length; i++) _large[i] ^= s_key[i % s_key.Length];
    }

    [BenchmarkCategory("connected, no news"), Benchmark(Description = "ours")]
    public void Rest() => _client.Update(0.016f);

    /// <summary>
    /// Runs before each iteration of Close, so that there is an open line to close. Connect calls
    /// it as well, for the other benchmarks.
    /// </summary>
    [IterationSetup(Target = nameof(Close))]
    public void Open()
    {
        _client.AsyncConnect(5000);
        // Blocks until the client's connection arrives; the updates after it bring the client to
        // its connected state.
        _server = _listener.AcceptSocket();
        while (!_client.isConnected) _client.Update(0);
    }

    [BenchmarkCategory("close the line"), Benchmark(Description = "ours")]
    public void Close() => _client.Disconnect(false, false);

    /// <summary>
    /// Takes one whole frame off the front of rest, or returns false and leaves rest as it is. With
    /// 250 bytes it succeeds twice, then finds 38 bytes for a frame of 106 and stops.
    /// </summary>
    bool TryTake(ref ReadOnlySequence<byte> rest)
    {
        if (rest.Length < HeadSize) return false;
        // The head is copied out because its six bytes may lie across two segments of the
        // sequence.
        Span<byte> head = stackalloc byte[HeadSize];
        rest.Slice(0, HeadSize).CopyTo(head);
        int length = BinaryPrimitives.ReadInt32LittleEndian(head);
        if (rest.Length < length) return false;
        rest.Slice(HeadSize, length - HeadSize).CopyTo(_body);
        for (int i = 0; i < _body.Length; i++) _body[i] ^= s_key[i & 7];
        rest = rest.Slice(length);
        return true;
    }
}
