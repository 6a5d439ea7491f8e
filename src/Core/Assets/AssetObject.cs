using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Stands for one loaded asset, and holds its bundle open. Pooled: keep a handle, which reads as none once the record was deleted.
/// </summary>
public sealed partial class AssetObject : IRefable
{
    static ID64Generator s_idGen;
    static bool _debugTracing = true;

    /// <summary>May add a text to the call stack that a record keeps.</summary>
    public static Func<string, string?>? _ParseCallstackExtraInfo;

    ID64 m_id;
    EngineObject[]? m_objs;
    EngineObject? m_obj;
    Type? m_loadType;
    AssetLoadFlag m_loadFlags;
    string m_loadPath = "";
    string? m_loadCallStack;
    AssetBundleRef m_ref;
    Owner m_owner;

    static AssetObject()
    {
        SimplePool<AssetObject>.CreateInstance = static () => new AssetObject();
        SimplePool<AssetObject>.DtorFunc = static record => record.Clear();
    }

    /// <summary>Whether records keep the call stack of their load while the console log is on.</summary>
    public static bool debugTracing
    {
        get => _debugTracing;
        set
        {
            if (_debugTracing != value) ULogFile.Shared.instance.Log("AssetLoader.debugTracing = {0}", value);
            _debugTracing = value;
        }
    }

    public EngineObject? obj => m_obj;
    public EngineObject[]? objs => m_objs;
    public Type? type => m_loadType;
    public AssetLoadFlag loadFlags => m_loadFlags;
    public string loadPath => m_loadPath;
    public string loadCallStack => m_loadCallStack ?? "";
    public Owner owner => m_owner;
    public bool hasOwner => m_owner.id != Owner.ScopeId.None;

    public ID64 GetRefID() => m_id;

    public static HandleRef<AssetObject> New(
        EngineObject? obj, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null, string? fullAssetPath = null) =>
        Take(obj, null, loadPath, loadType, flags, bundle, callStack);

    public static HandleRef<AssetObject> New(
        EngineObject[]? objs, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null, string? fullAssetPath = null) =>
        Take(objs is { Length: > 0 } ? objs[0] : null, objs, loadPath, loadType, flags, bundle, callStack);

    /// <summary>Unloads the asset and clears the caller's handle, whether it still stands for a record or not.</summary>
    public static void Delete(ref HandleRef<AssetObject> handle)
    {
        AssetObject? record = handle;
        handle.Reset();
        SimplePool<AssetObject>.sharedInstance.Free(ref record);
    }

    public static string AppendExtraStackInfo(string callStack) =>
        _ParseCallstackExtraInfo?.Invoke(callStack) is { Length: > 0 } extra ? $"{callStack}{Environment.NewLine}[Extra]{Environment.NewLine}{extra}" : callStack;

    /// <summary>The object itself, or the one of that name among several.</summary>
    public EngineObject? FindObject(string? name, Type? type)
    {
        if (name == null) return null;
        foreach (EngineObject candidate in m_objs ?? (m_obj != null ? [m_obj] : []))
        {
            if (candidate != null && candidate.name == name && (type == null || type.IsInstanceOfType(candidate))) return candidate;
        }
        return null;
    }

    /// <summary>Gives back the bundle but leaves the objects alone, which somebody may still show.</summary>
    public void UnloadWeak() => Unload(withObjects: false);

    static HandleRef<AssetObject> Take(EngineObject? obj, EngineObject[]? objs, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle, string? callStack)
    {
        AssetObject record = SimplePool<AssetObject>.sharedInstance.Allocate();
        if (callStack == null && _debugTracing && UDebug.enabled) callStack = UDebug.GetCallStack(4);
        record.m_loadCallStack = callStack == null ? null : AppendExtraStackInfo(callStack);
        (record.m_id, record.m_obj, record.m_objs) = (s_idGen.GenerateUUID(), obj, objs);
        (record.m_loadPath, record.m_loadType, record.m_loadFlags) = (loadPath ?? "", loadType ?? obj?.GetType(), flags);
        record.m_ref = bundle ?? default;
        record.TakeBundle();
        return record;
    }

    void TakeBundle()
    {
        if (m_ref.owner.IsNull()) return;
        ABMApi.FP_RefBundle take = m_ref.vtable?.addRef ?? ABMApi.RefBundle;
        m_ref.hash = take(m_ref.guid, m_ref.depGuids, m_ref.flags, m_ref.depFlags, m_loadPath);
    }

    void Unload(bool withObjects)
    {
        if (withObjects) UnloadObjects();
        (m_obj, m_objs) = (null, null);
        if (m_ref.hash != 0 && !m_ref.owner.IsNull())
        {
            ABMApi.FP_UnrefBundle giveBack = m_ref.vtable?.decRef ?? ABMApi.UnrefBundle;
            giveBack(m_ref.guid, m_ref.depGuids, m_ref.flags, m_ref.depFlags, m_ref.hash, m_loadPath);
        }
        m_ref.Reset();
    }

    /// <summary>Templates stay: objects made from them share their parts.</summary>
    void UnloadObjects()
    {
        foreach (EngineObject asset in m_objs ?? (m_obj != null ? [m_obj] : []))
        {
            if (asset != null && asset is not (GameObject or Component)) Resources.UnloadAsset(asset);
        }
    }

    void Clear()
    {
        Unload(withObjects: true);
        (m_id, m_loadType, m_loadFlags, m_loadPath, m_loadCallStack, m_owner) = (default, null, default, "", null, default);
    }
}
