using System;

namespace Engine.Tests.Host;

/// <summary>What a child process does; it tells by lines on its output.</summary>
static class Scenarios
{
    internal static int Run(string name, string root)
    {
        var options = new HostOptions { Profile = HostProfile.SimulatedAndroid with { Root = root, ConsoleLogPath = "" } };
        using var signals = new QuitSignals();
        using var host = new HeadlessHost(options, new SystemClock());
        host.Start();
        PlayerPrefs.SetInt("number", 5);
        switch (name)
        {
            case "quit": PrepareQuit(); break;
            case "wait": Console.WriteLine("ready"); break;
            case "kill": Application.Kill(); break;
            case "save and kill": PlayerPrefs.Save(); Application.Kill(); break;
            case "crash": Application.ForceCrash(CrashKind.Abort); break;
            case "stubborn":
                Application.wantsToQuit += static () => false;
                Console.WriteLine("ready");
                break;
            case "restart": PrepareRestart(); break;
        }
        return host.Run();
    }

    static void PrepareQuit()
    {
        new GameObject("first").AddComponent<Listener>();
        new GameObject("guard").AddComponent<LastListener>();
        new GameObject("boot").AddComponent<BootListener>();
        new GameObject("disabled").AddComponent<Listener>().enabled = false;
        new GameObject("inactive").AddComponent<Listener>().gameObject.SetActive(false);
        int asked = 0;
        Application.wantsToQuit += () =>
        {
            Console.WriteLine($"asked in frame {Time.frameCount}");
            if (asked++ > 0) return true;
            Application.Quit(3);
            return false;
        };
        Application.Quit();
    }

    /// <summary>The first run restarts, the second finds its mark and quits.</summary>
    static void PrepareRestart()
    {
        Console.WriteLine($"process {Environment.ProcessId}");
        if (PlayerPrefs.HasKey("restarted"))
        {
            Application.Quit(7);
            return;
        }
        PlayerPrefs.SetInt("restarted", 1);
        PlayerPrefs.Save();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Console.WriteLine("exit event");
        Application.Restart();
    }

    class Listener : Behaviour
    {
        void OnApplicationQuit() => Tell("quit");
        void OnDestroy() => Tell("destroyed");

        void Tell(string what) => Console.WriteLine($"{name} {what}{(Application.isPlaying ? "" : ", not playing")}");
    }

    [QuitOrder(1)] sealed class BootListener : Listener;
    [QuitOrder(2)] sealed class LastListener : Listener;
}
