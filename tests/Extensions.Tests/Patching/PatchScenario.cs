using System;
using System.Diagnostics;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Extensions.Tests.Patching;

/// <summary>One start of a desktop game that updates its data, which lies below its root. Lines that begin with ">" tell what happened.</summary>
static class PatchScenario
{
    internal const string Word = "patch", Repair = "repair", Frames = "frames";

    const int MostSeconds = 60;

    /// <param name="words">The scenario's name, the content server, and when the process is killed: after so many moved files, or at a text.
    /// Or that it tells the frame of each move. The last may be that it repairs its data.</param>
    internal static int Run(string[] words, string root)
    {
        TextWriter answers = Console.Out;
        Console.SetOut(TextWriter.Null);
        using var host = new HeadlessHost(new HostOptions
        {
            Profile = HostProfile.Load("linux") with { Root = root, Network = NetworkReachability.ReachableViaLocalAreaNetwork },
            Modules = ["Morvek_Base", "Morvek_Core", "Morvek_Core.Extensions"],
        });
        host.Start();
        PendingMoves.FinishLast();
        if (words[1] == "offline") return 0;

        _ = int.TryParse(words[2], out int left);
        if (words[^1] == Repair) PatchSystem.EnableSelfValidation();
        var ui = new PatchSystem.UIApi
        {
            SetText = (text, _) =>
            {
                if (text == words[2]) Process.GetCurrentProcess().Kill();
            },
            AppendRawText = (text, _) => Tell(text),
            IsBuiltinAssetBundle = static (_, _) => true,
            NotifyPatchFileDownloaded = path =>
            {
                Tell(words[2] == Frames ? $"{Time.frameCount}" : Path.GetRelativePath(ProjectPath.persistentDataPath_StreamingAssets, path));
                if (--left == 0) Process.GetCurrentProcess().Kill();
            },
        };
        PatchSystem.Default_RemoteVersioningURL = words[1] + "/RemoteVersioning.json";
        PatchSystem patch = new GameObject("Patch").AddComponent<PatchSystem>()!;
        Root.coro!.RunCoroutine(patch.StartTask(ui), RoutineSegment.Update);
        var watch = Stopwatch.StartNew();
        bool runs = true;
        while (runs && patch.status <= PatchSystem.Status.Start && watch.Elapsed.TotalSeconds < MostSeconds) runs = host.Step(0.2);
        Tell(runs ? $"{patch.status}" : "quit");
        return 0;

        string Tell(string text)
        {
            answers.WriteLine("> " + text);
            answers.Flush();
            return text;
        }
    }
}
