/*
 * Starts the player as a process of its own under bad conditions and judges it by its output and
 * its exit code. StartUntil gives the process once the expected text has come, and Quit then ends
 * it. The starts within one test share the home folder of _player, so a later start meets what an
 * earlier one left there; each test gets a new PlayerProcess.
 */
using System;
using System.Diagnostics;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Net;
using System.Net.Sockets;
using Engine;

namespace Player.Tests;

/// <summary>Starts that something goes wrong with: each ends in the game or in a clear message, and the next one is whole.</summary>
public sealed class FaultyStartTests : IDisposable
{
    const string LoadingScreen = "Loading screen after", Game = "First picture of the game after", Module = "Images/Game.Main.png";

    static readonly string s_package = PlayerProcess.ProgramFolder + "content/base.apk";
    /// <summary>
    /// The network is off by default, so that a start depends on the package alone; the test with
    /// silent servers turns it on.
    /// </summary>
    static readonly HostProfile s_device = HostProfile.SimulatedAndroid with { Network = NetworkReachability.NotReachable, DataPath = s_package };

    readonly PlayerProcess _player = new();

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Half_a_package_ends_the_program_with_a_message()
    {
        string half = _player.Home + "/half.apk";
        // A ZIP archive has its directory at the end, so the first million bytes alone cannot be
        // opened as one.
        File.WriteAllBytes(half, File.ReadAllBytes(s_package)[..1_000_000]);
        var (code, errors) = PlayerProcess.End(_player.Start(s_device with { DataPath = half }));
        Assert.Contains($"The game cannot start: '{half}' is damaged", errors);
        // Assert.True is used for its message: a wrong exit code is then shown together with the
        // error output.
        Assert.True(code == 1, $"{code}: {errors}");
    }

    [Fact]
    public void Changed_code_does_not_run_and_a_whole_package_mends_it()
    {
        string changed = _player.Home + "/changed.apk";
        byte[] package = File.ReadAllBytes(s_package);
        package[PlaceOf(Module, package)] ^= 1;
        // One flipped bit leaves the size and the directory of the archive as they were, so only a
        // check of the content can notice it.
        File.WriteAllBytes(changed, package);
        using Process process = _player.StartUntil("code is missing or damaged", s_device with { DataPath = changed });
        Assert.Equal(0, Quit(process));
        Assert.Equal(0, Quit(_player.StartUntil(Game, s_device)));
    }

    [Fact]
    public void A_device_that_does_not_take_the_code_says_why()
    {
        Assert.Equal(0, Quit(_player.StartUntil(Game, s_device)));
        string copy = $"{_player.Home}/plume/{s_device.Name}/files/StreamingAssets/{Module}";
        File.Delete(copy);
        // A folder in the place of the file keeps the game from writing its code there. The first
        // start was needed to create the folders above it.
        Directory.CreateDirectory(copy);
        Assert.Equal(0, Quit(_player.StartUntil("This device does not take the game's code: ", s_device)));
        Directory.Delete(copy);
        Assert.Equal(0, Quit(_player.StartUntil(Game, s_device)));
    }

    [Fact]
    public void A_start_that_was_killed_leaves_no_trace()
    {
        using Process process = _player.StartUntil(LoadingScreen, s_device);
        process.Kill();
        // The killed process must be gone before the next start, or two of them would work in the
        // same home folder.
        process.WaitForExit();
        Assert.Equal(0, Quit(_player.StartUntil(Game, s_device)));
    }

    [Fact]
    public void Servers_that_never_answer_hold_up_nothing()
    {
        // The system completes connections to a listening socket even if nobody accepts them, so
        // requests get through and then wait for an answer that never comes.
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        string[] hosts = ["cdn.plume.test", "beacons.plume.test", "collector.plume.test"];
        var device = s_device with
        {
            Network = NetworkReachability.ReachableViaLocalAreaNetwork, HostNames = hosts.ToDictionary(host => host, _ => $"{silent.LocalEndpoint}"),
        };
        Assert.Equal(0, Quit(_player.StartUntil(Game, device)));
    }

    static int Quit(Process process)
    {
        // TERM lets the program end by itself, so its exit code says whether it shut down in
        // order.
        PlayerProcess.Signal(process, "TERM");
        return PlayerProcess.End(process).Code;
    }

    /// <summary>A byte of its code, which lies behind a picture.</summary>
    static int PlaceOf(string file, byte[] package)
    {
        using var archive = new ZipArchive(new MemoryStream(package));
        ZipArchiveEntry entry = archive.GetEntry("assets/" + file)!;
        using Stream stream = entry.Open();
        byte[] data = new byte[entry.Length];
        stream.ReadExactly(data);
        // The bytes are sought just as they unpack, so the entry must be stored uncompressed. The
        // place is 1000 bytes before its end: an entry of 5000 bytes at 200 gives 4200.
        return package.AsSpan().IndexOf(data) + data.Length - 1000;
    }
}
