using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

partial class AssetBundleCache
{
    // How a bundle is opened: from its file where that is possible, from memory when open files run short or when the bundle asks for it.
    partial class ABLoader
    {
        /// <summary>Files up to here are read into memory when open ones run short.</summary>
        const int SmallFile = 128 << 10;
        /// <summary>What is read into memory without a word.</summary>
        const int SmallMemory = 512 << 10;

        /// <summary>Opens the bundle now, or begins to. True when there is a bundle, or when one is to come.</summary>
        public bool CreateAssetBundle(bool async)
        {
            if (_bundle == null && size > 0)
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

        /// <summary>What was begun before somebody came who cannot wait.</summary>
        void SettleRequest()
        {
            if ((_bundleInfo.flags & Morvek.Core.Internal.AssetBundleManifest.Flags.AsyncLoadOnly) != 0)
                UDebug.Ensure(isDone, $"[CreateAssetBundle] Assertion failed! AsyncLoadOnly: '{_bundleInfo.id}'");
            if (IsDownloading)
            {
                UDebug.Ensure(false, $"ABM: <{Time.frameCount}>Load bundle '{_bundleInfo.nameId}:{_bundleInfo.assetType}' from an unfinished task!");
                _error = $"Can't load assetbundle from an unfinished deferred task: '{dstFilePath}'.\n{_bundleInfo.nameId}\nnow = {Time.frameCount}";
            }
            if (_req == null) return;
            bool wasDone = _req.isDone;
            TakeRequest();
            if (wasDone || _bundle == null || !AssetBundleManager.CancelBundleRequestWithWeakUnloadBeforeCreate) return;
            Unload(withAssets: false, kind: -1);
            ULogFile.Shared.instance.LogWarning($"ABM: Cancel-unload AssetBundleCreateRequest request '{dstFilePath}' before a sync load.\n{_bundleInfo.nameId}\ncreate = {_reqCreateFrame}, now = {Time.frameCount}");
        }

        void Open(bool async)
        {
            ABMApi.BeginLoading();
            try
            {
                using var scope = new FunctionCallStackScope(dstFilePath);
                _loadFromMemory = IsFromMemory();
                if (AssetBundleManager.DebugMode) ULogFile.Shared.instance.Log("ABM: <{0}>Load bundle from {1}: {2} - {3}", Time.frameCount, _loadFromMemory ? "mem" : "file", dstFilePath, _bundleInfo.nameId);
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

        /// <summary>The bundle reads the bytes as long as it is open. Those of the data package may still have to come.</summary>
        void OpenMemory(bool async)
        {
            if (IsPackaged && PackagedFile.Request(dstFilePath, size) is { location: FileLocation.Web } file && DeferredActionQueue.IsAlive(file.taskId) == true)
            {
                _taskId = file.taskId;
                return;
            }
            MemoryStream memory = ReadIntoMemory();
            if (async) Begin(AssetBundle.LoadFromStreamAsync(memory));
            else Accept(AssetBundle.LoadFromStream(memory), fromRequest: false);
        }

        /// <summary>The container alone, with its signature readable.</summary>
        MemoryStream ReadIntoMemory()
        {
            using Stream file = (IsPackaged ? StreamingAssetsLoader.OpenPackageFileStream(dstFilePath) : System.IO.File.OpenRead(dstFilePath)) ?? throw new FileNotFoundException("The data package has no such file.", dstFilePath);
            if (!IsPackaged) file.Position = offset;
            var data = new byte[file.Length - file.Position];
            if (UDebug.enabled && data.Length > SmallMemory)
                ULogFile.Shared.instance.Log("ABM: Loading AssetBundle from memory cost too much memory: id = {0}, size = {1}", _bundleInfo.id, StringUtils.FormatMemorySize(data.Length));
            file.ReadExactly(data);
            _decrypt_ab_header(data, out int start, trim: false, readOnly: false);
            return new MemoryStream(data, start, data.Length - start, writable: false);
        }

        void Begin(AssetBundleCreateRequest request)
        {
            (_req, _reqCreateFrame) = (request, Time.frameCount);
            AsyncOperationRecorder.Add(request, _priority);
        }

        /// <summary>Asked too early, the engine finishes at once.</summary>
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
            (_bundle, _loadedFrame, _loadedFromRequest, _bundleVersion) = (bundle, Time.frameCount, fromRequest, ++_BundleVersionGen);
            if (_loadFromMemory) bundle.name = dstFilePath;
            if (AssetBundleManager._OnBundleLoaded is { } hear) Utils.PCall(() => hear(bundle, _bundleInfo, fromRequest, _loadFromMemory));
        }

        /// <summary>Once: the file cache knows the file from then on.</summary>
        void TagFile()
        {
            if (_openTagged || !BundleFileCache.enabled) return;
            _openTagged = true;
            BundleFileCache.EnCache(dstFilePath, _bundleInfo.name, size, opened: !_loadFromMemory, readOnly: useSrcFile, loadFile: true);
        }

        /// <summary>A copy that does not open would be found again and again.</summary>
        void Refuse(bool async)
        {
            bool exists = IsPackaged ? StreamingAssetsLoader.PackageFileExists(dstFilePath) : Glue.IsFile(dstFilePath);
            _error += $"\nAssetBundle.Load{(async ? "Async" : "")} failed: {dstFilePath}, Exists = {exists}";
            if (exists) Utils.PCall(() => Setup.OnLoadAssetBundleFailed(dstFilePath, _loadFromMemory));
            ReleaseFile();
            DropCopy();
        }

        /// <summary>The next request makes another one.</summary>
        void DropCopy()
        {
            if (dstFileLocation == FileLocation.Cache && !BundleFileCache.Delete(dstFilePath, null)) Glue.DeleteFile(dstFilePath);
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
    }
}
