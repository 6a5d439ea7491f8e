/*
 * Keeps one DesktopHost inside the test process and hands it to whoever calls Get. The first call
 * starts the game without a network, steps it to the evening scene, and then changes its state
 * directly to reach the world. Nothing else runs its frames, so WaitFor has to call Step itself.
 */
using System;
using System.IO;
using Engine;
using Engine.Desktop;
using PlumeGame;
using static SDL.SDL3;

namespace Player.Tests;

/// <summary>The game in a window that no screen shows; started by the first test that asks, it lives as long as the process.</summary>
static class WindowHost
{
    static DesktopHost? s_host;

    internal static DesktopHost Get()
    {
        if (s_host != null) return s_host;
        // SDL picks its drivers when it starts up, so both hints must be set before the host is.
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy"u8);
        string root = Directory.CreateTempSubdirectory("player-tests-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(root, true);
        NativeCore.CoreLibrary.Register();
        s_host = new DesktopHost(new HostOptions
        {
            Profile = HostProfile.SimulatedAndroid with
            {
                Root = root,
                DataPath = PlayerProcess.ProgramFolder + "content/base.apk",
                Network = NetworkReachability.NotReachable,
                Display = new DisplayProfile { Width = 320, Height = 180 },
            },
            Modules = GameModules.Names,
            LogToConsole = false,
            FirstScene = "Boot",
        });
        s_host.Start();
        QualitySettings.vSyncCount = 0;
        WaitFor("Evening");
        // Past the login, which needs a server.
        LevelLoadingStateBase.ChangeState(GameStateId.Lobby, null);
        WaitFor("World");
        return s_host;
    }

    static void WaitFor(string name)
    {
        // The limit counts frames, not seconds; s_host must be set before this is called.
        for (int i = 0; i < 5000 && GameObject.Find(name) == null; i++) s_host!.Step();
        Assert.True(GameObject.Find(name) != null, $"The game never gets to '{name}'.");
    }
}
