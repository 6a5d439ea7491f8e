/*
 * Times opening 200 bundles through ABMApi and loading one text asset from each, against inflating
 * the same texts with DeflateStream. Setup writes each text twice, as a hidden bundle behind a pad
 * and as a deflated file in a temporary folder, then brings the engine up and loads a manifest.
 * Bundles are closed before each iteration, and for FirstTime the cached files are cleared too.
 * LoadAll requests the assets and then steps the engine until the callbacks have counted them in.
 */
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Bench;

/// <summary>
/// A place's worth of bundles, 200 of 64 KB in the form in which they are shipped:
/// opened behind a loading screen, and an asset taken out of each.
/// </summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class HiddenBundles
{
    const int Count = 200, Size = 64 << 10;

    readonly HeadlessHost _host = TestHost.Get();
    readonly string _packed = Directory.CreateTempSubdirectory("bench-").FullName;
    readonly byte[][] _texts = new byte[Count][];
    int _arrived;

    [GlobalSetup]
    public void Setup()
    {
        string folder = ProjectPath.writableStreamingAssets + "/AssetBundles";
        Directory.CreateDirectory(folder);
        var random = new System.Random(1);
        for (int i = 1; i <= Count; i++)
        {
            // The upper bound is exclusive, so the letters run from a to p: 16 values to a byte,
            // which leaves deflate something to gain.
            byte[] text = [.. Enumerable.Range(0, Size).Select(_ => (byte)random.Next('a', 'q'))];
            var writer = new BundleWriter();
            writer.Add(new BundleEntry(PathOf(i), nameof(TextAsset), i.ToString()), text);
            byte[] container = writer.ToArray();
            // Hide is called for what it does to the array itself, so it has to run before the pad
            // and the container are joined.
            StoredBundle.Hide(container);
            // Names are hexadecimal, so number 200 is c8 here, in the deflated folder and in the
            // manifest.
            File.WriteAllBytes($"{folder}/{i:x}.ab", [.. StoredBundle.MakePad(i), .. container]);
            using var deflate = new DeflateStream(File.Create($"{_packed}/{i:x}"), CompressionLevel.Optimal);
            deflate.Write(text);
        }
        // The engine is shared by the process: the files above are written again, but it is set up
        // once.
        if (ABMApi.valid) return;
        NativeCore.CoreLibrary.Register();
        Morvek.Pylonix.Setup.Initialize();
        ABMApi.Create();
        File.WriteAllText(folder + "/Hidden.json", new StringBuilder("{\"header\": {\"target\": \"Android\"}, \"assets\": {")
            .AppendJoin(", ", Enumerable.Range(1, Count).Select(static i => $"\"{PathOf(i)}\": \"{i:x}\""))
            .Append("}, \"bundles\": {").AppendJoin(", ", Enumerable.Range(1, Count).Select(static i => $"\"{i:x}\": {{}}")).Append("}}").ToString());
        if (!ABMApi.LoadManifest(folder + "/Hidden.json", false)) throw new InvalidDataException("the manifest was refused");
        EngineUtils.BackgroundLoadingPriority.Push(ThreadPriority.High, EngineUtils.BackgroundLoadingPriority.Mode.Replace);
    }

    [GlobalCleanup]
    public void CleanUp() => Directory.Delete(_packed, true);

    [IterationSetup(Target = nameof(FirstTime))]
    public void Forget()
    {
        ABMApi.Close();
        ABMApi.ClearBundleCachedFiles();
    }

    [IterationSetup(Target = nameof(LaterTimes))]
    public void Close() => ABMApi.Close();

    [Benchmark(Baseline = true, Description = "read and inflate the same files")]
    public void Platform()
    {
        for (int i = 1; i <= Count; i++)
        {
            using var inflate = new DeflateStream(File.OpenRead($"{_packed}/{i:x}"), CompressionMode.Decompress);
            inflate.ReadExactly(_texts[i - 1] = new byte[Size]);
        }
    }

    [Benchmark(Description = "open and load, for the first time")]
    public void FirstTime() => LoadAll();

    [Benchmark(Description = "open and load, later")]
    public void LaterTimes() => LoadAll();

    void LoadAll()
    {
        // A loaded asset adds 1. A missing one adds int.MinValue, which 199 successes cannot lift
        // back to zero, so the loop below throws instead of waiting for a count that never comes.
        _arrived = 0;
        for (int i = 1; i <= Count; i++)
            ABMApi.LoadAsync(PathOf(i), (asset, _) => _arrived += asset.IsNull() ? int.MinValue : 1, null, typeof(TextAsset), AssetLoadFlag.None);
        while (_arrived != Count)
        {
            if (_arrived < 0) throw new InvalidDataException("a bundle was refused");
            ABMApi.Update();
            _host.Step(0.001);
        }
    }

    static string PathOf(int number) => $"Assets/Number_{number}.txt";
}
