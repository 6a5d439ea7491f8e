/*
 * Gives one requester a counted hold on a shared AssetItem. New adds a user to the item; Dispose,
 * or the finalizer by way of the main thread, takes it away through LetGo. The asset and loading
 * state are read from the item at the time of asking, so they change when its load ends.
 */
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>One user's hold on an asset of the cache. Pooled: it ends with <see cref="Dispose"/>.</summary>
sealed class AssetHandle : IAssetHandle
{
    /// <summary>
    /// Starts at 1 because id 0 marks a handle that holds nothing. Ids must rise: AssetItem.Answer
    /// draws one to leave out callbacks added after it began.
    /// </summary>
    static uint s_idGen = 1;

    HandleRef<AssetItem> _ref;

    static AssetHandle() => SimplePool<AssetHandle>.CreateInstance = static () => new AssetHandle();

    /// <summary>For a handle that was never disposed: releases the asset on the main thread.</summary>
    ~AssetHandle()
    {
        if (id == 0 || !MainDispatcher.Exists) return;
        (HandleRef<AssetItem> item, uint request) = (_ref, id);
        // Captures the copied values, not the handle that is being finalized.
        MainDispatcher.Queue(() => LetGo(item, request));
    }

    public uint id { get; private set; }
    public AssetTag tag { get; private set; }
    public HandleRef<AssetObject> asset => _ref.refvalue?.asset ?? default;
    public bool isLoading => _ref.refvalue?.isLoading ?? false;
    public ImageInfo? imageSize => _ref.refvalue?.imageSize;
    public string managerKey => _ref.refvalue?.key ?? "";
    public string name => asset.refvalue?.name ?? "";

    /// <summary>
    /// -1 when the item or its cache can't be reached, as after DiscardAll.
    /// </summary>
    public int livedTime => _ref.refvalue is { } item && item.owner.refvalue?.Get<DataCache<string, AssetItem>>() is { } cache
        && cache.TryGetValueInfo(item.key, out DataCache<string, AssetItem>.DataCacheItem info) ? info.livedTime : -1;

    public ID64 GetRefID() => new(id);
    public bool Touch() => _ref.refvalue?.Touch() ?? false;

    internal static uint GenId() => s_idGen++;

    internal static HandleRef<IAssetHandle> New(AssetItem item, uint id, AssetTag tag)
    {
        AssetHandle handle = SimplePool<AssetHandle>.sharedInstance.Allocate();
        item.AddRef();
        item.tag |= tag;
        (handle._ref, handle.id, handle.tag) = (item, id, tag);
        return HandleRefExtensions.MakeRef<IAssetHandle>(handle);
    }

    /// <summary>Its callback will not be called any more.</summary>
    public void Dispose()
    {
        if (id == 0) return;
        LetGo(_ref, id);
        (_ref, id, tag) = (default, 0, AssetTag.None);
        AssetHandle? own = this;
        SimplePool<AssetHandle>.sharedInstance.Free(ref own);
    }

    public override string ToString() => managerKey;

    static void LetGo(HandleRef<AssetItem> handle, uint request)
    {
        if (handle.refvalue is not { } item) return;
        // With two users the load goes on after Release; with one, Release cancels it.
        item.StopWaiting(request);
        item.Release();
    }
}
