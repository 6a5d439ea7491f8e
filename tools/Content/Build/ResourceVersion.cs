using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using Engine;

namespace Content;

/// <summary>The game's data as one resource version has it: the installed package is version 1, and each update makes another.</summary>
sealed class ResourceVersion(int number, SourceTree tree, List<PackedAsset> assets)
{
    internal SourceTree Tree => tree;

    /// <summary>Builds the package. That of an update leaves out the assets that are built into the program.</summary>
    /// <param name="installed">The version that the installed package holds.</param>
    internal (int Version, Package Package) MakePackage(ResourceVersion installed, CodeModules? code)
    {
        var package = new Package();
        List<PackedAsset> builtin = FindBuiltin();
        if (installed == this) package.Add(BuiltinAssets.FileName, Bundle(builtin));
        else CheckBuiltin(builtin, installed.FindBuiltin());
        AddBundles(package);
        foreach (var (name, file) in tree.PlainFiles)
        {
            if (name == WordList.SourceName) package.Add(WordList.FileName, WordList.Compile(File.ReadLines(file)));
            else if (name == ServerList.FileName && code != null) package.Add(name, ServerList.Sign(File.ReadAllText(file), code.Key));
            else package.Add(name, File.ReadAllBytes(file));
        }
        package.Add("AssetsVersion.json", Encoding.ASCII.GetBytes($$"""{"version": {{number}}, "platform": "Android"}"""));
        code?.AddTo(package, tree);
        return (number, package);
    }

    void AddBundles(Package package)
    {
        var bundles = new BundleSet(tree, assets);
        foreach (ContentBundle bundle in bundles.All) package.Add(bundle.FileName, bundle.File);
        DefaultBundles.AddTo(package, bundles);
        package.Add("AssetBundles/AssetBundleManifest.json", BundleManifest.Write(bundles.All, withDebugInfo: false));
        package.Add("AssetBundles/AssetBundleManifest_Debug.json", BundleManifest.Write(bundles.All, withDebugInfo: true));
        SpriteDatabase.AddTo(package, bundles, tree);
        ImageSizes.AddTo(package, bundles);
        MemoryProfile.AddTo(package, bundles);
    }

    /// <summary>The assets that are built into the program: resources, scenes, and what they and the bundles refer to outside of bundles.</summary>
    List<PackedAsset> FindBuiltin()
    {
        var byId = assets.ToDictionary(asset => asset.Entry.Id);
        var needed = new HashSet<string>();
        foreach (var (path, type, id) in assets.Select(asset => asset.Entry))
            if (type == nameof(Scene) || BuiltinAssets.ShortPath(path) != null || BundleSet.IsIn(path)) Need(id);
        return assets.FindAll(asset => needed.Contains(asset.Entry.Id) && !BundleSet.IsIn(asset.Entry.Path));

        void Need(string id)
        {
            if (!needed.Add(id)) return;
            BundleEntry entry = byId[id].Entry;
            foreach (string reference in entry.References)
            {
                string path = byId[reference].Entry.Path;
                if (BundleSet.IsIn(path) && !BundleSet.IsIn(entry.Path))
                    throw tree.ReferenceFault(id, reference, $"'{entry.Path}' is built in, and refers to '{path}', which only comes with a bundle");
                Need(reference);
            }
        }
    }

    static byte[] Bundle(List<PackedAsset> builtin)
    {
        var writer = new BundleWriter();
        foreach (PackedAsset asset in builtin) writer.Add(asset);
        return writer.ToArray();
    }

    /// <summary>Built-in assets change only with a new program: an update that changes one, or needs a new one, is a fault.</summary>
    void CheckBuiltin(List<PackedAsset> wanted, List<PackedAsset> installed)
    {
        var byId = installed.ToDictionary(static asset => asset.Entry.Id);
        string[] faults =
        [
            .. from asset in wanted
               where !byId.TryGetValue(asset.Entry.Id, out PackedAsset? old) || !old.Data.Span.SequenceEqual(asset.Data.Span)
               let file = tree.Find(asset.Entry.Path)?.File ?? asset.Entry.Path
               select $"{file}(1): error: resource version {number} needs this as it is here, but it is built into the program, which no update changes",
        ];
        if (faults.Length > 0) throw new ContentException(string.Join('\n', faults));
    }
}
