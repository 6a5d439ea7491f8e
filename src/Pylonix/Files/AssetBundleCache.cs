using System;
using System.Collections.Generic;
using System.IO;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Finds the file that a bundle is opened from: as it lies, or a plain copy in a folder of its own, which workers make once. Callers share one
/// loader for each file.
/// </summary>
public sealed partial class AssetBundleCache
{
    static Func<WorkerTask, string, bool, string>? _OnBundlePreloadTaskCallback;
    static Action<WorkerTask>? _OnMainThreadResumeFromTaskCallback;
    static Func<WorkerTask, int, bool>? _OnMainThreadWaitTimeoutCallback;

    readonly Dictionary<string, ABLoader> m_files = [];
    WorkerPool? m_decompressingTaskDistributor;

    public static string BASE_ROOT { get; private set; } = ProjectPath.persistentDataPath;
    /// <summary>Holds the plain copies.</summary>
    public static string ROOT { get; private set; } = BASE_ROOT + "/__cache__";
    public static int curDecompressTaskCount => Volatile.Read(ref Decompression.Running);
    public static int curABDownloadTaskCount => Volatile.Read(ref Decompression.Preloading);

    /// <summary>Gets a job, the path of a bundle and whether somebody waits, and answers the path to read. Runs on the workers. Gives the one before.</summary>
    public static Func<WorkerTask, string, bool, string>? SetBundlePreloadTaskCallback(Func<WorkerTask, string, bool, string>? callback) => Exchange(ref _OnBundlePreloadTaskCallback, callback);
    /// <summary>Runs over and over while the main thread waits for a job.</summary>
    public static Action<WorkerTask>? SetMainThreadResumeFromTaskCallback(Action<WorkerTask>? callback) => Exchange(ref _OnMainThreadResumeFromTaskCallback, callback);
    /// <summary>Asked after each minute of waiting for a job; true gives up.</summary>
    public static Func<WorkerTask, int, bool>? SetMainThreadWaitTimeoutCallback(Func<WorkerTask, int, bool>? callback) => Exchange(ref _OnMainThreadWaitTimeoutCallback, callback);

    /// <summary>Another place for the copies; gives the one that counts afterwards.</summary>
    public static string SetBaseRoot(string? path)
    {
        if (string.IsNullOrEmpty(path)) return BASE_ROOT;
        path = path.Replace('\\', '/');
        if (!TryMakeFolder(path + "/__cache__")) return BASE_ROOT;
        ULogFile.Shared.instance.Log("ABM: SetBaseRoot: {0} -> {1}", BASE_ROOT, path);
        (BASE_ROOT, ROOT) = (path, path + "/__cache__");
        return BASE_ROOT;
    }

    public void Initialize()
    {
        SetBundlePreloadTaskCallback(null);
        TryMakeFolder(ROOT);
        ULogFile.Shared.instance.Log("ABM: ROOT = {0}", ROOT);
        m_decompressingTaskDistributor ??= new WorkerPool("AssetBundle Decompressor", AssetBundleManager.MaxDecompressTaskCount);
        BundleFileCache.maxOpenedFileCount = EngineUtils.buildPlatform == BuildPlatform.iOS ? 400 : 600;
    }

    public void Uninitialize()
    {
        foreach (ABLoader loader in m_files.Values) loader.Dispose();
        m_files.Clear();
    }

    /// <summary>Forgets loaders that ended or failed, so that the next request tries anew.</summary>
    public void Update()
    {
        using GlobalBuffer<string> ended = GlobalBuffer<string>.Get();
        foreach ((string path, ABLoader loader) in m_files)
        {
            if (loader.disposed || loader.error.Length > 0) ended.Add(path);
        }
        foreach (string path in ended) m_files.Remove(path);
    }

    /// <summary>The loader of a bundle's file. It may still wait for a worker.</summary>
    public ABLoader LoadFromCacheOrDownload(string path, AssetBundleManifest.BundleInfo info, EnginePriority priority)
    {
        string cachedPath = MakeCachedFilePath(path);
        if (m_files.TryGetValue(cachedPath, out ABLoader? loader))
        {
            if (loader.IsUsableFor(info)) return loader;
            loader.Dispose();
        }
        loader = Find(path, cachedPath, info, priority);
        m_files[cachedPath] = loader;
        return loader;
    }

    ABLoader Find(string path, string cachedPath, AssetBundleManifest.BundleInfo info, EnginePriority priority)
    {
        var loader = new ABLoader(path, info, priority);
        if (StreamingAssetsLoader.IsPackageLoaded() && BundleSource.FindInPackage(path) is { } packed) loader.Complete(packed);
        else if (HasFreshCopy(path, cachedPath, info) && ABFileTag.Read(cachedPath) is { isHidden: false } tag)
            loader.Complete(new BundleSource(cachedPath, BundleSource.Place.Copy, tag.size, tag.offset));
        else loader.task = m_decompressingTaskDistributor!.Queue(new Decompression(path, cachedPath, loader, _OnBundlePreloadTaskCallback).Run);
        return loader;
    }

    /// <summary>Without a hash in its name, a copy may be of an older file.</summary>
    static bool HasFreshCopy(string path, string cachedPath, AssetBundleManifest.BundleInfo info) =>
        File.Exists(cachedPath) && (info.withFileHash || !File.Exists(path) || File.GetLastWriteTimeUtc(path) <= File.GetLastWriteTimeUtc(cachedPath));

    internal static void OnMainThreadResumeFromTask(WorkerTask task)
    {
        if (BundleFileCache.enabled && Interlocked.Exchange(ref BundleFileCache.ensureSpaceRequired, 0) != 0) BundleFileCache.EnsureSpace(true);
        if (_OnMainThreadResumeFromTaskCallback is { } resume) Utils.PCall(resume, task);
    }

    internal static bool OnMainThreadWaitTimeout(WorkerTask task, int elapsedTimeInMS)
    {
        try
        {
            return _OnMainThreadWaitTimeoutCallback?.Invoke(task, elapsedTimeInMS) ?? true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return true;
        }
    }

    static string MakeCachedFilePath(string path) => $"{ROOT}/{path.AsSpan(path.LastIndexOf('/') + 1)}";

    static bool TryMakeFolder(string path)
    {
        try
        {
            Directory.CreateDirectory(path);
            return true;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    static T? Exchange<T>(ref T? slot, T? callback, [System.Runtime.CompilerServices.CallerMemberName] string name = "") where T : Delegate
    {
        ULogFile.Shared.instance.Log("ABM: {0}: {1}", name, callback?.Method.Name ?? "none");
        return Interlocked.Exchange(ref slot, callback);
    }
}
