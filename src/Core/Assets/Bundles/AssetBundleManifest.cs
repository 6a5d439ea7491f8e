using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Morvek.Base;

namespace Morvek.Core.Internal;

/// <summary>
/// Which bundle holds which asset, and what each bundle needs. Texts are compared without the case of the letters A to Z, and can be pieces of
/// longer ones.
/// </summary>
public sealed partial class AssetBundleManifest
{
    /// <summary>Deprecated bundles then don't count as dependencies.</summary>
    public static bool IgnoreDeprecatedDependencies;
    static Action<IEnumerable<BundleInfo>>? s_postProcessor;

    string _filePath = "";
    string _target = "";
    bool _debug, _removeDefaultBundleDependencies;
    List<BundleInfo> _bundleArray = [];
    Dictionary<string, BundleInfo> _bundles = NewTable(), _asset2bundleLut = NewTable();
    Dictionary<ulong, BundleInfo> _guid2bundleLut = [];
    Dictionary<string, BundleInfo>? _assetName2bundleLut;
    string[]? _allAssets, _allBundles;

    /// <summary>The platform that the bundles were made for.</summary>
    public string target => _target;
    /// <summary>The manifest tells where its bundles come from.</summary>
    public bool debug => _debug;
    public string[] allAssets => _allAssets ??= [.. _asset2bundleLut.Keys.Order(StringComparer.Ordinal)];
    public string[] allBundles => _allBundles ??= [.. _bundles.Keys.Order(StringComparer.Ordinal)];

    public BundleInfo? Find(ReadOnlySpan<char> assetPath) => Look(_asset2bundleLut, assetPath);
    public bool Exists(ReadOnlySpan<char> assetPath) => Find(assetPath) != null;
    public BundleInfo? FindById(ReadOnlySpan<char> id) => Look(_bundles, id);
    public BundleInfo? FindByGuid(ulong guid) => _guid2bundleLut.GetValueOrDefault(guid);

    /// <summary>By the file's name alone; of several assets with one name, the last.</summary>
    public BundleInfo? FindByName(ReadOnlySpan<char> assetName)
    {
        if (_assetName2bundleLut == null)
        {
            _assetName2bundleLut = NewTable();
            foreach ((string path, BundleInfo bundle) in _asset2bundleLut) _assetName2bundleLut[path[(path.LastIndexOf('/') + 1)..]] = bundle;
        }
        return Look(_assetName2bundleLut, assetName);
    }

    /// <summary>The manifest's own string of a path, so that many can share it; "" for a path that it does not hold in this very spelling.</summary>
    public string InternAssetPathString(ReadOnlySpan<char> assetPath) =>
        _asset2bundleLut.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(assetPath, out string? path, out _) && assetPath.SequenceEqual(path) ? path : "";

    /// <summary>Gets all bundles of every manifest that is read from now on. Gives the one before.</summary>
    public static Action<IEnumerable<BundleInfo>>? SetPostProcessor(Action<IEnumerable<BundleInfo>>? processor)
    {
        Action<IEnumerable<BundleInfo>>? previous = s_postProcessor;
        s_postProcessor = processor;
        return previous;
    }

    public bool Load(string filePath, bool removeDefaultBundleDependencies, bool debugInfo)
    {
        try
        {
            if (File.Exists(filePath) && Load(File.ReadAllText(filePath), filePath, removeDefaultBundleDependencies, debugInfo)) return true;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.LogException(new IOException($"The bundle manifest '{filePath}' cannot be read: {failure.Message}", failure));
        }
        Clear();
        return false;
    }

    /// <param name="source">The text itself.</param>
    /// <param name="sourceFilePath">Where it can be read anew.</param>
    public bool Load(string source, string sourceFilePath, bool removeDefaultBundleDependencies, bool debugInfo)
    {
        Clear();
        try
        {
            new Reader(this, debugInfo).Read(source);
            RegisterBundles(removeDefaultBundleDependencies);
            if (s_postProcessor != null) Utils.PCall(s_postProcessor, _guid2bundleLut.Values);
            (_filePath, _removeDefaultBundleDependencies) = (sourceFilePath, removeDefaultBundleDependencies);
            return true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(new InvalidDataException($"The bundle manifest '{sourceFilePath}' was refused: {failure.Message}", failure));
            return false;
        }
    }

    /// <summary>Reads the file again. Open bundles keep their old records; queries use the new ones.</summary>
    public bool Reload()
    {
        if (_filePath.Length == 0) return Refuse("AssetBundleManifest reload failed: no file path specified!");
        if (!File.Exists(_filePath)) return Refuse($"AssetBundleManifest reload failed: file does not exist!\n{_filePath}");
        var fresh = new AssetBundleManifest();
        if (!fresh.Load(_filePath, _removeDefaultBundleDependencies, _debug)) return false;
        UDebug.Ensure(fresh._target == _target, "The manifest was made for another platform.");
        (_bundles, _guid2bundleLut, _asset2bundleLut, _bundleArray) = (fresh._bundles, fresh._guid2bundleLut, fresh._asset2bundleLut, fresh._bundleArray);
        (_assetName2bundleLut, _allAssets, _allBundles, _debug) = (null, null, null, fresh._debug);
        return true;
    }

    public void Clear()
    {
        (_filePath, _target, _debug) = ("", "", false);
        _bundles.Clear();
        _asset2bundleLut.Clear();
        _guid2bundleLut.Clear();
        _bundleArray.Clear();
        (_assetName2bundleLut, _allAssets, _allBundles) = (null, null, null);
    }

    /// <summary>Default bundles can be left out of the dependencies of other bundles; their own assets are still found.</summary>
    void RegisterBundles(bool withoutDefaultBundles)
    {
        if (withoutDefaultBundles)
        {
            foreach (BundleInfo bundle in _asset2bundleLut.Values)
            {
                if (bundle.isDefault) _bundles.Remove(bundle.id);
            }
        }
        foreach (BundleInfo bundle in _bundles.Values)
        {
            int dropped =
                bundle.deps?.RemoveAll(needed => withoutDefaultBundles && needed.isDefault || IgnoreDeprecatedDependencies && needed.isDeprecated) ?? 0;
            if (bundle.deps is { Count: 0 }) (bundle.deps, bundle.depGuids) = (null, null);
            else if (dropped > 0) bundle.depGuids = [.. bundle.deps!.Select(static needed => needed.guid)];
            if (!_guid2bundleLut.TryAdd(bundle.guid, bundle)) throw new InvalidDataException($"two bundles have the number of '{bundle.id}'");
        }
    }

    static bool Refuse(string message)
    {
        ULogFile.Shared.instance.LogError(message);
        return false;
    }

    static Dictionary<string, BundleInfo> NewTable() => new(NTStringComparer.sharedInstance_ignoreCase);

    static BundleInfo? Look(Dictionary<string, BundleInfo> table, ReadOnlySpan<char> key) =>
        table.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(key, out BundleInfo? bundle) ? bundle : null;
}
