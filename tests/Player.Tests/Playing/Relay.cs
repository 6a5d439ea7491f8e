using System;
using System.Collections.Generic;
using System.IO;
using System.Net;
using System.Net.Sockets;
using System.Threading.Tasks;

namespace Player.Tests;

/// <summary>A line to a server that can break at any moment.</summary>
sealed class Relay : IDisposable
{
    readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    readonly List<TcpClient> _open = [];
    readonly int _port;
    readonly Func<Stream, Stream, Task> _answer;

    /// <param name="answer">Brings what the server says to the game; by default as it is.</param>
    internal Relay(int port, Func<Stream, Stream, Task>? answer = null)
    {
        (_port, _answer) = (port, answer ?? (static (server, game) => server.CopyToAsync(game)));
        _listener.Start();
        _ = Task.Run(Listen);
    }

    /// <summary>The next line that is opened breaks as soon as the server has said so often something.</summary>
    internal int AnswersOfNextLine { get; set; }

    /// <summary>What games say goes nowhere, on lines that stay open: so it is where a device has lost its network without a word.</summary>
    internal bool IsDeaf { get; set; }

    /// <summary>No new line can be had.</summary>
    internal bool IsDown { get; set; }

    internal string Address => $"{_listener.LocalEndpoint}";

    /// <summary>Who has a line loses it; a new one can be had at once.</summary>
    internal void Break()
    {
        lock (_open)
        {
            _open.ForEach(static line => line.Close());
            _open.Clear();
        }
    }

    public void Dispose()
    {
        _listener.Stop();
        Break();
    }

    async Task Listen()
    {
        try
        {
            while (true) _ = Serve(await _listener.AcceptTcpClientAsync());
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException or InvalidOperationException)
        {
            // Closed.
        }
    }

    async Task Serve(TcpClient game)
    {
        var server = new TcpClient { NoDelay = true };
        game.NoDelay = true;
        lock (_open) _open.AddRange([game, server]);
        try
        {
            if (IsDown) throw new IOException("the line is down");
            await server.ConnectAsync(IPAddress.Loopback, _port);
            int answers = AnswersOfNextLine;
            AnswersOfNextLine = 0;
            Task answering = answers > 0 ? Copy(server.GetStream(), game.GetStream(), answers) : _answer(server.GetStream(), game.GetStream());
            await Task.WhenAny(Ask(game.GetStream(), server.GetStream()), answering);
        }
        catch (Exception failure) when (failure is IOException or SocketException or ObjectDisposedException or InvalidOperationException)
        {
            // One side has gone; the other one shall hear of it.
        }
        game.Close();
        server.Close();
    }

    async Task Ask(Stream game, Stream server)
    {
        byte[] piece = new byte[4096];
        while (await game.ReadAsync(piece) is > 0 and int count)
        {
            if (!IsDeaf) await server.WriteAsync(piece.AsMemory(0, count));
        }
    }

    static async Task Copy(Stream from, Stream to, int answers)
    {
        byte[] answer = new byte[4096];
        for (; answers > 0; answers--)
        {
            int count = await from.ReadAsync(answer);
            await to.WriteAsync(answer.AsMemory(0, count));
        }
    }
}
