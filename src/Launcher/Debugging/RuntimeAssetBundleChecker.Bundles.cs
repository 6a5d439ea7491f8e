using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;

namespace Launcher;

public sealed partial class RuntimeAssetBundleChecker
{
    static readonly string s_cachePath = Application.persistentDataPath + "/__ab_tmp_cache__";

    readonly Dictionary<string, AssetBundle> _bundles = [];

    AssetBundle? EnsureWithDependencies(AssetBundleManifest.BundleInfo info)
    {
        AssetBundle? bundle = EnsureAB(info);
        foreach (AssetBundleManifest.BundleInfo dependency in info.deps ?? [])
        {
            if (EnsureAB(dependency) == null) bundle = null;
        }
        return bundle;
    }

    AssetBundle? EnsureAB(AssetBundleManifest.BundleInfo info)
    {
        if (_bundles.TryGetValue(info.id, out AssetBundle? open)) return open;
        string path = $"{s_cachePath}/{info.fileName}";
        if (!File.Exists(path) && !Unpack(info.fileName, path)) return null;
        ULogFile.Shared.instance.Log("AssetBundle.LoadFromFile: '{0}'", path);
        using var scope = new FunctionCallStackScope(path);
        AssetBundle? bundle = AssetBundle.LoadFromFile(path);
        if (bundle != null) _bundles[info.id] = bundle;
        return bundle;
    }

    /// <summary>Bundles are packed on the device; the engine opens a plain copy.</summary>
    static bool Unpack(string fileName, string path)
    {
        string source = "AssetBundles/" + fileName;
        if (StreamingAssetsLoader.LoadBytes(source, fileIsMandatory: false) is not { Length: > 0 } file)
        {
            LogFault("AssetBundle not found at path: '{0}'", source);
            return false;
        }
        WWWLoaderImp._decrypt_ab_header(file, out int offset);
        Directory.CreateDirectory(s_cachePath);
        return BundleCopies._write_bytes_to_file(path, file.AsMemory(offset));
    }

    void UnloadAllAssetBundles()
    {
        foreach (AssetBundle bundle in _bundles.Values) bundle.Unload(true);
        _bundles.Clear();
    }

    static void ClearABCache()
    {
        if (Directory.Exists(s_cachePath)) Utils.PCall(static () => Directory.Delete(s_cachePath, true));
    }
}
