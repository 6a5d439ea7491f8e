using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>One user's hold on an asset of the cache. Dispose it to let go.</summary>
public interface IAssetHandle : IRefable, IDisposable
{
    /// <summary>Empty while the asset loads, and when that failed.</summary>
    HandleRef<AssetObject> asset { get; }
    bool isLoading { get; }
    uint id { get; }
    AssetTag tag { get; }
    /// <summary>The size of a picture, known before it is loaded.</summary>
    ImageInfo? imageSize { get; }
    string managerKey { get; }
    /// <summary>Milliseconds in the cache, or -1.</summary>
    int livedTime { get; }
    string name { get; }

    /// <summary>Counts as a use.</summary>
    bool Touch();

    T? As<T>() where T : EngineObject => asset.refvalue?.obj as T;
    bool Is<T>() where T : EngineObject => asset.refvalue?.obj is T;
}

public static class AssetHandleHelper
{
    /// <summary>Lets go of the asset, if the handle still holds one.</summary>
    public static void Free(HandleRef<IAssetHandle> handle) => handle.refvalue?.Dispose();
}

/// <summary>A handle on an asset that no cache keeps: its record ends with it.</summary>
public sealed class SimpleAssetHandle : IAssetHandle
{
    static uint s_idGen = 1;

    HandleRef<AssetObject> _asset;

    static SimpleAssetHandle() => SimplePool<SimpleAssetHandle>.CreateInstance = static () => new SimpleAssetHandle();

    public HandleRef<AssetObject> asset { get => _asset; set => _asset = value; }
    public bool isLoading { get; set; }
    public uint id { get; private set; }
    public AssetTag tag { get; private set; }
    public ImageInfo? imageSize { get; private set; }
    public string managerKey => "";
    public int livedTime => -1;
    public string name => _asset.refvalue?.loadPath ?? "";

    public bool Touch() => true;
    public ID64 GetRefID() => new(id);

    public static SimpleAssetHandle New(HandleRef<AssetObject> asset, AssetTag tag, string assetPath, bool isLoading)
    {
        SimpleAssetHandle handle = SimplePool<SimpleAssetHandle>.sharedInstance.Allocate();
        (handle._asset, handle.id, handle.tag, handle.isLoading) = (asset, s_idGen++, tag, isLoading);
        handle.imageSize = (tag & AssetTag.Image2d) != 0 ? ImageInfo.GetImageInfo(assetPath) : null;
        return handle;
    }

    public void Dispose()
    {
        if (id == 0) return;
        _asset.refvalue?.UnloadWeak();
        AssetObject.Delete(ref _asset);
        (id, tag, imageSize, isLoading) = (0, AssetTag.None, null, false);
        SimpleAssetHandle? own = this;
        SimplePool<SimpleAssetHandle>.sharedInstance.Free(ref own);
    }
}
