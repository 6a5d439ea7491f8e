/*
 * Measures three things in a running asset system: loading an asset that is already loaded,
 * looking a path up in a manifest, and one update with sweep while many bundles are open. Setup
 * fills the platform's cache and dictionary and a manifest of 5,000 paths that is used only for
 * lookups. OpenBundles then gives the shared engine its own manifest of 600 bundles, of which 500
 * are loaded and 100 are held up for good. The path benchmarks draw their keys from NextPath,
 * which reuses one buffer.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Threading;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Engine;
using Microsoft.Extensions.Caching.Memory;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;
using Morvek.Pylonix;

namespace Bench;

/// <summary>
/// Assets that are loaded already, paths that are looked up, and a frame of a game with many bundles:
/// 500 open, 100 loads that wait for their files.
/// </summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory)]
[CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class LoadedAssets
{
    const int Open = 500, Waiting = 100, Paths = 5000;
    const string Folder = "Assets/Resources/Things/Somewhere/In/The/Game/Number_", Extension = ".txt";

    static readonly string s_loaded = PathOf(1);

    readonly HeadlessHost _host = TestHost.Get();
    readonly MemoryCache _platform = new(new MemoryCacheOptions());
    readonly AssetBundleManifest _manifest = new();
    readonly Dictionary<string, string> _byPath = new(StringComparer.OrdinalIgnoreCase);
    /// <summary>
    /// Made from the largest number, so each path from 1 to 5000 fits.
    /// </summary>
    readonly char[] _path = PathOf(Paths).ToCharArray();
    int _next;

    [GlobalSetup]
    public void Setup()
    {
        _platform.Set(s_loaded, new object());
        _manifest.Load(MakeManifest(Paths), "", false, false);
        for (int i = 1; i <= Paths; i++) _byPath.Add(PathOf(i), "");
        // All measurements share one engine.
        if (!ABMApi.valid) OpenBundles();
    }

    /// <summary>
    /// Order matters here: files and manifest come first, then the 500 real loads, and only then
    /// the callback that blocks whatever is requested after it.
    /// </summary>
    static void OpenBundles()
    {
        NativeCore.CoreLibrary.Register();
        Morvek.Pylonix.Setup.Initialize();
        // The files are plain ones.
        AssetBundleManager.DisableNativeBundleDecompressor = true;
        AssetManager.Create();
        ABMApi.Create();
        string folder = ProjectPath.writableStreamingAssets + "/AssetBundles";
        Directory.CreateDirectory(folder);
        // Only the first 500 bundles get a file, while the manifest below names all 600.
        for (int i = 1; i <= Open; i++) File.WriteAllBytes($"{folder}/{i:x}.ab", MakeBundle(i));
        File.WriteAllText(folder + "/Many.json", MakeManifest(Open + Waiting));
        if (!ABMApi.LoadManifest(folder + "/Many.json", false)) throw new InvalidDataException("the manifest was refused");
        for (int i = 1; i <= Open; i++)
        {
            if (ABMApi.Load(PathOf(i), typeof(TextAsset), AssetLoadFlag.StrongReferences).IsNull()) throw new InvalidDataException("a bundle was refused");
        }

        // The other files never come.
        ABMApi.SetBundlePreloadTaskCallback(static (_, path, _) =>
        {
            // Keeps the load pending for the life of the process; the return below only satisfies
            // the signature.
            Thread.Sleep(Timeout.Infinite);
            return path;
        });
        for (int i = Open + 1; i <= Open + Waiting; i++) ABMApi.LoadAsync(PathOf(i), null, null, typeof(TextAsset), AssetLoadFlag.StrongReferences);
        // Takes the new requests through their first updates here, so that Frame measures loads
        // that are already waiting.
        for (int i = 0; i < 10; i++) ABMApi.Update();
        // The result is not disposed here, unlike in OurHit, which loads the same path again.
        AssetManager.sharedInstance!.Load(s_loaded);
    }

    [Benchmark(Baseline = true, Description = "MemoryCache, a hit"), BenchmarkCategory("loaded asset")]
    public object? PlatformHit() => _platform.Get(s_loaded);

    [Benchmark(Description = "load and dispose"), BenchmarkCategory("loaded asset")]
    public void OurHit() => AssetManager.sharedInstance!.Load(s_loaded).refvalue!.Dispose();

    /// <summary>
    /// The dictionary has string keys, so the span must become a new string for each lookup;
    /// OurPath passes the span as it is.
    /// </summary>
    [Benchmark(Baseline = true, Description = "make the text, Dictionary"), BenchmarkCategory("path")]
    public bool PlatformPath() => _byPath.ContainsKey(NextPath().ToString());

    [Benchmark(Description = "manifest"), BenchmarkCategory("path")]
    public bool OurPath() => _manifest.Exists(NextPath());

    [Benchmark(Description = "600 bundles"), BenchmarkCategory("frame")]
    public void Frame()
    {
        ABMApi.Update();
        ABMApi.Sweep(false);
    }

    /// <summary>As it stands in a buffer that somebody has put it together in.</summary>
    ReadOnlySpan<char> NextPath()
    {
        // Runs from 1 to 5000 and round again: 0 gives 1, 4999 gives 5000, and 5000 gives 1.
        _next = _next % Paths + 1;
        _next.TryFormat(_path.AsSpan(Folder.Length), out int digits);
        Extension.CopyTo(_path.AsSpan(Folder.Length + digits));
        // A shorter number leaves old characters behind it: after the first call the buffer ends
        // in "1.txttxt", and the slice cuts it after "1.txt". The next call overwrites the span,
        // so it must be used before then.
        return _path.AsSpan(0, Folder.Length + digits + Extension.Length);
    }

    static string PathOf(int number) => $"{Folder}{number}{Extension}";

    static byte[] MakeBundle(int number)
    {
        var writer = new BundleWriter();
        writer.Add(new BundleEntry(PathOf(number), nameof(TextAsset), number.ToString()), Encoding.UTF8.GetBytes("text"));
        return writer.ToArray();
    }

    /// <summary>
    /// Maps each path to its number in hexadecimal and lists that name again as a bundle with an
    /// empty description, so number 600 becomes "258". MakeBundle's files are named the same way.
    /// </summary>
    static string MakeManifest(int count)
    {
        IEnumerable<int> numbers = Enumerable.Range(1, count);
        return new StringBuilder("{\"header\": {\"target\": \"Android\"}, \"assets\": {")
            .AppendJoin(", ", numbers.Select(static i => $"\"{PathOf(i)}\": \"{i:x}\""))
            .Append("}, \"bundles\": {").AppendJoin(", ", numbers.Select(static i => $"\"{i:x}\": {{}}")).Append("}}").ToString();
    }
}
