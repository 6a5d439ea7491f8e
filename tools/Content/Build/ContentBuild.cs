using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Threading.Tasks;
using Engine;

namespace Content;

/// <summary>One run of the tool: reads the sources, packs what changed and writes the package.</summary>
sealed class ContentBuild(string[] sourceFolders, string outputFolder, CodeModules? code = null)
{
    string PackageFile => Path.Combine(outputFolder, "base.apk");
    string CacheFolder => Path.Combine(outputFolder, "cache");
    string StateFile => Path.Combine(CacheFolder, "state");

    /// <summary>False when nothing changed since the last build.</summary>
    internal bool Run()
    {
        foreach (string folder in sourceFolders)
            if (!Directory.Exists(folder)) throw new ContentException($"error: there is no source folder '{folder}'");
        if (File.Exists(PackageFile) && File.Exists(StateFile) && File.ReadAllText(StateFile) == SourceState()) return false;

        Directory.CreateDirectory(CacheFolder);
        var tree = new SourceTree(sourceFolders);
        var package = new Package();
        List<PackedAsset> assets = Pack(tree);
        package.Add(BuiltinAssets.FileName, BuiltinBundle(assets));
        AddBundles(package, new BundleSet(assets), tree);
        foreach (var (name, file) in tree.PlainFiles)
        {
            if (name == WordList.SourceName) package.Add(WordList.FileName, WordList.Compile(File.ReadLines(file)));
            else package.Add(name, File.ReadAllBytes(file));
        }
        package.Add("AssetsVersion.json", """{"version": 1, "platform": "Android"}"""u8.ToArray());
        code?.AddTo(package, tree);
        package.Add(BuiltinAssets.BuildGuidFileName, Encoding.ASCII.GetBytes(package.Digest()));
        Output.Replace(PackageFile, package.Write);
        File.WriteAllText(StateFile, SourceState());
        return true;
    }

    List<PackedAsset> Pack(SourceTree tree)
    {
        var cache = new PackCache(CacheFolder, tree);
        var packed = new ConcurrentDictionary<SourceAsset, IReadOnlyList<PackedAsset>>();
        var faults = new ConcurrentDictionary<string, string>();
        Parallel.ForEach(tree.Assets, asset =>
        {
            try
            {
                packed[asset] = cache.Get(asset);
            }
            catch (ContentException fault)
            {
                faults[asset.Path] = fault.Message;
            }
        });
        if (!faults.IsEmpty) throw new ContentException(string.Join('\n', faults.OrderBy(fault => fault.Key, StringComparer.Ordinal).Select(fault => fault.Value)));
        return [.. tree.Assets.SelectMany(asset => packed[asset])];
    }

    static void AddBundles(Package package, BundleSet bundles, SourceTree tree)
    {
        foreach (ContentBundle bundle in bundles.All) package.Add(bundle.FileName, bundle.File);
        DefaultBundles.AddTo(package, bundles);
        package.Add("AssetBundles/AssetBundleManifest.json", BundleManifest.Write(bundles.All, withDebugInfo: false));
        package.Add("AssetBundles/AssetBundleManifest_Debug.json", BundleManifest.Write(bundles.All, withDebugInfo: true));
        SpriteDatabase.AddTo(package, bundles, tree);
        ImageSizes.AddTo(package, bundles);
        MemoryProfile.AddTo(package, bundles);
    }

    /// <summary>The resources, the scenes, and all that they and the bundles refer to; but not what lies in those bundles.</summary>
    static byte[] BuiltinBundle(List<PackedAsset> assets)
    {
        var byId = assets.ToDictionary(asset => asset.Entry.Id);
        var needed = new HashSet<string>();
        foreach (var (path, type, id) in assets.Select(asset => asset.Entry))
            if (type == nameof(Scene) || BuiltinAssets.ShortPath(path) != null || BundleSet.IsIn(path)) Need(id);

        var writer = new BundleWriter();
        foreach (var asset in assets)
            if (needed.Contains(asset.Entry.Id) && !BundleSet.IsIn(asset.Entry.Path)) writer.Add(asset);
        return writer.ToArray();

        void Need(string id)
        {
            if (!needed.Add(id)) return;
            BundleEntry entry = byId[id].Entry;
            foreach (string reference in entry.References)
            {
                if (BundleSet.IsIn(byId[reference].Entry.Path) && !BundleSet.IsIn(entry.Path))
                    throw new ContentException($"error: '{entry.Path}' is built in, and refers to '{byId[reference].Entry.Path}', which only comes with a bundle");
                Need(reference);
            }
        }
    }

    /// <summary>Different after every change of a source, of the game's code or of this tool.</summary>
    string SourceState()
    {
        var state = new StringBuilder(PackCache.ToolVersion).Append(typeof(BundleWriter).Module.ModuleVersionId);
        foreach (string folder in sourceFolders)
            foreach (var (file, path) in SourceTree.Files(folder)) state.Append(SourceTree.StateOf(file, path));
        return state.Append(code?.State()).ToString();
    }
}
