using System;
using System.Collections.Generic;
using System.IO;
using System.Runtime.CompilerServices;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Finds the file that a bundle is opened from: as it lies, or a plain copy in a folder of its own, which workers make once. Who asks for the same file
/// gets the same loader. Main thread, but for the jobs.
/// </summary>
public sealed partial class AssetBundleCache
{
    const string Folder = "/__cache__", Extension = ".ab", Unfinished = ".tmp";
    const int HashDigits = 32, InvalidBundle = -2;
    /// <summary>Every container is longer.</summary>
    const int HeadSize = 64;
    /// <summary>The number by which the native library recognises this class's requests for disk space.</summary>
    internal const int DiskSpaceUsage = 12;
    /// <summary>No copy takes longer.</summary>
    static readonly TimeSpan s_writing = TimeSpan.FromMinutes(1);

    static Func<WorkerTask, string, bool, string>? s_onBundlePreloadTaskCallback;
    static Action<WorkerTask>? s_onMainThreadResumeFromTaskCallback;
    static Func<WorkerTask, int, bool>? s_onMainThreadWaitTimeoutCallback;

    static int s_curDecompressTaskCount, s_curABDownloadTaskCount;

    static Func_ByRef<string, int, int>? s_nativeBundleOffsetParser;
    static Func_ByRef<string, string, int, int, nint, nint, int>? s_nativeBundleDecompressor;
    static Func<int, int>? s_nativeSetBundleDecompressMask;
    static Func<int, nint, int>? s_nativeRequireDiskSpaceCallback;

    /// <summary>By the path of the copy, whether there is one or not.</summary>
    readonly Dictionary<string, HandleRef<ABLoader>> _files = [];
    WorkerPool? _decompressingTaskDistributor;

    public static int curDecompressTaskCount => Volatile.Read(ref s_curDecompressTaskCount);
    /// <summary>The number of jobs that wait for a download.</summary>
    public static int curABDownloadTaskCount => Volatile.Read(ref s_curABDownloadTaskCount);

    /// <summary>The game's data come out of a data package, not out of folders.</summary>
    internal static bool IsPackaged => StreamingAssetsLoader.IsPackageLoaded();

    public void Initialize()
    {
        SetBundlePreloadTaskCallback(null);
        MakeFolder(ROOT);
        ULogFile.Shared.instance.Log("ABM: ROOT = {0}", ROOT);
        if (EngineUtils.buildPlatform != BuildPlatform.WebGL)
        {
            _decompressingTaskDistributor = new WorkerPool("AssetBundle Decompressor", AssetBundleManager.MaxDecompressTaskCount);
            ULogFile.Shared.instance.Log("ABM: AssetBundle Decompressor has been created with {0} thread(s).", AssetBundleManager.MaxDecompressTaskCount);
        }
        BundleFileCache.maxOpenedFileCount = EngineUtils.buildPlatform switch { BuildPlatform.iOS => 400, BuildPlatform.WebGL => 200, _ => 600 };
    }

    /// <summary>Ends all loaders, whoever holds them.</summary>
    public void Uninitialize()
    {
        foreach (HandleRef<ABLoader> handle in _files.Values) ABLoader.Free(handle.refvalue);
        _files.Clear();
    }

    /// <summary>Forgets loaders that ended or failed: the next request tries anew.</summary>
    public void Update()
    {
        using GlobalBuffer<string> ended = GlobalBuffer<string>.Get();
        foreach ((string path, HandleRef<ABLoader> handle) in _files)
        {
            if (handle.refvalue is not { disposed: false, error: "" }) ended.Add(path);
        }
        foreach (string path in ended) _files.Remove(path);
    }

    /// <summary>The loader of a bundle's file, which may still wait for a worker.</summary>
    /// <param name="location">Where the file lies, if it is there.</param>
    public ABLoader LoadFromCacheOrDownload(string path, AssetBundleManifest.BundleInfo info, ABLoader.FileLocation location, EnginePriority priority)
    {
        string cachedPath = MakeCachedFilePath(path);
        if (_files.TryGetValue(cachedPath, out HandleRef<ABLoader> known))
        {
            if (known.refvalue is { } shared && shared.IsUsableFor(info)) return shared;
            ABLoader.Free(known.refvalue);
        }
        ABLoader loader = ABLoader.New(path, location, info, cachedPath, priority);
        if (!FindInPackage(loader, path) && !FindCopy(loader, path, cachedPath, info)) Decompress(loader, path, cachedPath, location);
        _files[cachedPath] = loader.MakeRef();
        return loader;
    }

    static bool FindInPackage(ABLoader loader, string path)
    {
        if (!IsPackaged || StreamingAssetsLoader.GetPackageFileSize(path) is var size && size < 1) return false;
        PackagedFile file = PackagedFile.Request(path, size);
        loader.SetFile(new ABLoader.File(path, file.location, path, file.location, file.size, 0, true), file.taskId);
        return true;
    }

    /// <summary>Looks for a copy that can be used. Without a hash in its name, it may come from an older file.</summary>
    static bool FindCopy(ABLoader loader, string path, string cachedPath, AssetBundleManifest.BundleInfo info)
    {
        ABFileTag tag = ReadAssetBundleFileTag(cachedPath);
        if (tag.fileSize < 1 || tag.encrypted
            || !info.withFileHash && File.Exists(path) && File.GetLastWriteTimeUtc(path) > File.GetLastWriteTimeUtc(cachedPath))
            return false;
        loader.SetFile(new ABLoader.File(path, ABLoader.FileLocation.Unknown, cachedPath, ABLoader.FileLocation.Cache, tag.fileSize, tag.offset, false));
        return true;
    }

    void Decompress(ABLoader loader, string path, string cachedPath, ABLoader.FileLocation location)
    {
        var job = new Decompression(loader, path, cachedPath, location);
        if (_decompressingTaskDistributor == null) job.Run();
        else loader.task = _decompressingTaskDistributor.Queue(() =>
        {
            // The game's callback needs the task, which the worker can reach before this thread has stored it.
            SpinWait.SpinUntil(() => loader.task != null);
            job.Run();
        });
    }

    /// <summary>Deletes a damaged file of the game's data, if the game can bring it anew. Any thread.</summary>
    static void DropSource(string path, ABLoader.FileLocation location)
    {
        if (location != ABLoader.FileLocation.Writeable || s_onBundlePreloadTaskCallback == null || !Glue.IsFile(path)) return;
        ULogFile.Shared.instance.LogWarning("ABM: '{0}' is damaged and deleted, so that it is brought anew.", path);
        Glue.DeleteFile(path);
    }

    // Where the plain copies lie, and how many there may be.

    public static string BASE_ROOT { get; private set; } = ProjectPath.persistentDataPath;
    /// <summary>Holds the plain copies, and nothing else.</summary>
    public static string ROOT { get; private set; } = BASE_ROOT + Folder;

    public static bool fileCacheEnabled
    {
        get => BundleFileCache.enabled;
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.enabled = {0}", BundleFileCache.enabled = value);
    }

    public static long maxCacheFileSize
    {
        get => BundleFileCache.maxFileSizeInTotal;
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.maxFileSizeInTotal = {0}",
            BundleFileCache.maxFileSizeInTotal = value < 1 ? BundleFileCache.DefaultSize : value);
    }

    public static int maxOpenedFileCount
    {
        get => BundleFileCache.maxOpenedFileCount;
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.maxOpenCount = {0}",
            BundleFileCache.maxOpenedFileCount = value < 1 ? BundleFileCache.DefaultOpenCount : value);
    }

    public static long curCacheFileSize => BundleFileCache.curFileSizeInTotal;
    public static long curMemoryFileSize => BundleFileCache.curMemoryFileSizeInTotal;
    public static int curOpenedFileCount => BundleFileCache.curOpenedFileCount;
    public static int curLoadedFileCount => BundleFileCache.curLoadedFileCount;

    /// <summary>Another place for the copies, if a folder can be made there; gives the one that counts afterwards.</summary>
    public static string SetBaseRoot(string? path)
    {
        if (string.IsNullOrEmpty(path)) return BASE_ROOT;
        path = path.Replace('\\', '/');
        if (!MakeFolder(path + Folder)) return BASE_ROOT;
        ULogFile.Shared.instance.Log("ABM: SetBaseRoot: {0} -> {1}", BASE_ROOT, path);
        (BASE_ROOT, ROOT) = (path, path + Folder);
        return BASE_ROOT;
    }

    public static string GetOutputFilePath(string abName) => $"{ROOT}/{abName}{Extension}";

    /// <summary>The copy has the name of the file that it is made of.</summary>
    public static string MakeCachedFilePath(string path) => $"{ROOT}/{path.AsSpan(path.LastIndexOf('/') + 1)}";

    /// <summary>
    /// Keeps the copies of bundles as the manifest names them, and deletes all else in their folder: those of older versions would push out what is in use.
    /// What another game may be writing at this moment stays, and what somebody still holds.
    /// </summary>
    public void Warmup(AssetBundleManifest manifest)
    {
        foreach (string path in ListFiles())
        {
            Utils.PCall(() =>
            {
                string name = Path.GetFileNameWithoutExtension(path);
                if (fileCacheEnabled && GetOutputFilePath(name) == path && Names(manifest, name))
                    BundleFileCache.EnCache(path, "", new FileInfo(path).Length, opened: false, readOnly: false, loadFile: false);
                else if (!MayBeWritten(path) && !BundleFileCache.Delete(path, null) && !BundleFileCache.IsHeld(path)) File.Delete(path);
            });
        }
    }

    /// <summary>A copy gets its name when it is whole.</summary>
    static bool MayBeWritten(string path) => path.Contains(Unfinished) && File.GetLastWriteTimeUtc(path) > DateTime.UtcNow - s_writing;

    /// <summary>Deletes all copies; open ones stay readable for whoever has them. Gives their size.</summary>
    public static long ClearAll()
    {
        ULogFile.Shared.instance.Log("ABM: ClearAll Root = {0}", ROOT);
        long total = 0;
        int count = 0;
        foreach (string path in ListFiles())
        {
            total += Math.Max(0, Glue.GetFileSize(path));
            if (BundleFileCache.Delete(path, null) || Glue.DeleteFile(path)) count++;
        }
        ULogFile.Shared.instance.Log("ABM: ClearAll: files = {0}, totalSize = {1}", count, StringUtils.FormatMemorySize(total));
        return total;
    }

    static List<string> ListFiles() => Directory.Exists(ROOT) ? [.. Directory.GetFiles(ROOT, "*", SearchOption.AllDirectories)] : [];

    /// <summary>Names are the bundle's id, and a hash behind the last "_" for those that have one.</summary>
    static bool Names(AssetBundleManifest manifest, string name)
    {
        int end = name.LastIndexOf('_');
        bool hasHash = end > 0 && name.Length - end - 1 == HashDigits;
        return manifest.FindById(hasHash ? name.AsSpan(0, end) : name) is { } bundle
            && (bundle.withFileHash ? name == $"{bundle.id}_{bundle.fileHash}" : name == bundle.id);
    }

    /// <summary>Makes a folder, with the hidden attribute where the system has one.</summary>
    static bool MakeFolder(string path)
    {
        if (!FileUtils.CreateDirectory(path, pathIsFileName: false)) return false;
        Utils.PCall(static path => File.SetAttributes(path, File.GetAttributes(path) | FileAttributes.Hidden), path);
        return true;
    }

    // Reading the head of a stored bundle, in the format of StoredBundle. Any thread.

    /// <summary>Where the container begins in a file; all empty for a file that cannot be used.</summary>
    /// <param name="encrypted">The engine cannot open the file as it lies.</param>
    public readonly record struct ABFileTag(string? fullPath, long fileSize, bool encrypted, long offset);

    /// <summary>What a decoder tells of a file.</summary>
    public struct ABInfo
    {
        public int format, offset;
    }

    /// <summary>Finds the container and makes its signature readable; true when it was masked.</summary>
    /// <param name="trim">Moves the container to the start of the bytes.</param>
    /// <param name="readOnly">Changes nothing.</param>
    public static bool _decrypt_ab_header(Span<byte> bytes, out int offset, bool trim, bool readOnly)
    {
        offset = StoredBundle.FindStart(bytes);
        Span<byte> container = bytes[offset..];
        if (readOnly) return StoredBundle.IsHidden(container);
        bool isHidden = StoredBundle.Reveal(container);
        if (trim && offset > 0) container.CopyTo(bytes);
        return isHidden;
    }

    public static unsafe ABFileTag ReadAssetBundleFileTag(string fullPath)
    {
        if (!Glue.IsFile(fullPath)) return default;
        if (s_nativeBundleOffsetParser is { } parse && !AssetBundleManager.DisableNativeBundleDecompressor)
        {
            int size = 0, start = parse(ref fullPath, ref size);
            return size > 0 ? new ABFileTag(fullPath, size, false, start) : default;
        }
        byte* head = stackalloc byte[HeadSize];
        if (Glue.ReadFileBytesUnsafe(fullPath, head, HeadSize, 0, out int fileSize) < 1 || fileSize <= HeadSize) return default;
        bool isHidden = _decrypt_ab_header(new Span<byte>(head, HeadSize), out int offset, trim: false, readOnly: true);
        return new ABFileTag(fullPath, fileSize, isHidden, offset);
    }

    // Functions of the game around the jobs; each call gives the one that was there before. Other modules find these by their names.

    /// <summary>Gets a job, the path of a bundle and whether somebody waits, and answers the path to read. Runs on the workers.</summary>
    public static Func<WorkerTask, string, bool, string>? SetBundlePreloadTaskCallback(Func<WorkerTask, string, bool, string>? callback) =>
        Install(ref s_onBundlePreloadTaskCallback, callback);

    /// <summary>Runs over and over while the main thread waits for a job.</summary>
    public static Action<WorkerTask>? SetMainThreadResumeFromTaskCallback(Action<WorkerTask>? callback) =>
        Install(ref s_onMainThreadResumeFromTaskCallback, callback);

    /// <summary>Asked after each minute of waiting for a job; true gives up.</summary>
    public static Func<WorkerTask, int, bool>? SetMainThreadWaitTimeoutCallback(Func<WorkerTask, int, bool>? callback) =>
        Install(ref s_onMainThreadWaitTimeoutCallback, callback);

    /// <summary>Called while the main thread waits for a worker, which may need disk space.</summary>
    internal static void OnMainThreadResumeFromTask(WorkerTask task)
    {
        BundleFileCache.FreeDiskSpace();
        if (s_onMainThreadResumeFromTaskCallback is { } resume) Utils.PCall(resume, task);
    }

    /// <summary>Whether to give up.</summary>
    internal static bool OnMainThreadWaitTimeout(WorkerTask task, int elapsedTimeInMS)
    {
        try
        {
            return s_onMainThreadWaitTimeoutCallback?.Invoke(task, elapsedTimeInMS) ?? true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return true;
        }
    }

    // What the native core library does for bundles, and what it asks while it writes. It is bound at the start.

    /// <summary>Gets the paths of a file and of its copy, and tells the copy's size; null when masked bundles cannot be read.</summary>
    public static void SetupNativeBundleDecompressor(Func_ByRef<string, string, int, int, nint, nint, int>? func) =>
        Install(ref s_nativeBundleDecompressor, func, "SetNativeBundleDecompressor");

    /// <summary>Tells the size of a file and where its container begins.</summary>
    public static void SetupNativeBundleOffsetParser(Func_ByRef<string, int, int>? func) =>
        Install(ref s_nativeBundleOffsetParser, func, "SetNativeBundleOffsetParser");

    public static void SetupNativeBundleDecompressMask(Func<int, int>? func) =>
        Install(ref s_nativeSetBundleDecompressMask, func);

    /// <summary>Selects the steps of the decoder.</summary>
    public static void SetNativeBundleDecompressMask(int newMask)
    {
        if (s_nativeSetBundleDecompressMask is { } set) ULogFile.Shared.instance.Log("ABM: SetNativeBundleDecompressMask: {0} -> {1}", set(newMask), newMask);
    }

    /// <summary>Always the same delegate, since the native library keeps its address.</summary>
    public static Func<int, nint, int> GetNativeRequireDiskSpaceCallback()
    {
        ULogFile.Shared.instance.Log("ABM: GetNativeRequireDiskSpaceCallback");
        return s_nativeRequireDiskSpaceCallback ??= DecompressorContext.NativeRequireDiskSpace;
    }

    /// <summary>Empty for an answer that is none of the usual ones.</summary>
    public static string NativeBundleDecompressorErrorInfo(int code) => code switch
    {
        -1 => "NativeDecompressBundle error input file!",
        InvalidBundle => "NativeDecompressBundle invalid bundle!",
        -3 => "NativeDecompressBundle error output file!",
        -4 => "NativeDecompressBundle decode failed!",
        -5 => "NativeDecompressBundle fatal error!",
        _ => "",
    };

    /// <summary>Puts a function into its slot, and gives the one that was there before.</summary>
    /// <param name="name">How the log calls this.</param>
    static T? Install<T>(ref T? slot, T? func, [CallerMemberName] string name = "") where T : Delegate
    {
        ULogFile.Shared.instance.Log("ABM: {0}: {1}", name, func?.Method.Name ?? "null");
        T? previous = slot;
        slot = func;
        return previous;
    }
}
