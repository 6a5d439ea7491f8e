/*
 * Runs a client WebSocket against an echoing loopback server, or a port where nobody listens, and
 * compares the events it raises. Connect subscribes to the events and turns each into a line of
 * text in a log. Until then drives the frames, by host steps or by a given step, until the log has
 * what is awaited.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Net.WebSockets;
using System.Threading;

namespace Engine.Tests;

public class WebSocketTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void Messages_arrive_in_the_early_part_of_a_frame()
    {
        using var server = new LoopbackServer(async context =>
        {
            var socket = (await context.AcceptWebSocketAsync(null)).WebSocket;
            byte[] buffer = new byte[100];
            while (await socket.ReceiveAsync(buffer, default) is { MessageType: not WebSocketMessageType.Close } received)
                await socket.SendAsync(buffer.AsMemory(0, received.Count), received.MessageType, true, default);
            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "bye", default);
        });
        var (client, log) = Connect($"ws://{LoopbackServer.Host}:80");
        Until(() => log.Count > 0);
        Assert.Equal(WebSocketState.Open, client.readyState);

        byte[] data = [1, 2, 3, 4];
        client.Send(data, 3);
        client.Send(data, 4, delayMs: 50);
        // The second send is still delayed here, so its echo of 1 2 3 4 shows that Send does not
        // read the array later.
        Array.Clear(data);
        client.CloseAsync();
        // Only the socket manager is updated from here on, so the last three entries have to
        // arrive without a full host step.
        Until(() => log.Count == 4, WebSocketManager.Instance.Update);
        Assert.Equal(["open", "message 1 2 3", "message 1 2 3 4", "close 1000 bye"], log);
        Assert.Equal(WebSocketState.Closed, client.readyState);
    }

    [Fact]
    public void Refused_connection_gives_an_error_and_a_close()
    {
        var (client, log) = Connect($"ws://127.0.0.1:{LocalServer.FreePort()}");
        Until(() => log.Count == 2);
        Assert.Equal(["error", "close 1006 "], log);
        // After the failure both calls must return without throwing; nothing else is checked.
        client.Send([1], 1);
        client.CloseAsync();
    }

    static (WebSocket, List<string>) Connect(string url)
    {
        var log = new List<string>();
        var client = new WebSocket(url);
        client.OnOpen += (_, _) => log.Add("open");
        client.OnMessage += (_, message) => log.Add($"message {string.Join(' ', message.data.Select(value => (int)value))}");
        client.OnError += (_, error) => log.Add("error");
        client.OnClose += (_, close) => log.Add($"close {close.code} {close.reason}");
        client.ConnectAsync();
        // ConnectAsync itself may raise no event, not even for a refused address.
        Assert.Empty(log);
        return (client, log);
    }

    void Until(Func<bool> isTrue, Action? step = null)
    {
        long end = Environment.TickCount64 + 10_000;
        while (!isTrue() && Environment.TickCount64 < end)
        {
            if (step != null) step();
            else _host.Step(0.01);
            Thread.Yield();
        }
        // Asks once more, so running out of the ten seconds becomes a failed assertion.
        Assert.True(isTrue());
    }
}
