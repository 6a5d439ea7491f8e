using System.Collections.Generic;
using System.IO;
using System.Threading;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Finds the file that a bundle is opened from: as it lies, or a plain copy in a folder of its own, which workers make once. Who asks for the same file
/// gets the same loader. Main thread, but for the jobs.
/// </summary>
public sealed partial class AssetBundleCache
{
    /// <summary>By the path of the copy, whether there is one or not.</summary>
    readonly Dictionary<string, HandleRef<ABLoader>> m_files = [];
    WorkerPool? m_decompressingTaskDistributor;

    /// <summary>The game's data come out of a data package, not out of folders.</summary>
    internal static bool IsPackaged => StreamingAssetsLoader.IsPackageLoaded();

    public void Initialize()
    {
        SetBundlePreloadTaskCallback(null);
        MakeFolder(ROOT);
        ULogFile.Shared.instance.Log("ABM: ROOT = {0}", ROOT);
        if (EngineUtils.buildPlatform != BuildPlatform.WebGL)
        {
            m_decompressingTaskDistributor = new WorkerPool("AssetBundle Decompressor", AssetBundleManager.MaxDecompressTaskCount);
            ULogFile.Shared.instance.Log("ABM: AssetBundle Decompressor has been created with {0} thread(s).", AssetBundleManager.MaxDecompressTaskCount);
        }
        BundleFileCache.maxOpenedFileCount = EngineUtils.buildPlatform switch { BuildPlatform.iOS => 400, BuildPlatform.WebGL => 200, _ => 600 };
    }

    /// <summary>Ends all loaders, whoever holds them.</summary>
    public void Uninitialize()
    {
        foreach (HandleRef<ABLoader> handle in m_files.Values) ABLoader.Free(handle.refvalue);
        m_files.Clear();
    }

    /// <summary>Forgets loaders that ended or failed: the next request tries anew.</summary>
    public void Update()
    {
        using GlobalBuffer<string> ended = GlobalBuffer<string>.Get();
        foreach ((string path, HandleRef<ABLoader> handle) in m_files)
        {
            if (handle.refvalue is not { disposed: false, error: "" }) ended.Add(path);
        }
        foreach (string path in ended) m_files.Remove(path);
    }

    /// <summary>The loader of a bundle's file, which may still wait for a worker.</summary>
    /// <param name="location">Where the file lies, if it is there.</param>
    public ABLoader LoadFromCacheOrDownload(string path, AssetBundleManifest.BundleInfo info, ABLoader.FileLocation location, EnginePriority priority)
    {
        string cachedPath = MakeCachedFilePath(path);
        if (m_files.TryGetValue(cachedPath, out HandleRef<ABLoader> known))
        {
            if (known.refvalue is { } shared && shared.IsUsableFor(info)) return shared;
            ABLoader.Free(known.refvalue);
        }
        ABLoader loader = ABLoader.New(path, location, info, cachedPath, priority);
        if (!FindInPackage(loader, path) && !FindCopy(loader, path, cachedPath, info)) Decompress(loader, path, cachedPath, location);
        m_files[cachedPath] = loader.MakeRef();
        return loader;
    }

    static bool FindInPackage(ABLoader loader, string path)
    {
        if (!IsPackaged || StreamingAssetsLoader.GetPackageFileSize(path) is var size && size < 1) return false;
        PackagedFile file = PackagedFile.Request(path, size);
        loader.SetFile(new ABLoader.File(path, file.location, path, file.location, file.size, 0, true), file.taskId);
        return true;
    }

    /// <summary>Without a hash in its name, a copy may be of an older file.</summary>
    static bool FindCopy(ABLoader loader, string path, string cachedPath, AssetBundleManifest.BundleInfo info)
    {
        ABFileTag tag = ReadAssetBundleFileTag(cachedPath);
        if (tag.fileSize < 1 || tag.encrypted || !info.withFileHash && File.Exists(path) && File.GetLastWriteTimeUtc(path) > File.GetLastWriteTimeUtc(cachedPath)) return false;
        loader.SetFile(new ABLoader.File(path, ABLoader.FileLocation.Unknown, cachedPath, ABLoader.FileLocation.Cache, tag.fileSize, tag.offset, false));
        return true;
    }

    void Decompress(ABLoader loader, string path, string cachedPath, ABLoader.FileLocation location)
    {
        var job = new Decompression(loader, path, cachedPath, location);
        if (m_decompressingTaskDistributor == null) job.Run();
        else loader.task = m_decompressingTaskDistributor.Queue(() =>
        {
            // The worker may be faster than this thread, and the game wants to see the task.
            SpinWait.SpinUntil(() => loader.task != null);
            job.Run();
        });
    }
}
