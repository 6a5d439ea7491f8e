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
    /// <summary>The system refuses connections while it is short of something, such as open files.</summary>
    static readonly TimeSpan s_rest = TimeSpan.FromSeconds(0.2), s_lastWords = TimeSpan.FromSeconds(1);

    readonly Lock _lock = new();
    readonly Dictionary<long, Session> _here = [];

    internal Players Players => players;
    internal Accounts Accounts => accounts;

    internal async Task Listen(Socket listener, CancellationToken end)
    {
        while (!end.IsCancellationRequested)
        {
            try
            {
                Socket socket = await listener.AcceptAsync(end);
                socket.NoDelay = true;
                _ = Serve(new NetworkStream(socket, ownsSocket: true), "tcp", end);
            }
            catch (Exception failure) when (failure is SocketException or IOException && !end.IsCancellationRequested)
            {
                log.Write($"tcp refused: {failure.Message}");
                await Task.Delay(s_rest, end);
            }
        }
    }

    /// <summary>A page of any website can open a web socket to this machine. Browsers say where such a page comes from, and games are no browsers.</summary>
    internal async Task Accept(HttpContext context)
    {
        if (context.Request.Headers.Origin.Count > 0)
        {
            context.Response.StatusCode = StatusCodes.Status403Forbidden;
            return;
        }
        using WebSocket socket = await context.WebSockets.AcceptWebSocketAsync();
        await Serve(WebSocketStream.Create(socket, WebSocketMessageType.Binary), "ws", context.RequestAborted);
    }

    /// <summary>Makes this connection the player's only one. An older one, from another device, is told so.</summary>
    internal void Take(Player player, Session session)
    {
        Session? older;
        lock (_lock)
        {
            _here.TryGetValue(player.Id, out older);
            _here[player.Id] = session;
        }
        if (older != session) older?.Send(new Message("G2U_KickOut") { ["m_reason"] = OtherDevice });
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

    internal void SendToAll(Message message)
    {
        lock (_lock)
        {
            foreach (Session session in _here.Values) session.Send(message);
        }
    }

    async Task Serve(Stream stream, string kind, CancellationToken end)
    {
        await using Stream line = stream;
        var frames = new Frames(line, sharedKey);
        var session = new Session(this, frames);
        log.Write($"{kind} connected");
        string reason = "ended";
        try
        {
            Task writing = frames.Write(end), reading = session.Run(end);
            // The first that ends tells the reason. Who is refused still gets the answers to what came before.
            Task first = await Task.WhenAny(reading, writing);
            frames.EndSending();
            if (first == reading) await Task.WhenAny(writing, Task.Delay(s_lastWords, end));
            await first;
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
