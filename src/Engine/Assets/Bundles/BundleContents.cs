using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>The assets of an open bundle by path and by id.</summary>
sealed class BundleContents
{
    readonly Dictionary<string, BundleAsset> _byPath;
    readonly Dictionary<string, BundleAsset> _byId;

    internal BundleContents(BundleFile file, string name, bool isInstalled = false)
    {
        (File, Name, IsInstalled) = (file, name, isInstalled);
        var entries = file.Directory.Assets;
        _byPath = new Dictionary<string, BundleAsset>(entries.Count, StringComparer.OrdinalIgnoreCase);
        _byId = new Dictionary<string, BundleAsset>(entries.Count);
        Assets = new BundleAsset[entries.Count];
        for (int i = 0; i < Assets.Length; i++)
        {
            var asset = Assets[i] = new BundleAsset(this, entries[i]);
            _byPath[asset.Entry.Path] = asset;
            _byId[asset.Entry.Id] = asset;
        }
    }

    internal BundleFile File { get; }

    /// <summary>What log messages call the bundle.</summary>
    internal string Name { get; }

    /// <summary>The bundle that is installed with the program: no update changes it. Only who opens it knows that; nothing in a bundle tells it.</summary>
    internal bool IsInstalled { get; }

    internal BundleAsset[] Assets { get; }

    internal bool IsOpen { get; private set; } = true;

    /// <summary>The bytes of an asset could not be read, or are not those that were packed.</summary>
    internal bool IsDamaged { get; set; }

    internal BundleAsset? Find(string? path) => path != null ? _byPath.GetValueOrDefault(path) : null;

    internal BundleAsset? FindById(string id) => _byId.GetValueOrDefault(id);

    internal void Close()
    {
        foreach (var asset in Assets) asset.KeepForReturn();
        File.Dispose();
        IsOpen = false;
    }
}
