using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core.Net;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>
    /// Gets one file of the folder of default bundles. A bundle is fetched once and then opened from the device's own copy; when that proves
    /// to be damaged, it is fetched again: wait until <see cref="isDone"/> holds after asking for the bundle.
    /// </summary>
    public sealed partial class WWWLoaderImp : CustomYieldInstruction, IDisposable
    {
        readonly string _url, _name, _cacheFilePath;
        readonly BundleInfoList.Info _published;
        WebRequest? _www;
        AssetBundle? _ab;
        bool _useCacheFile, _hasFailed;

        /// <param name="published">What the list of bundles says about the file, if anything.</param>
        public WWWLoaderImp(string url, BundleInfoList.Info published = default)
        {
            (_url, _published) = (url, published);
            _name = url[(url.LastIndexOf('/') + 1)..];
            _cacheFilePath = _name.Length > 0 ? $"{EnsureROOT()}/{_name}" : "";
            _useCacheFile = File.Exists(_cacheFilePath) && Stamp.Read(_cacheFilePath).IsOf(published);
            if (!_useCacheFile) StartFetch();
        }

        public string url => _url;
        public bool isDone => _useCacheFile || _www is not { isDone: false };
        public override bool keepWaiting => !isDone;
        public float progress => _www?.downloadProgress ?? 0;
        public byte[] bytes => _www?.downloadHandler?.data ?? [];
        public string text => _www?.downloadHandler?.text ?? "";

        /// <summary>"" as long as nothing failed.</summary>
        public string error => _www?.error ?? (_hasFailed ? "unknown" : "");

        /// <summary>Opens the bundle when it is first asked for. It belongs to whoever takes it.</summary>
        public AssetBundle? assetBundle
        {
            get
            {
                if (_ab != null || _hasFailed || !isDone) return _ab;
                if (_useCacheFile) OpenCached();
                else OpenFetched();
                return _ab;
            }
        }

        /// <summary>The bundle if it is open already.</summary>
        public AssetBundle? WebRequestAssetBundle() => _ab;

        public void Dispose()
        {
            _www?.Dispose();
            _www = null;
        }

        void StartFetch()
        {
            _www = SimpleDownloader.WebRequest(_url, _GetSuggestedWebRequestTimeoutWithDownloadFileSize(_published.size));
            _www.Send();
        }

        void OpenCached()
        {
            using var scope = new FunctionCallStackScope(_cacheFilePath);
            _ab = AssetBundle.LoadFromFile(_cacheFilePath, 0, Stamp.Read(_cacheFilePath).Crc);
            if (_ab != null) return;
            ULogFile.Shared.instance.LogWarning("The copy of bundle '{0}' is damaged; it is fetched again.", _name);
            DropCached();
            _useCacheFile = false;
            StartFetch();
        }

        void OpenFetched()
        {
            byte[] file = error.Length == 0 ? bytes : [];
            if (file.Length > 0)
            {
                using var scope = new FunctionCallStackScope(_url);
                Stamp stamp = Stamp.Of(file);
                _decrypt_ab_header(file, out int offset);
                ReadOnlySpan<byte> container = file.AsSpan(offset);
                stamp.Crc = Crc32.Compute(container);
                if (Store(container, stamp)) _ab = AssetBundle.LoadFromFile(_cacheFilePath, 0, stamp.Crc);
                // A full disk is no reason not to start.
                if (_ab == null) _ab = AssetBundle.LoadFromMemory(container);
            }
            _hasFailed = _ab == null;
            if (_hasFailed) DropCached();
        }

        /// <summary>Makes the bytes from the offset on a bundle that the engine opens; false when they were one already, or are none.</summary>
        internal static bool _decrypt_ab_header(Span<byte> file, out int offset)
        {
            offset = StoredBundle.FindStart(file);
            return StoredBundle.Reveal(file[offset..]);
        }
    }
}
