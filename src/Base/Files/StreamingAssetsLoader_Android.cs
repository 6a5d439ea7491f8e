/*
 * Indexes the package's entries once, in the constructor, and then serves reads by name from that
 * index. Setup has to run before a loader is built for its path to be used; otherwise the
 * constructor falls back to ProjectPath.dataPath. Has and LoadBytes look names up in the index,
 * and the archive stays open to supply the bytes until Dispose. A package that fails to open is
 * logged and leaves a loader that finds nothing.
 */
using System;
using System.Collections.Generic;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>Reads the data files in the installed package, a zip archive. Not for several threads at once.</summary>
sealed class StreamingAssetsLoader_Android : IDisposable
{
    const string Root = "assets/";

    static string s_dataPath = "";

    /// <summary>
    /// Keys lack the "assets/" prefix and ignore case, so "a.txt" and "A.txt" are one key and the
    /// first entry keeps it.
    /// </summary>
    readonly Dictionary<string, ZipEntry> _entries = new(StringComparer.OrdinalIgnoreCase);
    ZipPackage? _zipFile;

    /// <summary>Notes where the package lies.</summary>
    internal static void Setup()
    {
        ULogFile.Shared.instance.Log("StreamingAssetsLoader_Android.Setup");
        s_dataPath = Application.dataPath;
    }

    /// <param name="cacheAll">Whether to look into subfolders too.</param>
    internal StreamingAssetsLoader_Android(bool cacheAll = false)
    {
        // Must be set before the loop below, as Add reads it.
        allCached = cacheAll;
        string package = s_dataPath != "" ? s_dataPath : ProjectPath.dataPath;
        if (package == "") EndWithoutPackage();
        try
        {
            _zipFile = ZipPackage.Open(package);
            foreach (ZipEntry entry in _zipFile.Entries) Add(entry);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    internal bool allCached { get; }

    void Add(ZipEntry entry)
    {
        if (entry.IsFolder || !entry.Name.StartsWith(Root, StringComparison.Ordinal)) return;
        // "assets/data/a.bin" becomes "data/a.bin", which the next line drops unless allCached is
        // set.
        string name = entry.Name[Root.Length..];
        if (!allCached && name.Contains('/')) return;
        if (!_entries.TryAdd(name, entry))
            ULogFile.Shared.instance.LogWarning("The package holds '{0}' twice; the second, '{1}', is left out.", _entries[name].Name, entry.Name);
    }

    /// <summary>Without the package nothing of the game could be read.</summary>
    static void EndWithoutPackage()
    {
        ULogFile.Shared.instance.LogError("StreamingAssetsLoader_Android.ctor fail.");
        ULogFile.Shared.instance.Flush();
        Thread.Sleep(1000);
        Application.Exit(-1);
    }

    internal bool Has(string filePath) => _entries.ContainsKey(filePath);

    /// <param name="filePath">As it stands in the package, but for the case of letters.</param>
    internal (int length, byte[]? bytes) LoadBytes(string filePath, out StreamingAssetsLoader.AssetLocation assetLocation, bool useBytesPool = false)
    {
        assetLocation = StreamingAssetsLoader.AssetLocation.Empty;
        if (!_entries.TryGetValue(filePath, out ZipEntry? entry)) return default;
        try
        {
            (int length, byte[]? bytes) read = StreamingAssetsLoader.ReadBytesFromStream(entry.Open(), useBytesPool, entry.Size, closeStreamAfterDone: true);
            // Set only after the read succeeded, so a missing or unreadable file leaves Empty here
            // and gives (0, null).
            assetLocation = new(StreamingAssetsLoader.AssetLocation.Type.BuiltinPackage, filePath);
            return read;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return default;
        }
    }

    public void Dispose()
    {
        // With the index empty, later lookups miss before they could touch the closed archive.
        _entries.Clear();
        _zipFile?.Dispose();
        _zipFile = null;
    }
}
