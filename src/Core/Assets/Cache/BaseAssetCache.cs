using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Turns paths into handles on loaded assets. This one keeps nothing: each request loads anew.</summary>
public class BaseAssetCache
{
    public delegate HandleRef<AssetObject> LoadFunc(string filePath, Type? type, AssetLoadFlag flags);
    public delegate ID64 LoadAsyncFunc(
        string filePath, Action<HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetLoadFlag flags, EnginePriority? priority);
    public delegate bool ExistsFunc(string filePath, Type? type);

    protected LoadFunc? m_loadFunc { get; private set; }
    protected LoadAsyncFunc? m_loadAsyncFunc { get; private set; }
    protected ExistsFunc? m_existsFunc { get; private set; }

    public virtual int Count => 0;

    public void SetLoader(LoadFunc? load, LoadAsyncFunc? loadAsync, ExistsFunc? exists) =>
        (m_loadFunc, m_loadAsyncFunc, m_existsFunc) = (load, loadAsync, exists);
    public bool Exists(string filePath, Type? type) => m_existsFunc?.Invoke(filePath, type) ?? false;

    public virtual void Initialize() { }
    public virtual void Uninitialize() { }
    public virtual void Clear() { }
    public virtual void Sweep(bool force) { }
    /// <summary>Keeps an asset in the cache also while nobody uses it. Calls are counted.</summary>
    public virtual bool SetImmortal(string assetPath, bool enable) => true;
    public virtual void Dump() { }
    public virtual int GetAllCollectableAssets(List<DataCacheItem<string, HandleRef<AssetObject>>> list) => 0;
    public virtual bool Remove(string key) => false;
    /// <summary>Discards all assets of the cache: nobody gets them any more, and each is unloaded with its last user.</summary>
    public virtual int DiscardAll() => 0;

    public virtual HandleRef<IAssetHandle> Load(string assetPath, Type? type, AssetTag tag, AssetLoadFlag flags) =>
        m_loadFunc == null ? default : Wrap(SimpleAssetHandle.New(m_loadFunc(assetPath, type, flags), tag, assetPath, false));

    /// <param name="done">Gets the handle's number, the record and the context. Not called once the handle was disposed.</param>
    public virtual HandleRef<IAssetHandle> LoadAsync(
        string assetPath, Action<uint, HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetTag tag, AssetLoadFlag flags,
        EnginePriority? priority = null)
    {
        if (m_loadAsyncFunc == null) return default;
        SimpleAssetHandle handle = SimpleAssetHandle.New(default, tag, assetPath, true);
        uint id = handle.id;
        m_loadAsyncFunc(assetPath, (asset, context) =>
        {
            if (handle.id == id)
            {
                (handle.asset, handle.isLoading) = (asset, false);
                done?.Invoke(id, asset, context);
                return;
            }
            asset.refvalue?.UnloadWeak();
            AssetObject.Delete(ref asset);
        }, context, type, flags, priority);
        return Wrap(handle);
    }

    static HandleRef<IAssetHandle> Wrap(SimpleAssetHandle handle) => HandleRefExtensions.MakeRef<IAssetHandle>(handle);
}
