using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Threading.Tasks;

/// <summary>
/// Stands in for the game's servers as long as the player runs. It starts beside the game: the system takes connections from the first
/// moment on and keeps them until the server is ready.
/// </summary>
sealed partial class DevServer : IDisposable
{
    const int MillisecondsToEnd = 1000, SetFlags = 2;

    /// <summary>The hosts that the game's settings and its list of servers name. All are one process: it tells them apart by the address.</summary>
    static readonly string[]
        s_webHosts = ["cdn.plume.test", "beacons.plume.test", "logs.plume.test", "accounts.plume.test", "check.plume.test", "collector.plume.test:8080", "game.plume.test:8011"],
        s_gameHosts = ["game.plume.test", "game.plume.test:8010"];

    readonly Socket _web = Listen(), _game = Listen();
    readonly Task<Process?> _process;

    internal Dictionary<string, string> HostNames { get; }

    /// <param name="folder">For what the server writes.</param>
    internal DevServer(string folder)
    {
        HostNames = s_webHosts.ToDictionary(static host => host, _ => $"{_web.LocalEndPoint}");
        foreach (string host in s_gameHosts) HostNames[host] = $"{_game.LocalEndPoint}";
        _process = Task.Run(() => Start(folder));
    }

    /// <summary>The end of its input ends the server, so it also ends when this process is killed.</summary>
    public void Dispose()
    {
        using Process? process = _process.Result;
        process?.StandardInput.Close();
        if (process?.WaitForExit(MillisecondsToEnd) == false) process.Kill();
    }

    Process? Start(string folder)
    {
        // Handed over; closed here, it is gone with the server, and nobody waits for one that has ended.
        using Socket web = _web, game = _game;
        int first = Share(web), second = Share(game);
        string program = Path.Combine(AppContext.BaseDirectory, "server", "DevServer.dll");
        try
        {
            return Process.Start(new ProcessStartInfo("dotnet", [program, Installation.Package, folder, "--sockets", $"{first}", $"{second}"]) { RedirectStandardInput = true });
        }
        catch (Exception failure) when (failure is System.ComponentModel.Win32Exception or IOException)
        {
            Console.Error.WriteLine($"The game plays without its servers: {failure.Message}");
            return null;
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
