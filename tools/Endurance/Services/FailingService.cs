using System;
using System.Collections.Generic;
using System.IO;
using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Threading.Tasks;

namespace Endurance;

enum Failure
{
    None,
    /// <summary>Accepts connections and requests, and never answers.</summary>
    Silent,
    /// <summary>Answers a few bytes at a time.</summary>
    Slow,
    Closed,
    /// <summary>Answers with something else: a web page such as hotels show before a login, or random bytes in place of frames.</summary>
    Nonsense,
}

/// <summary>Stands between the game and one of its services, and can make that fail and work again at any moment.</summary>
sealed class FailingService : IDisposable
{
    const int SlowBytes = 256, SlowMilliseconds = 100, LargestPiece = 1 << 16;

    static readonly byte[] s_page = Encoding.ASCII.GetBytes("HTTP/1.1 200 OK\r\nContent-Type: text/html\r\nContent-Length: 62\r\n\r\n"
        + "<html><body>Welcome! Please accept our terms...</body></html>\n");

    readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    readonly List<TcpClient> _open = [];
    readonly int _port;
    readonly bool _isWeb;
    readonly Func<string, bool> _concerns;

    /// <param name="port">The port of the real server.</param>
    /// <param name="concerns">Which requests fail, by their first line; null for all.</param>
    internal FailingService(int port, bool isWeb, Func<string, bool>? concerns = null)
    {
        (_port, _isWeb, _concerns) = (port, isWeb, concerns ?? (static _ => true));
        _listener.Start();
        _ = Task.Run(Listen);
    }

    internal string Address => $"{_listener.LocalEndpoint}";

    internal Failure Failure { get; private set; }

    /// <summary>Whether the game has asked something while it failed.</summary>
    internal bool HasFailed { get; private set; }

    /// <summary>Begins to fail in this way, or to work again. A closed service also ends the connections that are open.</summary>
    internal void Fail(Failure failure)
    {
        Failure = failure;
        if (failure == Failure.Closed && !_isWeb) CloseAll();
    }

    public void Dispose()
    {
        _listener.Stop();
        CloseAll();
    }

    void CloseAll()
    {
        lock (_open)
        {
            _open.ForEach(static line => line.Close());
            _open.Clear();
        }
    }

    async Task Listen()
    {
        try
        {
            while (true) _ = Serve(await _listener.AcceptTcpClientAsync());
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException or InvalidOperationException)
        {
            // The listener was closed.
        }
    }

    async Task Serve(TcpClient game)
    {
        using TcpClient caller = game, server = new() { NoDelay = true };
        game.NoDelay = true;
        lock (_open) _open.AddRange([game, server]);
        HasFailed |= !_isWeb && Failure != Failure.None;
        if (!_isWeb && Failure == Failure.Closed) return;
        try
        {
            await server.ConnectAsync(IPAddress.Loopback, _port);
            NetworkStream asking = game.GetStream(), answering = server.GetStream();
            bool isConcerned = !_isWeb;
            await Task.WhenAny(Ask(), Answer());

            async Task Ask()
            {
                byte[] piece = new byte[LargestPiece];
                while (await asking.ReadAsync(piece) is > 0 and int count)
                {
                    // The first line of a request arrives in one piece.
                    if (_isWeb && piece[0] is (byte)'G' or (byte)'P' && piece.AsSpan(0, count).IndexOf((byte)'\n') is > 0 and int end)
                        isConcerned = _concerns(Encoding.ASCII.GetString(piece, 0, end));
                    HasFailed |= isConcerned && Failure != Failure.None;
                    await Stall();
                    if (isConcerned && Failure == Failure.Closed) return;
                    if (isConcerned && _isWeb && Failure == Failure.Nonsense) await asking.WriteAsync(s_page);
                    else await answering.WriteAsync(piece.AsMemory(0, count));
                }
            }

            async Task Answer()
            {
                byte[] piece = new byte[LargestPiece];
                while (await answering.ReadAsync(piece.AsMemory(0, isConcerned && Failure == Failure.Slow ? SlowBytes : LargestPiece)) is > 0 and int count)
                {
                    if (isConcerned && Failure == Failure.Slow) await Task.Delay(SlowMilliseconds);
                    await Stall();
                    if (isConcerned && !_isWeb && Failure == Failure.Nonsense) Random.Shared.NextBytes(piece);
                    await asking.WriteAsync(piece.AsMemory(0, count));
                }
            }

            async Task Stall()
            {
                while (isConcerned && Failure == Failure.Silent) await Task.Delay(SlowMilliseconds);
            }
        }
        catch (Exception failure) when (failure is IOException or SocketException or ObjectDisposedException or InvalidOperationException)
        {
            // One side has closed its connection.
        }
    }
}
