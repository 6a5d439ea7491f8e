/*
 * Starts the player: it reads the options, prepares the profile and its files, brings up a server
 * if one is needed, then starts the host and runs it to its end. The options override the profile
 * step by step, and all of that must be done before HostOptions takes it. Bad options or a bad
 * profile end with 2, failures of files or of the start with 1.
 */
using System;
using System.IO;
using Engine;
using Engine.Desktop;
using NativeCore;

const string FirstScene = "Boot";

CommandLine line;
HostProfile profile;
try
{
    line = CommandLine.Parse(args);
    profile = HostProfile.Load(line.Profile, speaksLikeDesktop: true);
}
catch (Exception failure) when (failure is FormatException or InvalidDataException)
{
    Console.Error.WriteLine($"{failure.Message} --help lists the options.");
    return 2;
}

CoreLibrary.Register();
try
{
    profile = Installation.Prepare(profile);
}
catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
{
    Console.Error.WriteLine($"The game finds no place for its files: {failure.Message}");
    return 1;
}
// Each "with" makes a changed copy, so the result has to be assigned back to the variable.
if (line.Size is { } size) profile = profile with { Display = profile.Display with { Width = size.Width, Height = size.Height } };
if (line.Account is { } account) profile = profile with { Channel = profile.Channel with { SignedIn = account } };
if (line.Offline) profile = profile with { Network = NetworkReachability.NotReachable };
// A profile that names hosts brings servers of its own.
using var server = line.Offline || profile.HostNames.Count > 0 ? null : new DevServer(Path.Combine(profile.Root, "server"));
if (server != null) profile = profile with { HostNames = server.HostNames };
var options = new HostOptions { Profile = profile, FirstScene = line.Scene ?? FirstScene, Modules = GameModules.Names };
// What is declared with "using" is disposed in reverse: the host first, then the signals, and the
// server last, so it outlives the game.
using var signals = new QuitSignals();
Terminal.Listen(line.Offline);
using EngineHost host = line.Headless ? new HeadlessHost(options, new SystemClock()) : new DesktopHost(options);
server?.WaitForProcess();
try
{
    host.Start();
}
catch (IOException failure)
{
    Console.Error.WriteLine($"{failure.Message} (--headless runs without a screen)");
    return 1;
}
// An empty name means that no scene was loaded. The end is only requested here; control still goes
// on to Run.
if (SceneManager.GetActiveScene().name == "")
{
    string advice = line.Scene == null ? "Please install the game again." : "Without --scene it begins with its own first one.";
    Console.Error.WriteLine($"The game cannot start: '{Application.dataPath}' is damaged or has no scene '{options.FirstScene}'. {advice}");
    EngineHost.RequestEnd(1);
}
if (line.Frames > 0) LastFrame.Schedule(line.Frames, line.Picture, line.Offline);
return host.Run();
