using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Net;
using System.Net.Http;
using System.Net.Sockets;
using System.Threading;

namespace Player.Tests;

/// <summary>The development server as a process of its own.</summary>
public sealed class ServerProcess : IDisposable
{
    readonly Process _process;

    internal string Folder { get; } = Directory.CreateTempSubdirectory("dev-server-").FullName;
    internal HttpClient Client { get; }

    /// <summary>Of the web; the game server has the next one.</summary>
    internal int Port { get; }

    /// <summary>All hosts of the game, as a profile names them.</summary>
    internal Dictionary<string, string> HostNames
    {
        get
        {
            string[] web = ["cdn.plume.test", "beacons.plume.test", "logs.plume.test", "accounts.plume.test",
                "check.plume.test", "collector.plume.test:8080", "game.plume.test:8011"];
            Dictionary<string, string> names = web.ToDictionary(static host => host, _ => $"127.0.0.1:{Port}");
            names["game.plume.test"] = names["game.plume.test:8010"] = $"127.0.0.1:{Port + 1}";
            return names;
        }
    }

    public ServerProcess() : this("") { }

    /// <param name="players">What the file of the players holds already.</param>
    /// <param name="package">The game that it serves; by default the one that was built.</param>
    internal ServerProcess(string players, string? package = null)
    {
        if (players.Length > 0) File.WriteAllText(Folder + "/players.json", players);
        int port = Port = FindPorts();
        string program = PlayerProcess.ProgramFolder;
        string[] command = [program + "server/DevServer.dll", package ?? program + "content/base.apk", Folder, "--port", $"{port}"];
        _process = Process.Start(new ProcessStartInfo("dotnet", command) { Environment = { ["TMPDIR"] = Folder } })!;
        Client = new HttpClient { BaseAddress = new Uri($"http://127.0.0.1:{port}") };
        while (!IsListening(port)) Thread.Sleep(20);
    }

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
        Directory.Delete(Folder, true);
    }

    /// <summary>Two that are free, one above the other, and stay so until the server has them: the system gives higher ones to whoever asks for any.</summary>
    static int FindPorts()
    {
        while (true)
        {
            int port = Random.Shared.Next(20_000, 32_000);
            using TcpListener first = new(IPAddress.Loopback, port), second = new(IPAddress.Loopback, port + 1);
            try
            {
                first.Start();
                second.Start();
                return port;
            }
            catch (SocketException)
            {
                // Another program has it.
            }
        }
    }

    bool IsListening(int port)
    {
        try
        {
            using var client = new TcpClient("127.0.0.1", port);
            return true;
        }
        catch (SocketException) when (!_process.HasExited)
        {
            return false;
        }
    }
}
