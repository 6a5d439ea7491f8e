using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Threading;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;
using NetProto;

namespace DevServer;

/// <summary>The server that players meet on, over plain connections and over web sockets.</summary>
sealed class GameServer(Players players, Accounts accounts, byte[] sharedKey, RequestLog log)
{
    const sbyte OtherDevice = 1;

    readonly Lock _lock = new();
    readonly Dictionary<long, Session> _here = [];

    internal Players Players => players;
    internal Accounts Accounts => accounts;

    internal async Task Listen(Socket listener, CancellationToken end)
    {
        while (!end.IsCancellationRequested)
        {
            Socket socket = await listener.AcceptAsync(end);
            socket.NoDelay = true;
            _ = Serve(new NetworkStream(socket, ownsSocket: true), "tcp", end);
        }
    }

    internal async Task Accept(HttpContext context)
    {
        using WebSocket socket = await context.WebSockets.AcceptWebSocketAsync();
        await Serve(WebSocketStream.Create(socket, WebSocketMessageType.Binary), "ws", context.RequestAborted);
    }

    /// <summary>Makes this connection the player's only one. An older one, from another device, is told so.</summary>
    internal async Task Take(Player player, Session session)
    {
        Session? older;
        lock (_lock)
        {
            _here.TryGetValue(player.Id, out older);
            _here[player.Id] = session;
        }
        if (older == null || older == session) return;
        try
        {
            await older.Send(new Message("G2U_KickOut") { ["m_reason"] = OtherDevice });
        }
        catch (Exception failure) when (failure is IOException or ObjectDisposedException or WebSocketException)
        {
            // The older connection had broken already, which is why the player connects again.
        }
    }

    internal Message TellWishes()
    {
        MessageForm form = MessageForms.ByName["G2U_Wishes"].Nested[0];
        return new Message("G2U_Wishes")
        {
            ["m_list"] = players.Wishes.Select(wish => new Message(form)
            {
                ["m_lantern"] = wish.Lantern, ["m_text"] = wish.Text, ["m_from"] = wish.From, ["m_time"] = wish.Time,
            }).ToList(),
        };
    }

    internal async Task SendToAll(Message message)
    {
        Session[] all;
        lock (_lock) all = [.. _here.Values];
        foreach (Session session in all)
        {
            try
            {
                await session.Send(message);
            }
            catch (Exception failure) when (failure is IOException or ObjectDisposedException or WebSocketException)
            {
                // The connection has broken; the task that reads from it ends the session.
            }
        }
    }

    async Task Serve(Stream stream, string kind, CancellationToken end)
    {
        await using Stream line = stream;
        var session = new Session(this, new Frames(line, sharedKey));
        log.Write($"{kind} connected");
        string reason = "ended";
        try
        {
            await session.Run(end);
        }
        catch (InvalidDataException failure)
        {
            reason = $"closed: {failure.Message}";
        }
        catch (Exception failure) when (failure is IOException or ObjectDisposedException or OperationCanceledException or WebSocketException)
        {
            // The game has gone.
        }
        catch (Exception fault)
        {
            reason = $"failed: {fault.Message}";
            // For whoever is at work on this server: the game only sees a broken line, and connects again.
            Console.Error.WriteLine($"The game server has failed, and closes the connection. {fault}");
        }
        lock (_lock)
        {
            foreach (long id in _here.Where(entry => entry.Value == session).Select(static entry => entry.Key).ToArray()) _here.Remove(id);
        }
        log.Write($"{kind} {reason}");
    }
}
