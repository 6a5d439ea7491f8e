using System;
using System.Collections.Generic;
using System.IO;
using System.Net.Sockets;
using System.Threading;
using Engine;
using Morvek.Base;

namespace Network;

/// <summary>
/// One connection to a server, from the attempt to connect until it is closed. It reports to its client, as long as it is the client's current one.
/// </summary>
abstract class Connection(SocketClient client)
{
    internal ReceivedFrames Received { get; } = new();

    internal abstract bool IsConnected { get; }

    internal virtual nint Handle => 0;

    /// <summary>Returns at once.</summary>
    internal abstract void Open();

    /// <summary>Sends a copy after a wait, which holds back all that follows.</summary>
    internal abstract void Send(byte[] data, int length, int delayInMS);

    /// <summary>Frames that were sent before still go out, unless the connection has no room for them.</summary>
    internal abstract void Close();

    /// <summary>Returns the blocks of sent frames to the pool. Main thread.</summary>
    internal virtual void Tick() { }

    protected void Report(SocketClient.Status status) => client.Report(this, status);

    protected void ReportLoss(Exception failure, string where) => client.ReportLoss(this, SocketClient.DisconnectType.Exception, failure.Message, where);

    /// <summary>Takes received bytes. An empty chunk means that the server has closed. False when the connection is lost.</summary>
    protected bool Accept(byte[] chunk, int size)
    {
        try
        {
            if (size > 0) Received.Add(chunk, size);
            else client.ReportLoss(this, SocketClient.DisconnectType.Disconnect, "received bytes <= 0, close by server.", nameof(Accept));
            return size > 0;
        }
        catch (InvalidDataException failure)
        {
            ReportLoss(failure, nameof(Accept));
            return false;
        }
    }
}

/// <summary>A web socket. Frames need not begin or end with its messages. All on the main thread.</summary>
sealed class WebConnection : Connection
{
    readonly WebSocket _socket;

    internal WebConnection(SocketClient client, string address) : base(client)
    {
        _socket = new WebSocket(address);
        _socket.OnOpen += (_, _) => Report(SocketClient.Status.Connected);
        _socket.OnClose += (_, _) => Report(SocketClient.Status.Disconnected);
        _socket.OnMessage += (_, message) =>
        {
            if (message.isBinary) Accept(message.data, message.data.Length);
        };
        _socket.OnError += static (_, error) => ULogFile.Shared.instance.LogError(SocketClient.LogPrefix + error.message);
    }

    internal override bool IsConnected => _socket.readyState == WebSocketState.Open;

    internal override void Open() => _socket.ConnectAsync();
    internal override void Send(byte[] data, int length, int delayInMS) => _socket.Send(data, length, delayInMS);

    internal override void Close()
    {
        _socket.CloseAsync();
        WebSocketManager.Instance.Update();
    }
}

/// <summary>A TCP line with a thread for each direction. The receiving one connects first.</summary>
sealed class TcpConnection : Connection
{
    const int MAX_READ = 8192, DefaultSendTimeout = 60000, LongestFarewellMS = 1000;

    /// <summary>A frame in a block of the pool.</summary>
    readonly record struct DataBlock(byte[] data, int length, int delayInMS);

    /// <summary>Reaches servers by either kind of address: some networks of phones know only the newer one.</summary>
    readonly Socket _socket = new(SocketType.Stream, ProtocolType.Tcp) { SendTimeout = DefaultSendTimeout, NoDelay = true };
    readonly string _host;
    readonly int _port;
    readonly Thread _receiver, _sender;
    /// <summary>Also the lock for the two fields below.</summary>
    readonly Queue<DataBlock> _toSend = [];
    readonly List<byte[]> _sent = [];
    bool _isClosed;

    internal TcpConnection(SocketClient client, string host, int port, int number) : base(client)
    {
        (_host, _port) = HostNames.Resolve(host, port);
        _receiver = new Thread(Receive) { Name = $"Socket.RecvThread-{number}", IsBackground = true };
        _sender = new Thread(SendAll) { Name = $"Socket.SendThread-{number}", IsBackground = true };
    }

    internal override bool IsConnected => _socket.Connected;
    internal override nint Handle => _socket.Handle;

    internal override void Open() => _receiver.Start();

    internal override void Send(byte[] data, int length, int delayInMS)
    {
        byte[] block = BlockPool<byte>.sharedInstance.Allocate(length);
        data.AsSpan(0, length).CopyTo(block);
        lock (_toSend)
        {
            _toSend.Enqueue(new DataBlock(block, length, delayInMS));
            Monitor.Pulse(_toSend);
        }
    }

    internal override void Close()
    {
        bool wasConnected = _socket.Connected;
        Received.Close();
        lock (_toSend)
        {
            _isClosed = true;
            Monitor.PulseAll(_toSend);
        }
        if (_sender.IsAlive) _sender.Join(LongestFarewellMS);
        try
        {
            if (wasConnected) _socket.Shutdown(SocketShutdown.Both);
        }
        catch (SocketException failure)
        {
            ULogFile.Shared.instance.Log(SocketClient.LogPrefix + failure.Message);
        }
        _socket.Dispose();
        // A thread that is still resolving the server's name is not waited for; it ends by itself.
        if (wasConnected && _receiver.Join(LongestFarewellMS) && _sender.IsAlive) _sender.Join(LongestFarewellMS);
        lock (_toSend)
        {
            while (_toSend.TryDequeue(out DataBlock block)) _sent.Add(block.data);
        }
        Tick();
    }

    internal override void Tick()
    {
        lock (_toSend)
        {
            for (int i = _sent.Count - 1; i >= 0; i--)
            {
                byte[]? block = _sent[i];
                BlockPool<byte>.sharedInstance.Free(ref block);
            }
            _sent.Clear();
        }
    }

    void Receive()
    {
        try
        {
            _socket.Connect(_host, _port);
            _sender.Start();
            Report(SocketClient.Status.Connected);
            byte[] chunk = new byte[MAX_READ];
            while (Accept(chunk, _socket.Receive(chunk))) Received.WaitForRoom();
        }
        catch (Exception failure)
        {
            ReportLoss(failure, nameof(Receive));
        }
    }

    void SendAll()
    {
        try
        {
            while (WaitForNext() is { } next)
            {
                try
                {
                    for (int sent = 0; sent < next.length;) sent += _socket.Send(next.data, sent, next.length - sent, SocketFlags.None);
                }
                finally
                {
                    lock (_toSend) _sent.Add(next.data);
                }
            }
        }
        catch (Exception failure)
        {
            ReportLoss(failure, nameof(SendAll));
        }
    }

    /// <summary>Waits for the next frame and for its delay, which closing cuts short; null when nothing is left to send.</summary>
    DataBlock? WaitForNext()
    {
        lock (_toSend)
        {
            while (_toSend.Count == 0 && !_isClosed) Monitor.Wait(_toSend);
            if (_toSend.Count == 0) return null;
            long end = Environment.TickCount64 + _toSend.Peek().delayInMS;
            while (!_isClosed && end - Environment.TickCount64 is > 0 and var left) Monitor.Wait(_toSend, (int)left);
            return _toSend.Dequeue();
        }
    }
}
