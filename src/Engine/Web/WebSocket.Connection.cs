using System;
using System.Buffers;
using System.IO;
using System.Net.WebSockets;
using System.Threading;
using System.Threading.Tasks;

namespace Engine;

public sealed partial class WebSocket
{
    const int PartSize = 1 << 14, LongestMessage = 64 << 20, LostConnection = 1006;

    static readonly TimeSpan s_farewell = TimeSpan.FromSeconds(5);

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
