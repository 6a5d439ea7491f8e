using System;

namespace Engine;

/// <summary>Opens the answer as a bundle.</summary>
public sealed class BundleDownloadHandler : BufferDownloadHandler
{
    readonly Lazy<BundleContents?> _contents;
    AssetBundle? _bundle;
    bool _isSuccess;
    volatile bool _isWhole;

    public BundleDownloadHandler() => _contents = new Lazy<BundleContents?>(() => AssetBundle.OpenMemory(data));

    /// <summary>Reads the bundle's directory as soon as the transfer ends; otherwise when it is first asked for.</summary>
    public bool autoLoadAssetBundle { get; set; } = true;

    /// <summary>Null before the end of the transfer, and when the answer is no bundle. The caller unloads it.</summary>
    public AssetBundle? assetBundle
    {
        get
        {
            if (_bundle is null && _isWhole && _contents.Value is { } contents) _bundle = new AssetBundle(contents);
            return _bundle;
        }
    }

    internal override void Begin(bool isSuccess, long length)
    {
        _isSuccess = isSuccess;
        base.Begin(isSuccess, length);
    }

    internal override void End()
    {
        if (!_isSuccess) return;
        if (autoLoadAssetBundle) _ = _contents.Value;
        _isWhole = true;
    }
}
