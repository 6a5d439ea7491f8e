using System;
using System.IO;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Opens one bundle and holds it: waits for the worker that makes its file, then for the engine. Whoever cannot wait gets the bundle at once. One that
/// failed stays failed; a new one tries anew.
/// </summary>
public sealed class ABLoader(string path, AssetBundleManifest.BundleInfo info, EnginePriority priority)
{
    const int WaitTimeoutMS = 60000;
    /// <summary>Files up to here are read into memory when open ones run short.</summary>
    const int SmallFile = 128 << 10;

    static int s_lastVersion;

    // Set by the worker, as one.
    volatile BundleSource? _source;
    volatile string _error = "";
    volatile bool _isPreloading, _isAwaited;
    volatile WorkerTask? _task;

    AssetBundleCreateRequest? _req;
    AssetBundle? _bundle;
    ID64 _download;
    int _reqCreateFrame = -1, _loadedFrame = -1;
    bool _isFromRequest, _isInMemory, _isLocked;

    internal WorkerTask? task
    {
        get => _task;
        set => _task = value;
    }

    /// <summary>The file is being brought, which may take as long as it needs.</summary>
    internal bool isPreloading
    {
        get => _isPreloading;
        set => _isPreloading = value;
    }

    /// <summary>Somebody stands still until the bundle is there.</summary>
    internal bool isAwaited
    {
        get => _isAwaited;
        set => _isAwaited = value;
    }

    /// <summary>Loaded assets stay when the bundle closes.</summary>
    internal bool keepsAssets { get; set; }
    internal bool disposed { get; private set; }
    internal int bundleVersion { get; private set; }

    /// <summary>Why there is no bundle.</summary>
    public string error => _error;
    /// <summary>The bundle, if it is there already.</summary>
    public AssetBundle? tryAssetBundle => _bundle;
    public bool isDone => !IsPreparing && _req is not { isDone: false };
    /// <summary>There is a bundle, or one may still come.</summary>
    internal bool valid => _bundle != null || _error.Length == 0 && !disposed;

    /// <summary>The bundle, made at once if need be; null when it failed.</summary>
    public AssetBundle? assetBundle
    {
        get
        {
            if (_bundle != null || _error.Length > 0 || disposed) return _bundle;
            isAwaited = true;
            ABMApi.BeginLoading();
            try
            {
                if (!WaitForFile()) return null;
                if (_req != null) Take(_req);
                else Create(isAsync: false);
            }
            finally
            {
                ABMApi.EndLoading();
            }
            return _bundle;
        }
    }

    bool IsPreparing
    {
        get
        {
            if (_task is { ended: false }) return true;
            if (_download != ID64.Zero && DeferredActionQueue.IsAlive(_download) != true) _download = default;
            return _download != ID64.Zero;
        }
    }

    internal bool IsUsableFor(AssetBundleManifest.BundleInfo wanted) => ReferenceEquals(wanted, info) && !disposed && _error.Length == 0;

    /// <summary>Any thread.</summary>
    internal void Complete(BundleSource source)
    {
        _download = source.download;
        _source = source;
    }

    /// <summary>Any thread.</summary>
    internal void Fail(string reason) => _error = reason;

    /// <summary>Begins to open the bundle as soon as its file is there, and takes it when it is open. Once a frame.</summary>
    internal void Step()
    {
        if (_bundle != null || _error.Length > 0 || disposed || IsPreparing) return;
        if (_req == null) Create(isAsync: true);
        else if (_req.isDone) Take(_req);
    }

    /// <summary>Closes the bundle, or gives up what is under way.</summary>
    internal void Dispose()
    {
        if (disposed) return;
        disposed = true;
        _task?.Dispose();
        if (_download != ID64.Zero) DeferredActionQueue.Cancel(ref _download);
        if (_bundle != null) Close(_bundle);
        else _req?.Cancel();
        (_req, _bundle) = (null, null);
        if (_source == null || !_isLocked) return;
        BundleFileCache.OnClosed(_source);
        BundleFileCache.UnlockFile(_source.path);
    }

    /// <summary>Opens the bundle from its file, or from memory when it asks for that or when open files run short.</summary>
    void Create(bool isAsync)
    {
        BundleSource source = _source!;
        try
        {
            _isInMemory = source.place == BundleSource.Place.Package || info.loadFromMemory || IsShortOfFiles(source);
            if (AssetBundleManager.DebugMode) ULogFile.Shared.instance.Log("ABM: <{0}>Load bundle from {1}: {2} - {3}", Time.frameCount, _isInMemory ? "mem" : "file", source.path, info.nameId);
            MemoryStream? memory = _isInMemory ? source.ReadIntoMemory() ?? throw new InvalidDataException("the file is cut") : null;
            if (isAsync)
            {
                _req = memory != null ? AssetBundle.LoadFromStreamAsync(memory) : AssetBundle.LoadFromFileAsync(source.path, source.offset);
                _reqCreateFrame = Time.frameCount;
                AsyncOperationRecorder.Add(_req, priority);
                Register(source);
            }
            else Accept(memory != null ? AssetBundle.LoadFromStream(memory) : AssetBundle.LoadFromFile(source.path, source.offset));
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            Refuse(source, failure.Message);
        }
    }

    void Take(AssetBundleCreateRequest request)
    {
        _isFromRequest = true;
        Accept(request.assetBundle);
        _req = null;
    }

    void Accept(AssetBundle? bundle)
    {
        if (bundle == null)
        {
            Refuse(_source!, "it is no bundle");
            return;
        }
        _bundle = bundle;
        if (_isInMemory) bundle.name = _source!.path;
        (_loadedFrame, bundleVersion) = (Time.frameCount, ++s_lastVersion);
        Register(_source!);
        if (AssetBundleManager._OnBundleLoaded is not { } loaded) return;
        Utils.PCall(static call => call.loaded(call.bundle, call.info, call._isFromRequest, call._isInMemory), (loaded, bundle, info, _isFromRequest, _isInMemory));
    }

    /// <summary>A copy that is damaged would be found again and again.</summary>
    void Refuse(BundleSource source, string reason)
    {
        bool exists = source.Exists;
        _error = $"AssetBundle.Load failed: {source.path}, Exists = {exists}: {reason}";
        if (exists) Setup.OnLoadAssetBundleFailed(source.path, _isInMemory);
        if (source.place == BundleSource.Place.Copy) BundleFileCache.Discard(source.path);
    }

    void Register(BundleSource source)
    {
        if (_isLocked) return;
        _isLocked = true;
        BundleFileCache.OnOpened(source, _isInMemory);
        BundleFileCache.LockFile(source.path);
    }

    void Close(AssetBundle bundle)
    {
        bool withAssets = !keepsAssets && AssetBundleManager.CheckBundleIsAbleToUnloadWithAssets(info);
        if (AssetBundleManager.DebugMode) ULogFile.Shared.instance.Log("ABM: Unload bundle: {0} - {1}", _source!.path, info.nameId);
        ABMApi.BeginLoading();
        int kind = AssetBundleManager.isClosing ? -2 : 0;
        if (AssetBundleManager._OnBundleUnload is { } unload) Utils.PCall(static call => call.unload(call.bundle, call.withAssets, call.info, call.kind), (unload, bundle, withAssets, info, kind));
        bundle.Unload(withAssets);
        ABMApi.EndLoading();
    }

    /// <summary>False when it takes too long, or when the file is still being downloaded.</summary>
    bool WaitForFile()
    {
        long start = Utils.GetSystemTicksMS64();
        int limit = WaitTimeoutMS;
        while (_task is { ended: false } task)
        {
            AssetBundleCache.OnMainThreadResumeFromTask(task);
            task.Wait(0.005f);
            if (_isPreloading) start = Utils.GetSystemTicksMS64();
            int waited = (int)(Utils.GetSystemTicksMS64() - start);
            if (waited <= limit) continue;
            if (AssetBundleCache.OnMainThreadWaitTimeout(task, waited))
            {
                ULogFile.Shared.instance.LogError("ABM: Wait for theading task over time!\n{0}", path);
                return false;
            }
            limit += WaitTimeoutMS;
        }
        if (IsPreparing) _error = $"Can't load assetbundle from an unfinished deferred task: '{path}'.\n{info.nameId}\nnow = {Time.frameCount}";
        return _error.Length == 0;
    }

    static bool IsShortOfFiles(BundleSource source)
    {
        int left = BundleFileCache.maxOpenedFileCount - BundleFileCache.curOpenedFileCount;
        return left <= 0 || left < BundleFileCache.maxOpenedFileCount / 4 && source.size <= SmallFile;
    }

    public override string ToString() => $"{path} -> {_source?.path}";

    internal void Snapshot(Dataset values)
    {
        if (bundleVersion > 0) values.Set("loader.bundleVersion", bundleVersion);
        if (_loadedFrame >= 0) values.Set("loader.loadedFrame", _loadedFrame);
        if (_isInMemory) values.Set("loader.loadFromMemory", true);
        if (_isFromRequest) values.Set("loader.loadedFromRequest", true);
        if (_reqCreateFrame >= 0) values.Set("loader.reqCreateFrame", _reqCreateFrame);
    }

    public JsonNode ToJSON()
    {
        JsonNode json = JsonNode.NewObject();
        json.Add("isDone", isDone);
        json.Add("path", path);
        json.Add("file", _source?.path ?? "");
        json.Add("size", _source?.size ?? 0);
        json.Add("isLoadFromMemory", _isInMemory);
        json.Add("bundleVersion", bundleVersion);
        json.Add("loadedFrame", _loadedFrame);
        json.Add("reqCreateFrame", _reqCreateFrame);
        json.Add("error", _error);
        return json;
    }
}
