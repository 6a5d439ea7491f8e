using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;
using System.Threading.Tasks;

/// <summary>
/// Stands in for the game's servers as long as the player runs. It starts beside the game: the system takes connections from the first
/// moment on and keeps them until the server is ready. Games that play in the same folder at the same time have one server, which goes with the last of them.
/// </summary>
sealed partial class DevServer : IDisposable
{
    const int MillisecondsToEnd = 1000, MillisecondsToWait = 3000, MillisecondsBetween = 20, SetFlags = 2;
    /// <summary>The error of a file that another process has locked.</summary>
    const int InUse = 11;
    /// <summary>Each game that uses the server keeps this file open, so that the server knows of it.</summary>
    const string GamesFile = "games";

    /// <summary>The hosts that the game's settings and its list of servers name. All are one process: it tells them apart by the address.</summary>
    static readonly string[]
        s_webHosts =
        [
            "cdn.plume.test", "beacons.plume.test", "logs.plume.test", "accounts.plume.test", "check.plume.test", "collector.plume.test:8080",
            "game.plume.test:8011",
        ],
        s_gameHosts = ["game.plume.test", "game.plume.test:8010"];

    readonly string _folder;
    /// <summary>Open as long as this process lives, however it ends: the server waits for that.</summary>
    readonly FileStream? _hold;
    /// <summary>Null when another game has started the server.</summary>
    readonly Task<Process?>? _process;

    internal Dictionary<string, string> HostNames { get; }

    /// <param name="folder">For what the server writes.</param>
    internal DevServer(string folder)
    {
        _folder = folder;
        _hold = Open(GamesFile, FileShare.Read);
        // The next game that starts waits until this one knows where the server is.
        using FileStream? addresses = Open("address", FileShare.None);
        if (addresses != null && new StreamReader(addresses).ReadToEnd().Split(' ') is [var web, var game] && IsListening(web))
        {
            HostNames = NameHosts(web, game);
            return;
        }
        Socket webSocket = Listen(), gameSocket = Listen();
        (web, game) = ($"{webSocket.LocalEndPoint}", $"{gameSocket.LocalEndPoint}");
        HostNames = NameHosts(web, game);
        if (addresses != null) Note(addresses, $"{web} {game}");
        _process = Task.Run(() => Start(webSocket, gameSocket));
    }

    /// <summary>
    /// Call it before the window opens. Without a message bus of the desktop, the window starts a process to look for one, and reads from it to the end
    /// of a pipe: a server that starts in the same instant would inherit that pipe, and the game would wait for ever.
    /// </summary>
    internal void WaitForProcess() => _process?.Wait();

    /// <summary>The end of its input tells the server that this process has gone, also when it was killed.</summary>
    public void Dispose()
    {
        using Process? process = _process?.Result;
        _hold?.Dispose();
        process?.StandardInput.Close();
        // While others play, it stays.
        if (process?.WaitForExit(MillisecondsToEnd) == false && IsAlone()) process.Kill();
    }

    static Dictionary<string, string> NameHosts(string web, string game)
    {
        Dictionary<string, string> names = s_webHosts.ToDictionary(static host => host, _ => web);
        foreach (string host in s_gameHosts) names[host] = game;
        return names;
    }

    Process? Start(Socket webSocket, Socket gameSocket)
    {
        // Handed over; closed here, it is gone with the server, and nobody waits for one that has ended.
        using Socket web = webSocket, game = gameSocket;
        int first = Share(web), second = Share(game);
        string program = Path.Combine(AppContext.BaseDirectory, "server", "DevServer.dll");
        try
        {
            string[] arguments = [program, Installation.Package, _folder, "--sockets", $"{first}", $"{second}"];
            return Process.Start(new ProcessStartInfo("dotnet", arguments) { RedirectStandardInput = true });
        }
        catch (Exception failure) when (failure is System.ComponentModel.Win32Exception or IOException)
        {
            Console.Error.WriteLine($"The game plays without its servers: {failure.Message}");
            return null;
        }
    }

    /// <summary>Waits for its turn. Null where nothing can be written: then each game has a server of its own.</summary>
    FileStream? Open(string name, FileShare share)
    {
        for (int waited = 0; waited < MillisecondsToWait; waited += MillisecondsBetween)
        {
            try
            {
                Directory.CreateDirectory(_folder);
                return new FileStream(Path.Combine(_folder, name), FileMode.OpenOrCreate, FileAccess.ReadWrite, share, bufferSize: 0);
            }
            catch (IOException failure) when (failure.HResult == InUse)
            {
                Thread.Sleep(MillisecondsBetween);
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                return null;
            }
        }
        return null;
    }

    static void Note(FileStream file, string text)
    {
        try
        {
            file.SetLength(0);
            file.Write(Encoding.ASCII.GetBytes(text));
        }
        catch (IOException)
        {
            // The disk is full. Another game will have a server of its own.
        }
    }

    bool IsAlone()
    {
        try
        {
            using var all = new FileStream(Path.Combine(_folder, GamesFile), FileMode.Open, FileAccess.ReadWrite, FileShare.None);
            return true;
        }
        catch (IOException)
        {
            return false;
        }
    }

    static bool IsListening(string address)
    {
        try
        {
            using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
            socket.Connect(IPEndPoint.Parse(address));
            return true;
        }
        catch (Exception failure) when (failure is SocketException or FormatException)
        {
            return false;
        }
    }

    static Socket Listen()
    {
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        socket.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        socket.Listen();
        return socket;
    }

    static int Share(Socket socket)
    {
        int handle = (int)socket.Handle;
        _ = FileControl(handle, SetFlags, 0);
        return handle;
    }

    /// <summary>Without flags, the process that is started next inherits the file.</summary>
    [LibraryImport("libc", EntryPoint = "fcntl")]
    private static partial int FileControl(int file, int command, int value);
}
