using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

partial class AssetBundleCache
{
    /// <summary>
    /// Opens one bundle and holds it: waits for the worker that makes its file ready, then for the engine. Who cannot wait gets the bundle at once. One
    /// that failed stays failed; the cache makes a new one for the next request. Whoever asked for it ends it. Main thread, but for what a job hands over.
    /// </summary>
    public sealed class ABLoader : IRefable
    {
        /// <summary>Where a file lies.</summary>
        public enum FileLocation
        {
            Unknown = 0,
            /// <summary>In the installed data or in the data package.</summary>
            Builtin = 1,
            /// <summary>In the copy of the game's data.</summary>
            Writeable = 2,
            /// <summary>Among the plain copies of this cache.</summary>
            Cache = 3,
            /// <summary>The data package fetches it.</summary>
            Web = 4,
        }

        /// <summary>A file that is ready to be opened, and the one that it was made of. Jobs hand it over whole.</summary>
        /// <param name="offset">Where the container begins.</param>
        /// <param name="useSrcFile">They are one file.</param>
        internal sealed record File(
            string srcFilePath, FileLocation srcFileLocation, string dstFilePath, FileLocation dstFileLocation, long size, long offset, bool useSrcFile);

        const int WaitTimeoutMS = 60000;
        /// <summary>Files up to here are read into memory when open ones run short.</summary>
        const int SmallFile = 128 << 10;
        /// <summary>Up to this size, files are read into memory without an entry in the log.</summary>
        const int SmallMemory = 512 << 10;

        static ID64Generator s_idGen;
        static int s_bundleVersionGen;

        readonly ID64 _instanceId = s_idGen.GenerateUUID();
        readonly AssetBundleManifest.BundleInfo _bundleInfo;
        readonly EnginePriority _priority;
        readonly string _key;

        // The file that can be opened. Written by the worker's job.
        volatile File _file;
        volatile string _error = "";
        volatile bool _preloadingMarked, _syncLoadingMarked, _hasMissedFile;
        volatile WorkerTask? _task;

        /// <summary>The download that still brings the file.</summary>
        ID64 _taskId;
        AssetBundleCreateRequest? _req;
        AssetBundle? _bundle;
        int _reqCreateFrame = -1, _loadedFrame = -1, _bundleVersion;
        /// <summary>Closing the bundle leaves the assets that were loaded from it.</summary>
        bool _weakref = true;
        bool _loadFromMemory, _loadedFromRequest;
        /// <summary>Whether the file cache has locked the copy for this loader, and whether it knows that the file is open.</summary>
        bool _isLocked, _openTagged;

        ABLoader(string srcFilePath, FileLocation srcFileLocation, AssetBundleManifest.BundleInfo bundleInfo, string cacheFilePath, EnginePriority priority)
        {
            _file = new File(srcFilePath, srcFileLocation, "", FileLocation.Unknown, 0, 0, false);
            (_bundleInfo, _key, _priority) = (bundleInfo, cacheFilePath, priority);
            _isLocked = BundleFileCache.enabled && BundleFileCache.LockFile(cacheFilePath);
        }

        /// <summary>For a loader that was never disposed and still has a file open.</summary>
        ~ABLoader()
        {
            if (MainDispatcher.Exists) MainDispatcher.Queue(Dispose);
        }

        internal static ABLoader New(
            string srcFilePath, FileLocation srcFileLocation, AssetBundleManifest.BundleInfo bundleInfo, string cacheFilePath, EnginePriority priority) =>
            new(srcFilePath, srcFileLocation, bundleInfo, cacheFilePath, priority);

        /// <summary>Ends a loader. Gives null, to be put in its place.</summary>
        public static ABLoader? Free(ABLoader? loader)
        {
            loader?.Dispose();
            return null;
        }

        public ID64 GetRefID() => _instanceId;

        public bool disposed { get; private set; }
        public string srcFilePath => _file.srcFilePath;
        public string dstFilePath => _file.dstFilePath;
        public FileLocation srcFileLocation => _file.srcFileLocation;
        public FileLocation dstFileLocation => _file.dstFileLocation;
        /// <summary>Of the file that is opened; below 1 when there is none.</summary>
        public long size => _file.size;
        public long offset => _file.offset;
        public bool useSrcFile => _file.useSrcFile;
        public bool isDecompressing => _task != null;
        public bool isLoadFromMemory => _loadFromMemory;

        /// <summary>Why there is no bundle.</summary>
        public string error
        {
            get => _error;
            internal set => _error = value;
        }

        internal WorkerTask? task
        {
            get => _task;
            set => _task = value;
        }

        /// <summary>Whether the file is being downloaded; waits for it have no time limit.</summary>
        internal bool preloadingMarked
        {
            get => _preloadingMarked;
            set => _preloadingMarked = value;
        }

        /// <summary>Whether a synchronous load waits for the bundle.</summary>
        internal bool syncLoadingMarked
        {
            get => _syncLoadingMarked;
            set => _syncLoadingMarked = value;
        }

        /// <summary>There was no file when the worker looked for it. It may have come since.</summary>
        internal bool hasMissedFile
        {
            get => _hasMissedFile;
            set => _hasMissedFile = value;
        }

        /// <summary>The bundle, if it is there already.</summary>
        public AssetBundle? tryAssetBundle => _bundle;
        /// <summary>There is a bundle, or a worker is at it.</summary>
        public bool valid => _bundle != null || _task is { ended: false };
        /// <summary>Whether the file is a copy that can't be opened or read. It is deleted with the loader, and the next loader makes a new one.</summary>
        internal bool hasDamagedCopy => dstFileLocation == FileLocation.Cache && (_bundle != null ? _bundle.isDamaged : _error.Length > 0);
        /// <summary>Whether no work is in progress.</summary>
        public bool isDone => !isPreparing && _req is not { isDone: false };

        /// <summary>The bundle, made at once if need be; null when that failed, and as long as the file is being downloaded between the frames.</summary>
        public AssetBundle? assetBundle
        {
            get
            {
                if (_bundle != null || _error.Length > 0 || disposed) return _bundle;
                _syncLoadingMarked = true;
                ABMApi.BeginLoading();
                try
                {
                    if (!WaitForTask()) return null;
                    CheckEngineABLoadAsyncRequest();
                    if (_error.Length == 0) CreateAssetBundle(async: false);
                }
                catch (Exception failure)
                {
                    _error = failure.Message;
                    ULogFile.Shared.instance.LogException(failure);
                }
                finally
                {
                    ABMApi.EndLoading();
                }
                return _bundle;
            }
        }

        /// <summary>The file is not there yet.</summary>
        internal bool isPreparing => _task is { ended: false } || IsDownloading;

        bool IsDownloading
        {
            get
            {
                if (_taskId != ID64.Zero && DeferredActionQueue.IsAlive(_taskId) != true) _taskId = default;
                return _taskId != ID64.Zero;
            }
        }

        /// <summary>Hands over the file that can be opened. Any thread.</summary>
        /// <param name="taskId">A download that has to end before.</param>
        internal void SetFile(File file, ID64 taskId = default)
        {
            _taskId = taskId;
            _file = file;
        }

        /// <summary>Another caller may share this loader: it was made for the same entry of the manifest, and its file is still there.</summary>
        internal bool IsUsableFor(AssetBundleManifest.BundleInfo info)
        {
            if (disposed || _error.Length > 0 || !ReferenceEquals(info, _bundleInfo)) return false;
            return _task != null || _bundle != null || IsPackaged || Glue.GetFileSize(dstFilePath) is var length && length > 0 && length == size;
        }

        /// <summary>Begins to open the bundle as soon as its file is there. Once a frame.</summary>
        public void EnsureBundleLoadRequest()
        {
            // The result of a job is only read after its end, since it is written in several steps.
            if (_bundle == null && _req == null && _error.Length == 0 && !disposed && !isPreparing) CreateAssetBundle(async: true);
        }

        /// <summary>Takes the bundle when it is open. Once a frame.</summary>
        public void CheckEngineABLoadAsyncRequest()
        {
            if (_bundle == null && _req is { isDone: true }) TakeRequest();
        }

        /// <summary>True leaves the loaded assets when the bundle closes.</summary>
        public void MarkWeakRef(bool value) => _weakref = value;

        /// <summary>Closes the bundle, or gives up what is under way.</summary>
        public void Dispose()
        {
            if (disposed) return;
            disposed = true;
            GC.SuppressFinalize(this);
            // A running job goes on: the next loader can use the copy that it makes.
            _task?.Dispose();
            if (_taskId != ID64.Zero) DeferredActionQueue.Cancel(ref _taskId);
            if (_bundle == null && _req != null && AssetBundleManager.ExplicitStopAssetBundleCreateRequest)
            {
                TakeRequest();
                _weakref = true;
            }
            bool isDamaged = _bundle is { isDamaged: true };
            if (_bundle != null)
                Unload(_weakref ? false : AssetBundleManager.CheckBundleIsAbleToUnloadWithAssets(_bundleInfo), AssetBundleManager.isClosing ? -2 : 0);
            _req?.Cancel();
            _req = null;
            ReleaseFile();
            if (isDamaged) DropCopy();
        }

        /// <summary>False when it takes too long, or when the file is still being downloaded.</summary>
        bool WaitForTask()
        {
            const float StepSeconds = 0.005f;
            long start = Utils.GetSystemTicksMS64();
            int limit = WaitTimeoutMS;
            while (_task is { ended: false } task)
            {
                OnMainThreadResumeFromTask(task);
                task.Wait(StepSeconds);
                if (_preloadingMarked) start = Utils.GetSystemTicksMS64();
                int elapsed = (int)(Utils.GetSystemTicksMS64() - start);
                if (elapsed <= limit) continue;
                if (OnMainThreadWaitTimeout(task, elapsed))
                {
                    ULogFile.Shared.instance.LogError("ABM: Wait for theading task over time!\n{0}", srcFilePath);
                    return false;
                }
                limit += WaitTimeoutMS;
            }
            return true;
        }

        // How a bundle is opened: from its file where that is possible, from memory when open files run short or when the bundle asks for it.

        /// <summary>Opens the bundle now, or begins to. True when there is a bundle, or when one is to come.</summary>
        public bool CreateAssetBundle(bool async)
        {
            if (_bundle == null && size > 0 && !IsDownloading)
            {
                if (!async) SettleRequest();
                if (_bundle == null && _error.Length == 0)
                {
                    Open(async);
                    if (_bundle == null && _req == null && !IsDownloading) Refuse(async);
                }
                if (_bundle != null || _req != null) TagFile();
            }
            return _bundle != null || _req != null || IsDownloading;
        }

        /// <summary>Ends an asynchronous opening, for a caller who can't wait.</summary>
        void SettleRequest()
        {
            if ((_bundleInfo.flags & Morvek.Core.Internal.AssetBundleManifest.Flags.AsyncLoadOnly) != 0)
                UDebug.Ensure(isDone, $"[CreateAssetBundle] Assertion failed! AsyncLoadOnly: '{_bundleInfo.id}'");
            if (_req == null) return;
            bool wasDone = _req.isDone;
            TakeRequest();
            if (wasDone || _bundle == null || !AssetBundleManager.CancelBundleRequestWithWeakUnloadBeforeCreate) return;
            Unload(withAssets: false, kind: -1);
            ULogFile.Shared.instance.LogWarning(
                "ABM: Cancel-unload AssetBundleCreateRequest request '{0}' before a sync load.\n{1}\ncreate = {2}, now = {3}",
                dstFilePath, _bundleInfo.nameId, _reqCreateFrame, Time.frameCount);
        }

        void Open(bool async)
        {
            ABMApi.BeginLoading();
            try
            {
                using var scope = new FunctionCallStackScope(dstFilePath);
                _loadFromMemory = IsFromMemory();
                if (AssetBundleManager.DebugMode)
                    ULogFile.Shared.instance.Log("ABM: <{0}>Load bundle from {1}: {2} - {3}", Time.frameCount, _loadFromMemory ? "mem" : "file", dstFilePath,
                        _bundleInfo.nameId);
                if (_loadFromMemory) OpenMemory(async);
                else if (async) Begin(AssetBundle.LoadFromFileAsync(dstFilePath, offset));
                else Accept(AssetBundle.LoadFromFile(dstFilePath, offset), fromRequest: false);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
                _error = failure.Message;
            }
            finally
            {
                ABMApi.EndLoading();
            }
        }

        bool IsFromMemory()
        {
            if (IsPackaged || BundleFileCache.isReachMaxOpenFileCount) return true;
            if (!AssetBundleManager.IsLoadBundleFromFromMemoryEnabled) return false;
            return _bundleInfo.loadFromMemory || BundleFileCache.curRemainOpenFileCount < BundleFileCache.maxOpenedFileCount / 4 && size <= SmallFile;
        }

        /// <summary>Opens the bundle from memory, which it reads as long as it is open.</summary>
        void OpenMemory(bool async)
        {
            if (IsPackaged && PackagedFile.Request(dstFilePath, size) is { location: FileLocation.Web } file
                && DeferredActionQueue.IsAlive(file.taskId) == true)
            {
                _taskId = file.taskId;
                return;
            }
            MemoryStream memory = ReadIntoMemory();
            if (async) Begin(AssetBundle.LoadFromStreamAsync(memory));
            else Accept(AssetBundle.LoadFromStream(memory), fromRequest: false);
        }

        /// <summary>Reads the container of the bundle, and unmasks its signature.</summary>
        MemoryStream ReadIntoMemory()
        {
            using Stream file = (IsPackaged ? StreamingAssetsLoader.OpenPackageFileStream(dstFilePath) : System.IO.File.OpenRead(dstFilePath))
                ?? throw new FileNotFoundException("The data package has no such file.", dstFilePath);
            if (!IsPackaged) file.Position = offset;
            var data = new byte[file.Length - file.Position];
            if (UDebug.enabled && data.Length > SmallMemory)
                ULogFile.Shared.instance.Log("ABM: Loading AssetBundle from memory cost too much memory: id = {0}, size = {1}", _bundleInfo.id,
                    StringUtils.FormatMemorySize(data.Length));
            file.ReadExactly(data);
            _decrypt_ab_header(data, out int start, trim: false, readOnly: false);
            return new MemoryStream(data, start, data.Length - start, writable: false);
        }

        void Begin(AssetBundleCreateRequest request)
        {
            (_req, _reqCreateFrame) = (request, Time.frameCount);
            AsyncOperationRecorder.Add(request, _priority);
        }

        /// <summary>Takes the bundle from the engine's request. Before the request is done, this would block.</summary>
        void TakeRequest()
        {
            AssetBundle? bundle = _req!.assetBundle;
            _req = null;
            Accept(bundle, fromRequest: true);
            if (bundle == null) Refuse(async: true);
        }

        void Accept(AssetBundle? bundle, bool fromRequest)
        {
            if (bundle == null) return;
            (_bundle, _loadedFrame, _loadedFromRequest, _bundleVersion) = (bundle, Time.frameCount, fromRequest, ++s_bundleVersionGen);
            if (_loadFromMemory) bundle.name = dstFilePath;
            if (AssetBundleManager._OnBundleLoaded is { } hear) Utils.PCall(() => hear(bundle, _bundleInfo, fromRequest, _loadFromMemory));
        }

        /// <summary>Registers the file with the file cache, once.</summary>
        void TagFile()
        {
            if (_openTagged || !BundleFileCache.enabled) return;
            _openTagged = true;
            BundleFileCache.EnCache(dstFilePath, _bundleInfo.name, size, opened: !_loadFromMemory, readOnly: useSrcFile, loadFile: true);
        }

        /// <summary>Handles a bundle that does not open. A damaged copy is deleted, so that it is not used again.</summary>
        void Refuse(bool async)
        {
            bool exists = IsPackaged ? StreamingAssetsLoader.PackageFileExists(dstFilePath) : Glue.IsFile(dstFilePath);
            _error += $"\nAssetBundle.Load{(async ? "Async" : "")} failed: {dstFilePath}, Exists = {exists}";
            if (exists) Utils.PCall(() => Setup.OnLoadAssetBundleFailed(dstFilePath, _loadFromMemory));
            ReleaseFile();
            DropCopy();
        }

        /// <summary>The next request makes another one. If this one is new, the file that it was made of is damaged too.</summary>
        void DropCopy()
        {
            if (dstFileLocation == FileLocation.Cache && !BundleFileCache.Delete(dstFilePath, null)) Glue.DeleteFile(dstFilePath);
            DropSource(srcFilePath, srcFileLocation);
        }

        void ReleaseFile()
        {
            if (_openTagged) BundleFileCache.SetOpenState(dstFilePath, opened: false, loaded: false, fromMemory: _loadFromMemory);
            else if (_isLocked) BundleFileCache.UnlockFile(_key);
            _openTagged = _isLocked = false;
        }

        /// <param name="kind">What the listeners are told: -1 when the bundle is opened again at once, -2 when all are closed.</param>
        void Unload(bool withAssets, int kind)
        {
            AssetBundle bundle = _bundle!;
            if (AssetBundleManager.DebugMode) ULogFile.Shared.instance.Log("ABM: Unload bundle: {0} - {1}", dstFilePath, _bundleInfo.nameId);
            ABMApi.BeginLoading();
            if (AssetBundleManager._OnBundleUnload is { } hear) Utils.PCall(() => hear(bundle, withAssets, _bundleInfo, kind));
            Utils.PCall(bundle.Unload, withAssets);
            ABMApi.EndLoading();
            (_bundle, _bundleVersion, _loadedFrame, _loadedFromRequest) = (null, 0, -1, false);
        }

        public override string ToString() => $"location:[{srcFileLocation}]=dst:<{dstFilePath}>,src:<{srcFilePath}>";

        /// <summary>How the bundle was loaded, for a record that wants to keep it.</summary>
        internal void Snapshot(Dataset values)
        {
            if (_bundleVersion > 0) values.Set("loader.bundleVersion", _bundleVersion);
            if (_loadedFrame >= 0) values.Set("loader.loadedFrame", _loadedFrame);
            if (_loadFromMemory) values.Set("loader.loadFromMemory", true);
            if (_loadedFromRequest) values.Set("loader.loadedFromRequest", true);
            if (_reqCreateFrame >= 0) values.Set("loader.reqCreateFrame", _reqCreateFrame);
        }

        public JsonNode ToJSON()
        {
            JsonNode json = JsonNode.NewObject();
            json.Add("isDone", isDone);
            if (_bundleVersion > 0) json.Add("bundleVersion", _bundleVersion);
            if (_loadedFrame >= 0) json.Add("loadedFrame", _loadedFrame);
            if (_loadedFromRequest) json.Add("loadedFromRequest", true);
            if (_reqCreateFrame >= 0) json.Add("reqCreateFrame", _reqCreateFrame);
            json.Add("srcFilePath", srcFilePath);
            json.Add("srcFileLocation", srcFileLocation.ToString());
            json.Add("dstFilePath", dstFilePath);
            json.Add("dstFileLocation", dstFileLocation.ToString());
            json.Add("size", size);
            json.Add("useSrcFile", useSrcFile);
            json.Add("isDecompressing", isDecompressing);
            json.Add("isLoadFromMemory", _loadFromMemory);
            if (_error.Length > 0) json.Add("error", _error);
            json.Add("assetBundle", _bundle != null ? _bundle.instanceId : 0);
            json.Add("progress", _req?.progress ?? -1f);
            return json;
        }
    }
}
