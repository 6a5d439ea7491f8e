using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Threading;
using Engine;
using Extensions.Tests.Patching;
using Morvek.Base;
using Morvek.Modules.Downloader;
using Morvek.Modules.PatchSystem;
using Status = Morvek.Modules.PatchSystem.PatchSystem.Status;

namespace Endurance;

/// <summary>
/// How many frames a game takes to bring in many small files, and how evenly they follow each other. The server runs in the same process and answers at
/// once, so what is left is the update's own time.
/// </summary>
static class Updates
{
    const double FramesPerSecond = 60, MostMillisecondsPerFrame = 33;
    /// <summary>
    /// Start, transfer and end of as many files as run at once; then a frame for each move;
    /// and seconds in which the player reads what happens.
    /// </summary>
    const double FramesPerTransfer = 3, SecondsOfTexts = 4, Tolerance = 1.1;

    internal static IEnumerable<string> Run(int files)
    {
        string root = Directory.CreateTempSubdirectory("update-").FullName;
        (TextWriter answers, TextWriter errors) = (Console.Out, Console.Error);
        Console.SetOut(TextWriter.Null);
        Console.SetError(TextWriter.Null);
        (Status status, List<double> frames) = (Status.None, []);
        try
        {
            ContentServer.Write(root + "/data", "Locale.cfg", """{ "regions": { "Universal": { "languages": ["zh"], "default_language": "zh" } } }""");
            var profile = HostProfile.Load("linux") with { Root = root, Network = NetworkReachability.ReachableViaLocalAreaNetwork };
            using var host = new HeadlessHost(new HostOptions { Profile = profile, Modules = ["Morvek_Base", "Morvek_Core", "Morvek_Core.Extensions"] });
            host.Start();
            UDebug.enabled = false;
            // A small update runs first, so that the code is compiled when the real one is measured.
            Update(host, root, Downloader.MaxDownloads, []);
            status = Update(host, root, files, frames);
        }
        finally
        {
            Console.SetOut(answers);
            Console.SetError(errors);
            Directory.Delete(root, true);
        }
        double wanted = files / (double)Downloader.MaxDownloads * FramesPerTransfer + files + SecondsOfTexts * FramesPerSecond, longest = frames.Max();
        Console.WriteLine($"{files} files in {frames.Count} frames, {frames.Count / FramesPerSecond:0.0} s; {wanted} are needed. "
            + $"A frame takes {frames.Order().ElementAt(frames.Count / 2):0.0} ms, the longest one, number {frames.IndexOf(longest)}, {longest:0.0} ms.");
        if (status != Status.Successed) yield return $"The update ended with {status}.";
        if (frames.Count > wanted * Tolerance) yield return $"{files} files take {frames.Count} frames.";
        if (longest > MostMillisecondsPerFrame) yield return $"A frame takes {longest:0.0} ms.";
    }

    /// <param name="frames">Receives the milliseconds that each frame takes.</param>
    static Status Update(HeadlessHost host, string root, int files, List<double> frames)
    {
        // The copy of the data is there already, with nothing that the server knows.
        ContentServer.Write(root + "/files/StreamingAssets", AssetsVersionManifest.FileName, """{"version":1,"platform":"StandaloneLinux64"}""");
        using var server = new ContentServer([.. Enumerable.Range(0, files).Select(i => ($"Data/{i % 20}/{i}.bin", $"File {i} of {files}."))]);
        PatchSystem.Default_RemoteVersioningURL = $"{server.Url}/{AssetsVersionManifest.RemoteVersioningFileName}";
        PatchSystem patch = new GameObject("Patch").AddComponent<PatchSystem>()!;
        Root.coro!.RunCoroutine(patch.StartTask(new PatchSystem.UIApi()), RoutineSegment.Update);
        var clock = Stopwatch.StartNew();
        while (patch.status <= Status.Start)
        {
            double start = clock.Elapsed.TotalMilliseconds;
            if (!host.Step(1 / FramesPerSecond)) break;
            frames.Add(clock.Elapsed.TotalMilliseconds - start);
            double left = frames.Count * 1000 / FramesPerSecond - clock.Elapsed.TotalMilliseconds;
            if (left > 0) Thread.Sleep(TimeSpan.FromMilliseconds(left));
        }
        return patch.status;
    }
}
