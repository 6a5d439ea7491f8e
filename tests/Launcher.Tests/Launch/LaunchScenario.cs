using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using NativeCore;

namespace Launcher.Tests.Launch;

/// <summary>One launch on the headless host. Lines that begin with ">" tell what happened.</summary>
static class LaunchScenario
{
    /// <summary>Words that a launch can be told, separated by blanks.</summary>
    internal const string KeysOfAnOlderBuild = "older-keys", DebugBuild = "debug", French = "french",
        QuitWhileLoading = "quit", AskForClearCaches = "clear-next", DenyPermission = "deny", Vanish = "vanish", Hide = "hide";

    const int MostSeconds = 60;
    const double FrameTime = 0.1;
    const string Permission = "android.permission.CAMERA";
    const string Beacon = "WebGameProgressor.Post: ", NoGame = "not found!", LoadingBeacon = "11000";

    static bool s_hasNoGame, s_quitsWhileLoading;

    internal static int Run(string words, string root)
    {
        string[] wishes = words.Split(' ');
        CoreLibrary.Register();
        LogFile.logHook += static entry => Hear(entry.message ?? "");
        using var host = new HeadlessHost(new HostOptions { Profile = MakeProfile(wishes, root), Modules = [.. GameModules.Names.Where(TestHost.IsHere)] });
        host.Start();
        if (wishes.Contains(KeysOfAnOlderBuild)) WriteKeys("^-^tmp", "a^-^");
        var entry = new GameObject("Boot").AddComponent<BehaviourEntry>()!;
        if (wishes.Contains(DenyPermission)) entry.m_androidPermissions = [Permission];

        if (wishes.Contains(Hide)) host.SetPaused(true);

        s_quitsWhileLoading = wishes.Contains(QuitWhileLoading);
        // All starts that are closed here are, however long a busy machine takes for them.
        StartCount.SoonMS = long.MaxValue;
        var watch = Stopwatch.StartNew();
        while (entry.m_main == null && !s_hasNoGame && watch.Elapsed.TotalSeconds < MostSeconds && host.Step(FrameTime)) { }
        if (entry.m_main != null) Play(host, entry);
        // As a game does that hangs and is killed.
        if (wishes.Contains(Vanish)) Environment.Exit(0);

        string[] keys = ["^-^tmp", "a^-^"];
        Tell($"keys: {string.Join(' ', keys.Where(LocalPrefs.HasKey))}");
        Tell($"build: {LocalPrefs.GetString("APP_BUILD_GUID")}");
        Tell($"language: {Locale.curLanguage}");
        Tell($"device: {EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier}");
        // As a restart asked for by the game does.
        if (wishes.Contains(AskForClearCaches)) WriteKeys("^-^__RESTART_APP_WITH_CLEAR_CACHE");
        Application.Quit();
        return host.Run();
    }

    static void Play(HeadlessHost host, BehaviourEntry entry)
    {
        for (int frame = 0; frame < 3; frame++) host.Step(FrameTime);
        Tell($"launcher: {string.Join(' ', entry.GetComponents<Component>().Select(static component => component.GetType().Name))}");
        host.SetPaused(true);
        bool hasStopped = !Utils.IsGlobalTimerRunning();
        host.SetPaused(false);
        Tell($"clock: {hasStopped} {Utils.IsGlobalTimerRunning()}");
    }

    static HostProfile MakeProfile(string[] wishes, string root) => HostProfile.SimulatedAndroid with
    {
        Root = root,
        DataPath = LaunchedDevice.PackageName,
        BuildGuid = "G",
        // It has no id of its own.
        Device = HostProfile.SimulatedAndroid.Device with { UniqueId = "n/a" },
        DebugBuild = wishes.Contains(DebugBuild),
        Permissions = new PermissionProfile { Answers = new Dictionary<string, PermissionAnswer> { [Permission] = PermissionAnswer.Denied } },
        Culture = wishes.Contains(French) ? "fr-FR" : "en-US",
        Language = wishes.Contains(French) ? SystemLanguage.French : SystemLanguage.English,
    };

    static void WriteKeys(params string[] keys)
    {
        LocalPrefsKeyRecorder.SetupLocalPrefs();
        foreach (string key in keys) LocalPrefs.SetInt(key, 1);
        LocalPrefs.Save();
    }

    static void Hear(string message)
    {
        s_hasNoGame |= message.Contains(NoGame);
        if (!message.StartsWith(Beacon, StringComparison.Ordinal)) return;
        string beacon = message[Beacon.Length..];
        if (beacon != "0") Tell(beacon);
        if (beacon == LoadingBeacon && s_quitsWhileLoading) Application.Quit();
    }

    static void Tell(string line) => Console.WriteLine("> " + line);
}
