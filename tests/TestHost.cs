using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Reflection;
using Engine;

/// <summary>The one host of a test project, made by the first test that asks; it lives as long as the process.</summary>
static class TestHost
{
    static HeadlessHost? s_host;

    /// <summary>Leads the game's names of servers to those of a test.</summary>
    internal static readonly Dictionary<string, string> HostNames = [];

    /// <summary>How often the program wanted to be started anew. The tests go on.</summary>
    internal static int Restarts { get; private set; }

    public static HeadlessHost Get()
    {
        if (s_host != null) return s_host;
        string root = Directory.CreateTempSubdirectory("engine-tests-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(root, true);
        InstallContent(root);
        s_host = new HeadlessHost(new HostOptions
        {
            Profile = HostProfile.SimulatedAndroid with { Root = root, HostNames = HostNames },
            Restart = static () => Restarts++,
            LogToConsole = false,   // tests fail on purpose, and by the thousand
            Modules = [.. GameModules.Names.Where(IsHere), Assembly.GetExecutingAssembly().GetName().Name!],
        });
        s_host.Start();
        return s_host;
    }

    /// <summary>
    /// Frames that last as long as they take. If the game's clock ran ahead of the workers, it would give up loads that no worker has come to yet.
    /// </summary>
    /// <param name="pass">Passes one frame of so many seconds.</param>
    internal static bool PassUntil(Func<bool> isReached, Action<double> pass)
    {
        const int MostSeconds = 60;
        long start = Stopwatch.GetTimestamp(), last = start;
        while (!isReached())
        {
            if (Stopwatch.GetElapsedTime(start).TotalSeconds > MostSeconds) return false;
            long now = Stopwatch.GetTimestamp();
            pass(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
        }
        return true;
    }

    /// <summary>A test project that has the game's content built has it on its device.</summary>
    static void InstallContent(string root)
    {
        string package = Path.Combine(AppContext.BaseDirectory, "content", "base.apk");
        if (!File.Exists(package)) return;
        Directory.CreateDirectory(Path.Combine(root, "app"));
        File.CreateSymbolicLink(Path.Combine(root, "app", "base.apk"), package);
    }

    /// <summary>A test project has the modules up to the one that it tests.</summary>
    internal static bool IsHere(string module) => File.Exists(Path.Combine(AppContext.BaseDirectory, module + ".dll"));
}
