using System;
using System.Buffers;
using System.Threading;
using System.Threading.Channels;
using System.Threading.Tasks;

namespace Engine;

/// <summary>A connection of messages to a server, "ws://" or "wss://". Its events are raised by the <see cref="WebSocketManager"/>; a close ends them.</summary>
public sealed partial class WebSocket(string address)
{
    readonly Channel<Outgoing> _outgoing = Channel.CreateUnbounded<Outgoing>(new UnboundedChannelOptions { SingleReader = true });
    readonly CancellationTokenSource _end = new();
    volatile WebSocketState _state;
    int _isStarted;

    public event EventHandler? OnOpen;
    public event EventHandler<WebSocketMessage>? OnMessage;
    public event EventHandler<WebSocketError>? OnError;
    /// <summary>Once, also when the connection never came about.</summary>
    public event EventHandler<WebSocketClose>? OnClose;

    public string url => address;

    public WebSocketState readyState => _state;

    public void ConnectAsync()
    {
        if (Interlocked.Exchange(ref _isStarted, 1) == 0) Task.Run(Run);
    }

    /// <summary>Sends what was handed over before, then says goodbye.</summary>
    public void CloseAsync()
    {
        if (_state == WebSocketState.Closed) return;
        bool isConnecting = _state == WebSocketState.Connecting;
        _state = WebSocketState.Closing;
        if (isConnecting) _end.Cancel();
        _outgoing.Writer.TryComplete();
    }

    /// <summary>Sends a copy of the first bytes as one binary message, after a wait that holds back later ones too. Dropped when not open.</summary>
    public void Send(byte[] data, int length, int delayMs = 0)
    {
        if (_state != WebSocketState.Open) return;
        byte[] copy = ArrayPool<byte>.Shared.Rent(length);
        data.AsSpan(0, length).CopyTo(copy);
        _outgoing.Writer.TryWrite(new Outgoing(copy, length, delayMs));
    }

    readonly record struct Outgoing(byte[] Data, int Length, int DelayMs);
}
