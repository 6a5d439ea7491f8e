/*
 * Times reading one JSON text with 20,000 file entries, through System.Text.Json into plain
 * classes and through the patch system's own loader into an AssetsVersionManifest. The constructor
 * builds the list and writes it to text once, so both readers get the same input and the writing
 * is not measured.
 */
using System;
using System.Linq;
using System.Text;
using System.Text.Json;
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Modules.PatchSystem;

namespace Bench;

/// <summary>The list of a data version with 20,000 files, read into its object.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class VersionLists
{
    const int Files = 20_000;

    /// <summary>
    /// The plain types keep their data in public fields, which System.Text.Json skips by default;
    /// without this option assets would stay empty.
    /// </summary>
    static readonly JsonSerializerOptions s_options = new() { IncludeFields = true };
    readonly string _text;

    public VersionLists()
    {
        TestHost.Get();
        AssetsVersionManifest list = DataAsset.Create<AssetsVersionManifest>();
        (list.version, list.platform, list.pathList, list.extList) = (2, "Android", ["AssetBundles"], ["ab"]);
        // Sixteen ASCII digits become 32 hex characters, the length of an MD5 digest. Entry 10 is
        // named bundle_0000000a.
        list.assets = [.. Enumerable.Range(0, Files).Select(static i => new AssetsVersionManifest.Asset
        {
            name = $"bundle_{i:x8}", md5 = Convert.ToHexStringLower(Encoding.ASCII.GetBytes($"{i:d16}")), size = i,
        })];
        _text = RecordJson.Write(list);
    }

    public sealed class PlainList
    {
        public int version;
        public string platform = "";
        public string[] pathList = [], extList = [];
        public PlainFile[] assets = [];
    }

    public struct PlainFile
    {
        public string name, md5;
        public int path, ext;
        public long size;
    }

    [Benchmark(Baseline = true, Description = "System.Text.Json")]
    public int Platform() => JsonSerializer.Deserialize<PlainList>(_text, s_options)!.assets.Length;

    [Benchmark(Description = "ours")]
    public int Ours()
    {
        AssetsVersionManifest list = Morvek.Modules.Downloader.Utility.LoadFromJson<AssetsVersionManifest>(_text)!;
        int count = list.assets.Count;
        // The count is read first, because the list is an engine object and is destroyed on each
        // call.
        EngineObject.DestroyImmediate(list);
        return count;
    }
}
