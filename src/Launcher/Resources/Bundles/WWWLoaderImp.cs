using System;
using System.IO;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Morvek.Base;
using Morvek.Core.Net;

namespace Launcher;

/// <summary>
/// Gets one file of the folder of default bundles. A bundle is fetched once and then opened from the device's own copy; when that proves
/// to be damaged, it is fetched again: wait until <see cref="isDone"/> holds after asking for the bundle.
/// </summary>
public sealed class WWWLoaderImp : CustomYieldInstruction, IDisposable
{
    const string BundleExtension = ".ab";

    readonly string _url, _name, _cacheFilePath;
    readonly BundleInfoList.Info _published;
    WebRequest? _www;
    /// <summary>The worker thread's task that writes the copy of a fetched bundle; true when the copy can be opened.</summary>
    Task<bool>? _keeping;
    /// <summary>Where the bundle begins in the fetched bytes.</summary>
    int _offset;
    AssetBundle? _ab;
    bool _useCacheFile, _hasFailed;

    /// <param name="published">What the list of bundles says about the file, if anything.</param>
    public WWWLoaderImp(string url, BundleInfoList.Info published = default)
    {
        (_url, _published) = (url, published);
        _name = url[(url.LastIndexOf('/') + 1)..];
        _cacheFilePath = _name.EndsWith(BundleExtension, StringComparison.Ordinal) ? $"{BundleCopies.EnsureROOT()}/{_name}" : "";
        _useCacheFile = File.Exists(_cacheFilePath) && BundleCopies.Stamp.Read(_cacheFilePath).IsOf(published);
        if (!_useCacheFile) StartFetch();
    }

    public string url => _url;
    public bool isDone => _useCacheFile || _www == null || (_www.isDone && (_cacheFilePath.Length == 0 || _keeping is { IsCompleted: true }));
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

    /// <summary>Holds the frame until a file of this device is there. False while one is on its way from elsewhere.</summary>
    public bool WaitUntilDoneIfPossible()
    {
        if (isDone) return true;
        if (!_url.StartsWith("file://", StringComparison.OrdinalIgnoreCase))
        {
            Debug.LogError(
                "You are trying to load data from a www stream which has not completed the download yet.\n" +
                "You need to yield the download or wait until isDone returns true.");
            return false;
        }
        SpinWait.SpinUntil(() => _www!.isDone);
        StartKeeping();
        SpinWait.SpinUntil(() => isDone);
        return true;
    }

    public void Dispose()
    {
        _www?.Dispose();
        _www = null;
    }

    void StartFetch()
    {
        _www = SimpleDownloader.WebRequest(_url, ResourceRequests.SuggestTimeout(_published.size));
        ResourceRequests.Request(_www, 0, true).completed += _ => StartKeeping();
    }

    void StartKeeping()
    {
        if (_cacheFilePath.Length > 0 && _www is { } request) _keeping ??= Task.Run(() => Keep(request));
    }

    void OpenCached()
    {
        using var scope = new FunctionCallStackScope(_cacheFilePath);
        // A second game that starts in the same folder may have cleared it meanwhile.
        if (File.Exists(_cacheFilePath)) _ab = AssetBundle.LoadFromFile(_cacheFilePath, 0, BundleCopies.Stamp.Read(_cacheFilePath).Crc);
        if (_ab != null) return;
        ULogFile.Shared.instance.LogWarning("The copy of bundle '{0}' is damaged; it is fetched again.", _name);
        BundleCopies.Delete(_cacheFilePath);
        _useCacheFile = false;
        StartFetch();
    }

    void OpenFetched()
    {
        using var scope = new FunctionCallStackScope(_url);
        if (error.Length == 0 && bytes.Length > 0)
        {
            if (_keeping is { Result: true } && File.Exists(_cacheFilePath)) _ab = AssetBundle.LoadFromFile(_cacheFilePath);
            // A full disk is no reason not to start.
            if (_ab == null) _ab = AssetBundle.LoadFromMemory(bytes.AsSpan(_offset));
        }
        _hasFailed = _ab == null;
        if (_hasFailed && _cacheFilePath.Length > 0) BundleCopies.Delete(_cacheFilePath);
    }

    /// <summary>Makes a plain bundle of what was fetched, and a copy of it for the next start.</summary>
    bool Keep(WebRequest request)
    {
        if (request.result != WebRequestResult.Success || request.downloadHandler!.data is not { Length: > 0 } file) return false;
        BundleCopies.Stamp stamp = BundleCopies.Stamp.Of(file);
        _decrypt_ab_header(file, out _offset);
        ReadOnlyMemory<byte> container = file.AsMemory(_offset);
        stamp.Crc = Crc32.Compute(container.Span);
        if (!BundleCopies.WriteFile(_cacheFilePath, container) || !stamp.Write(_cacheFilePath)) return false;
        Utils.PCall(BundleCopies.DeleteOlder, _cacheFilePath);
        return true;
    }

    /// <summary>Decodes the bundle that begins at the offset; false when it is a plain one already, or no bundle.</summary>
    internal static bool _decrypt_ab_header(Span<byte> file, out int offset)
    {
        offset = StoredBundle.FindStart(file);
        return StoredBundle.Reveal(file[offset..]);
    }
}
