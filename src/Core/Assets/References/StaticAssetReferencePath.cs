using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>An asset that a component names, loaded at the first use. A failed load is only tried again after a close or a clear.</summary>
public sealed class StaticAssetReferencePath
{
    const int Closed = 0, Opened = 1, Tried = 2;

    static Func<AssetReferencePath, Dataset?, HandleRef<AssetReference>>? s_loader;

    public AssetReferencePath path;
    /// <summary>The asset outlives this reference.</summary>
    public bool releaseWithoutDeepUnload;
    HandleRef<AssetReference> _handle;
    int _status;

    /// <summary>The loader of the game's code, looked up at the first use.</summary>
    public static Func<AssetReferencePath, Dataset?, HandleRef<AssetReference>>? loader =>
        s_loader ??= Utils.RflxGetValue("Morvek.Core.GlobalAssetCache", "defaultLoader", "Assembly-Host")
            as Func<AssetReferencePath, Dataset?, HandleRef<AssetReference>>;

    public int status => _status;
    public HandleRef<AssetReference> handle => _handle;
    public EngineObject? asset => Get(null);

    public bool Open()
    {
        if (_status != Closed) return false;
        _status = Opened;
        return true;
    }

    public void Close()
    {
        if (_status == Closed) return;
        _status = Closed;
        AssetLoader.ReleaseAssetHandle(ref _handle);
    }

    public EngineObject? Get(Dataset? extraParams)
    {
        if (_status == Opened && _handle.IsNull() && !string.IsNullOrEmpty(path.fullPath) && loader is { } load)
        {
            _status = Tried;
            if (string.IsNullOrEmpty(path.assetType)) Complete();
            if (AssetReferencePath.GetAssetType(path.assetType) == null)
                ULogFile.Shared.instance.LogError("'{0}' is not loaded: there is no type '{1}'", path.fullPath, path.assetType);
            _handle = Utils.PRCall(load, path, extraParams, default);
            if (releaseWithoutDeepUnload) _handle.refvalue?.asset?.Discard();
        }
        if (_handle.refvalue is not { } reference) return null;
        return reference.subAsset != null ? reference.subAsset : reference.asset?.obj;
    }

    /// <summary>Scenes may give no more than where the asset lies.</summary>
    void Complete()
    {
        if (path.loaderType == LoaderType.Default && string.IsNullOrEmpty(path.path)) AssetReferencePath.UpdateInternalProps(ref path);
        path.assetType = AssetPaths.GetTypeFromAssetType(AssetPaths.ClassifyAsset(path.fullPath)).FullName;
    }

    /// <summary>Releases the asset and clears its path. The next one that it gets is loaded.</summary>
    public void Clear()
    {
        AssetLoader.ReleaseAssetHandle(ref _handle);
        path = default;
        if (_status == Tried) _status = Opened;
    }
}

/// <summary>Keeps an asset's name on an object, and the asset as long as that lives.</summary>
public sealed class StaticAssetReferenceStorage : Behaviour
{
    public StaticAssetReferencePath assetReference = new();

    public AssetReferencePath path => assetReference.path;
    public StaticAssetReferencePath asset => assetReference;

    void Awake() => assetReference.Open();
    void OnDestroy() => assetReference.Close();
}
