using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;
using System.Threading;
using Engine;

namespace Player.Tests;

/// <summary>The player program as a process of its own, with a home that is gone with it.</summary>
sealed class PlayerProcess : IDisposable
{
    const int MostMilliseconds = 60_000;

    static readonly JsonSerializerOptions s_profileFormat = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase, Converters = { new JsonStringEnumConverter() },
    };

    readonly List<Process> _started = [];

    internal string Home { get; } = Directory.CreateTempSubdirectory("player-home-").FullName;

    /// <summary>What runs the player, with options of its own.</summary>
    internal string[] Command { get; init; } = ["dotnet", ProgramFolder + "Player.dll"];

    /// <summary>In the same tree, and of the same build.</summary>
    internal static string ProgramFolder { get; } = Regex.Replace(AppContext.BaseDirectory, "/(tests|tools)/[^/]+/bin/", "/src/Player/bin/");

    /// <summary>The game's console answers this machine from now on, as its own settings ask.</summary>
    internal void AllowConsole(string profile = "android") =>
        File.WriteAllText(Directory.CreateDirectory($"{Home}/plume/{profile}/files").FullName + "/preferences.json", """{ "RemoteConsole": { "I": 1 } }""");

    internal Process Start(string videoDriver, params string[] arguments) => StartOn("", videoDriver, arguments);

    /// <param name="screen">The display; empty for the machine's own.</param>
    internal Process StartOn(string screen, string videoDriver, params string[] arguments)
    {
        var start = new ProcessStartInfo(Command[0], [.. Command[1..], .. arguments]) { RedirectStandardOutput = true, RedirectStandardError = true };
        // The runtime's own pipes too: a process that is killed leaves them behind.
        start.Environment["XDG_DATA_HOME"] = start.Environment["TMPDIR"] = Home;
        start.Environment["SDL_VIDEO_DRIVER"] = videoDriver;
        start.Environment["SDL_AUDIO_DRIVER"] = "dummy";
        if (screen.Length > 0) start.Environment["DISPLAY"] = screen;
        Process process = Process.Start(start)!;
        _started.Add(Process.GetProcessById(process.Id));   // a test disposes its own
        return process;
    }

    /// <summary>As a file that the option --profile takes.</summary>
    internal string Save(HostProfile profile)
    {
        string file = Home + "/profile.json";
        File.WriteAllText(file, JsonSerializer.Serialize(profile, s_profileFormat));
        return file;
    }

    internal Process Start(HostProfile profile) => Start("offscreen", "--profile", Save(profile), "--size", "320x180", "--frames", "1000");

    /// <summary>Starts it as another device and waits until its log has the text.</summary>
    internal Process StartUntil(string text, HostProfile profile)
    {
        string log = $"{Home}/plume/{profile.Name}/log/console.log";
        if (File.Exists(log)) File.Delete(log);   // that of the last start
        Process process = Start(profile);
        while (!File.Exists(log) || !File.ReadAllText(log).Contains(text))
        {
            if (process.HasExited) throw new InvalidOperationException($"The player ended without '{text}': {process.StandardError.ReadToEnd()}");
            Thread.Sleep(20);
        }
        return process;
    }

    /// <summary>Waits for the end; answers with the exit code and what was written as an error.</summary>
    internal static (int Code, string Errors) End(Process process)
    {
        _ = process.StandardOutput.BaseStream.CopyToAsync(Stream.Null);
        string errors = process.StandardError.ReadToEnd();
        if (!process.WaitForExit(MostMilliseconds)) process.Kill();
        return (process.ExitCode, errors);
    }

    /// <param name="name">Such as "TERM", by which the system ends a program.</param>
    internal static void Signal(Process process, string name) => Process.Start("sh", ["-c", $"kill -{name} {process.Id}"]).WaitForExit();

    /// <summary>As if the machine had failed.</summary>
    internal void Kill() => _started.ForEach(static process => process.Kill());

    /// <summary>Nothing of a test that failed runs on.</summary>
    public void Dispose()
    {
        foreach (Process process in _started)
        {
            if (!process.HasExited) process.Kill();
            process.WaitForExit();
            process.Dispose();
        }
        Directory.Delete(Home, true);
    }
}
