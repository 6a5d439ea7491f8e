using System;
using System.Buffers;
using System.IO;
using System.Net.WebSockets;
using System.Threading;
using System.Threading.Channels;
using System.Threading.Tasks;

namespace Engine;

/// <summary>
/// A connection of messages to a server, "ws://" or "wss://". Its events are raised by the <see cref="WebSocketManager"/>; a close ends them.
/// </summary>
public sealed class WebSocket(string address)
{
    const int PartSize = 1 << 14, LongestMessage = 64 << 20, LostConnection = 1006;

    readonly Channel<Outgoing> _outgoing = Channel.CreateUnbounded<Outgoing>(new UnboundedChannelOptions { SingleReader = true });
    readonly CancellationTokenSource _end = new();
    volatile WebSocketState _state;
    int _isStarted;

    static readonly TimeSpan s_farewell = TimeSpan.FromSeconds(5);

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

    async Task Run()
    {
        using var socket = new ClientWebSocket();
        try
        {
            await socket.ConnectAsync(new Uri(address), WebConnections.Client, _end.Token).ConfigureAwait(false);
            if (Interlocked.CompareExchange(ref _state, WebSocketState.Open, WebSocketState.Connecting) == WebSocketState.Connecting)
                WebSocketManager.Instance.Add(() => OnOpen?.Invoke(this, EventArgs.Empty));
            await Converse(socket).ConfigureAwait(false);
        }
        catch (Exception failure)
        {
            if (_state != WebSocketState.Closing) WebSocketManager.Instance.Add(() => OnError?.Invoke(this, new WebSocketError(failure.Message, failure)));
        }
        _state = WebSocketState.Closed;
        _outgoing.Writer.TryComplete();
        var close = new WebSocketClose((int?)socket.CloseStatus ?? LostConnection, socket.CloseStatusDescription ?? "");
        WebSocketManager.Instance.Add(() => OnClose?.Invoke(this, close));
    }

    async Task Converse(ClientWebSocket socket)
    {
        var sending = SendAll(socket);
        try
        {
            await ReceiveAll(socket).ConfigureAwait(false);
        }
        catch
        {
            _end.Cancel();
            throw;
        }
        finally
        {
            _outgoing.Writer.TryComplete();
            await sending.ConfigureAwait(false);
        }
    }

    /// <summary>Returns when the server has said goodbye.</summary>
    async Task ReceiveAll(ClientWebSocket socket)
    {
        byte[] part = new byte[PartSize];
        var message = new MemoryStream();
        while (true)
        {
            var received = await socket.ReceiveAsync(part.AsMemory(), _end.Token).ConfigureAwait(false);
            if (received.MessageType == WebSocketMessageType.Close) return;
            if (message.Length + received.Count > LongestMessage) throw new InvalidDataException($"A message of more than {LongestMessage} bytes was refused");
            message.Write(part, 0, received.Count);
            if (!received.EndOfMessage) continue;
            var whole = new WebSocketMessage(message.ToArray(), received.MessageType == WebSocketMessageType.Binary);
            message.SetLength(0);
            WebSocketManager.Instance.Add(() => OnMessage?.Invoke(this, whole));
        }
    }

    /// <summary>A failure breaks the connection, which ends the receiving half with an error.</summary>
    async Task SendAll(ClientWebSocket socket)
    {
        try
        {
            await foreach (var next in _outgoing.Reader.ReadAllAsync(_end.Token).ConfigureAwait(false))
            {
                if (next.DelayMs > 0) await Task.Delay(next.DelayMs, _end.Token).ConfigureAwait(false);
                await socket.SendAsync(next.Data.AsMemory(0, next.Length), WebSocketMessageType.Binary, true, _end.Token).ConfigureAwait(false);
                ArrayPool<byte>.Shared.Return(next.Data);
            }
            _end.CancelAfter(s_farewell);
            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", _end.Token).ConfigureAwait(false);
        }
        catch (Exception)
        {
            socket.Abort();
        }
    }
}

public enum WebSocketState { Connecting = 0, Open = 1, Closing = 2, Closed = 3 }

public sealed class WebSocketMessage(byte[] data, bool isBinary) : EventArgs
{
    public byte[] data { get; } = data;
    public bool isBinary { get; } = isBinary;
}

public sealed class WebSocketError(string message, Exception? exception) : EventArgs
{
    public string message { get; } = message;
    public Exception? exception { get; } = exception;
}

public sealed class WebSocketClose(int code, string reason) : EventArgs
{
    /// <summary>As the server gave it; 1006 when the connection was lost.</summary>
    public int code { get; } = code;
    public string reason { get; } = reason;
}
