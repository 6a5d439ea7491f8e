using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using PatchSystem = Morvek.Modules.PatchSystem.PatchSystem;

namespace PlumeGame;

/// <summary>
/// Brings bundles out of the installed package into the copy of the game's data, in the moment they are needed; where the package is a folder, they are
/// read there. Tells whether a bundle, an asset or a place can be had without a download.
/// </summary>
public static class PatchLoader
{
    const string BundleFolder = "AssetBundles", PackagedFolder = $"assets/{BundleFolder}/";

    static readonly TimeSpan s_longestExtraction = TimeSpan.FromMinutes(1);

    /// <summary>Paths in the copy, and where the same file was installed.</summary>
    static readonly ConcurrentDictionary<string, string> s_redirectPathLut = [];

    /// <summary>The file that this worker has missed last. It asks several times for each, with the same text.</summary>
    [ThreadStatic] static string? s_missedPath;

    static volatile ZipReader? s_zipReader;
    /// <summary>What the game knows of its bundles; null until it says something.</summary>
    static volatile Dictionary<string, PatchRuntimeInfo>? s_patchBundleMD5;

    /// <param name="latest">The device has the newest file.</param>
    public sealed class PatchRuntimeInfo(bool latest)
    {
        public bool latest_ = latest, tryFailed_;
    }

    public static ZipReader? zipReader => s_zipReader;
    public static bool isAppDownloadable => s_patchBundleMD5 != null;

    static string BundleRoot => $"{ProjectPath.writableStreamingAssets}/{BundleFolder}/";

    /// <summary>False when there is no package to open, or when it is open already.</summary>
    public static bool SetupPkgReader()
    {
        if (s_zipReader != null || Application.platform != RuntimePlatform.Android) return false;
        if (ABMApi.loaded) UDebug.Ensure(ABMApi.GetAssetBundleRootPath() + "/" == BundleRoot, BundleRoot);
        Utils.PCall(DeleteUnfinished);
        string installed = ProjectPath.dataPath, split = installed.Replace("base.apk", "split_mainassets.apk");
        s_zipReader = new ZipReader(File.Exists(split) ? split : installed, PackagedFolder);
        return true;
    }

    /// <summary>What a game that was killed had just begun to take out. Fresh ones may be those of another game that runs.</summary>
    static void DeleteUnfinished()
    {
        if (!Directory.Exists(BundleRoot)) return;
        foreach (string file in Directory.GetFiles(BundleRoot, "*.part"))
        {
            if (DateTime.UtcNow - File.GetLastWriteTimeUtc(file) > s_longestExtraction) File.Delete(file);
        }
    }

    public static bool ClosePkgReader()
    {
        if (s_zipReader is not { } reader) return false;
        s_zipReader = null;
        reader.Dispose();
        return true;
    }

    /// <summary>Takes a copy of what the game knows of its bundles; ids ignore letter case.</summary>
    public static void MoveBundleInfos(Dictionary<string, PatchRuntimeInfo> infos) =>
        s_patchBundleMD5 = new Dictionary<string, PatchRuntimeInfo>(infos, StringComparer.OrdinalIgnoreCase);

    /// <summary>The name of the bundle's file without its ending.</summary>
    public static string NTS_MakeIdFromBundlePath(string path) => Path.GetFileNameWithoutExtension(path);

    public static bool CheckBundleIsReady(string id) => CheckBundleIsReady(id, out _);

    /// <param name="useBuiltinFile">It is one of those that the launcher has loaded.</param>
    public static bool CheckBundleIsReady(string id, out bool useBuiltinFile)
    {
        useBuiltinFile = false;
        if (s_patchBundleMD5 is { } known && known.TryGetValue(id, out PatchRuntimeInfo? info)) return info.latest_;
        string file = FileNameOf(id), path = BundleRoot + file;
        if (File.Exists(path)) return true;
        if (IsReadInPlace ? File.Exists(InstalledPathOf(path)) : StreamingAssetsLoader.InstalledPackageHas($"{BundleFolder}/{file}")) return true;
        return useBuiltinFile = IDefaultResources.Static.valid
            && (IDefaultResources.Static.sharedInstance?.bundleInfoList?.Get(id) ?? default(BundleInfoList.Info));
    }

    /// <summary>With all bundles that the asset needs.</summary>
    public static bool CheckAssetIsReady(string assetPath)
    {
        if (!ABMApi.loaded) return false;
        using GlobalBuffer<string> bundles = GlobalBuffer<string>.Get();
        ABMApi.GetAssetBundleDependencies(assetPath, bundles);
        bool isReady = true;
        foreach (string id in bundles) isReady &= CheckBundleIsReady(id);
        return isReady;
    }

    public static bool CheckLevelAssetIsReady(int levelId) =>
        DBConfig.Maps.Get(levelId, ignoreError: true)?.Mapres is { } scene && CheckAssetIsReady(SceneLoader.GetLevelFullPath(scene));

    /// <summary>Makes the file of a bundle be there, if it can be. Gives the path to read. The bundle library calls it on its workers.</summary>
    public static string OnBundlePreloadTask(WorkerTask task, string path, bool syncRequest)
    {
        if (File.Exists(path)) return path;
        string prepared = PreparePackageFile(path);
        if (File.Exists(prepared)) return prepared;
        if (!ReferenceEquals(s_missedPath, path)) LogInfo($"包内无资源 {prepared}, 原始路径 {path}");
        s_missedPath = path;
        return prepared;
    }

    /// <summary>Nothing waits for the main thread here.</summary>
    public static void OnMainThreadResumeFromBundleLoadingTask(WorkerTask task) { }

    public static void LogError(string msg) => ULogFile.Shared.instance.LogError("[PatchLoader] {0}", msg);
    public static void LogInfo(string msg) => ULogFile.Shared.instance.Log("[PatchLoader] {0}", msg);

    static string PreparePackageFile(string path)
    {
        try
        {
            if (s_zipReader is { } reader)
            {
                string name = Path.GetFileName(path), folder = Path.GetDirectoryName(path)!;
                if (reader.Unzip(name, folder, usage: 0, async: false) || ReferenceEquals(s_missedPath, path)) return path;
                string room = StringUtils.FormatMemorySize(NativeAPI.GetDiskFreeSpace(folder));
                LogError(Words.Choose($"A bundle could not be taken out of the package, with {room} free on the disk: {name} -> {folder}",
                    $"ZIP 解压文件失败 {name} -> {folder}"));
                // An update may have brought it, and somebody has deleted it.
                MainDispatcher.Queue(PatchSystem.EnableSelfValidation);
                return path;
            }
            return IsReadInPlace ? InstalledPathOf(path) : path;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return path;
        }
    }

    /// <summary>The package is a folder.</summary>
    static bool IsReadInPlace => Application.platform != RuntimePlatform.Android;

    static string InstalledPathOf(string path) =>
        s_redirectPathLut.GetOrAdd(path, static path => path.Replace(ProjectPath.writableStreamingAssets, Application.streamingAssetsPath));

    /// <summary>Files carry the hash that the manifest tells.</summary>
    static string FileNameOf(string id) =>
        ABMApi.GetAssetBundleManifest()?.FindById(id) is { withFileHash: true } bundle ? $"{bundle.id}_{bundle.fileHash}.ab" : id + ".ab";
}
