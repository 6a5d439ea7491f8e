using System;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Stands for one loaded asset: its objects, how it was loaded, who answers for it, and the bundles that it keeps open. Pooled: keep a handle, which
/// reads as none once the record was deleted.
/// </summary>
public sealed partial class AssetObject : IRefable, IComparable<AssetObject>
{
    static ID64Generator s_idGen;
    static bool _debugTracing = true;
    /// <summary>Above 0, new records are not measured.</summary>
    internal static int s_disableRecording;

    /// <summary>May add a text to the call stack that a record keeps.</summary>
    public static Func<string, string?>? _ParseCallstackExtraInfo;

    /// <summary>Takes the place of freeing the objects; false lets that happen.</summary>
    public static UnloadAssetHook? unloadAssetHook;

    ID64 m_id;
    EngineObject[]? m_objs;
    EngineObject? m_obj;
    Backup m_backup;
    Type? m_loadType;
    AssetLoadFlag m_loadFlags;
    string m_loadPath = "", m_managerPath = "";
    string? m_loadCallStack, m_objName;
    long m_loadTimeMS;
    int m_loadFrame = -1;
    AssetBundleRef m_ref;
    AssetMemoryRecord? m_memoryRecord;
    (Action<object?>? onDestroy, object? context) m_dtor;
    AssetObjectNames? m_names;
    Owner m_owner;
    bool m_discarded;

    static AssetObject()
    {
        SimplePool<AssetObject>.CreateInstance = static () => new AssetObject();
        SimplePool<AssetObject>.DtorFunc = static record => record.Retire();
        // The hooks of its pool.
        RuntimeHelpers.RunClassConstructor(typeof(AssetMemoryRecord).TypeHandle);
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

    /// <summary>The first one of several.</summary>
    public EngineObject? obj => m_obj;
    public EngineObject[]? objs => m_objs;
    public bool isArray => m_objs is { Length: > 0 };
    public bool isGameObject => m_obj is GameObject && m_obj != null;
    public Type? type => m_loadType;
    public AssetLoadFlag loadFlags => m_loadFlags;
    public string loadPath => m_loadPath;
    public string loadCallStack => m_loadCallStack ?? "";
    public long loadTimeMS => m_loadTimeMS;
    public int loadFrame => m_loadFrame;
    public long lifeTimeMS => m_loadTimeMS == 0 ? -1 : Utils.GetSystemTicksMS64() - m_loadTimeMS;
    public string name => m_obj == null ? "" : m_objName ??= m_obj.name;
    public Owner owner => m_owner;
    public bool hasOwner => m_owner.id != Owner.ScopeId.None;
    /// <summary>-1 for a record that was not measured.</summary>
    public int memoryUsedSize => m_memoryRecord?.memoryUsedSize ?? -1;
    /// <summary>Empty once the cache of its bundles was closed.</summary>
    public AssetBundleRef abRef => m_ref.owner.IsNull() ? default : m_ref;

    /// <summary>By which name a cache knows the record. Set once.</summary>
    public string managerKey
    {
        get => m_managerPath;
        set => m_managerPath = m_managerPath.Length == 0 && !string.IsNullOrEmpty(value) ? value : m_managerPath;
    }

    public bool isManaged => m_managerPath.Length > 0;

    public ID64 GetRefID() => m_id;

    public static HandleRef<AssetObject> New(
        EngineObject? obj, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null, string? fullAssetPath = null) =>
        Take(obj, null, loadPath, loadType, flags, bundle, callStack, fullAssetPath, default);

    /// <summary>Puts a short array into the order of its names.</summary>
    public static HandleRef<AssetObject> New(
        EngineObject[]? objs, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null, string? fullAssetPath = null) =>
        Take(objs is { Length: > 0 } ? objs[0] : null, objs ?? [], loadPath, loadType, flags, bundle, callStack, fullAssetPath, default);

    /// <summary>The object is somebody else's: it outlives the record.</summary>
    public static HandleRef<AssetObject> NewWithoutUnload(
        EngineObject? obj, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null, string? fullAssetPath = null)
    {
        HandleRef<AssetObject> handle = New(obj, loadPath, loadType, flags, bundle, callStack, fullAssetPath);
        handle.refvalue!.m_dtor = (LetGo, handle.refvalue);
        return handle;
    }

    /// <summary>A record of an object that the program made itself.</summary>
    /// <param name="destroyer">Ends the object; without one it is destroyed.</param>
    internal static HandleRef<AssetObject> NewInstance(GameObject made, string path, AssetBundleRef? bundle, Action<GameObject?>? destroyer)
    {
        s_disableRecording++;
        try
        {
            Action<object?> onDestroy = destroyer != null ? target => destroyer(target as GameObject) : static target => EngineObject.DestroyImmediate(target as GameObject);
            return Take(made, null, path, typeof(GameObject), AssetLoadFlag.None, bundle, null, null, (onDestroy, made));
        }
        finally
        {
            s_disableRecording--;
        }
    }

    /// <summary>Gives a record its object later. False, and nothing changes, when it has one or would need two ways to end it.</summary>
    public static bool PostAttachAsset(HandleRef<AssetObject> handle, EngineObject? obj, Type? loadType, Action<object?>? onDestroy, object? ctx, bool withoutUnload)
    {
        if (handle.refvalue is not { } record || record.m_obj != null || onDestroy != null && record.m_dtor.onDestroy != null) return false;
        (record.m_obj, record.m_loadType) = (obj, loadType ?? obj?.GetType());
        if (withoutUnload) record.m_dtor = (_ => { LetGo(record); onDestroy?.Invoke(ctx); }, null);
        else if (onDestroy != null) record.m_dtor = (onDestroy, ctx);
        return true;
    }

    /// <summary>Unloads the asset and clears the caller's handle, whether it still stands for a record or not.</summary>
    public static void Delete(ref HandleRef<AssetObject> handle)
    {
        AssetObject? record = handle;
        handle.Reset();
        SimplePool<AssetObject>.sharedInstance.Free(ref record);
    }

    public (bool changed, Owner previous) SetOwner((Owner.ScopeId id, int level) scope, object? owner)
    {
        Owner previous = m_owner;
        if (scope.level <= previous.level) return (false, previous);
        m_owner = new Owner(scope.id, scope.level, owner);
        return (true, previous);
    }

    public bool IsOwnedBy((Owner.ScopeId id, int level) scope, object? owner) => m_owner.id == scope.id && m_owner.level == scope.level && ReferenceEquals(m_owner.obj, owner);

    public static string AppendExtraStackInfo(string callStack) =>
        _ParseCallstackExtraInfo?.Invoke(callStack) is { Length: > 0 } extra ? $"{callStack}{Environment.NewLine}[Extra]{Environment.NewLine}{extra}" : callStack;

    /// <summary>The object itself, or the one of that name among several.</summary>
    public EngineObject? FindObject(string? name, Type? type)
    {
        if (name == null) return null;
        if (m_names != null) return m_names.Find(m_objs!, name, type);
        return m_obj != null && this.name == name && (type == null || type.IsInstanceOfType(m_obj)) ? m_obj : null;
    }

    public string GetNameOfObjects(int index) => m_names?[index] ?? (index == 0 ? name : "");

    /// <summary>For lists that people read: scenes first, then by type, name and size.</summary>
    public int CompareTo(AssetObject? other)
    {
        if (other == null) return 1;
        int order = (other.m_loadType == typeof(AssetLoader.Level)).CompareTo(m_loadType == typeof(AssetLoader.Level));
        if (order == 0) order = string.CompareOrdinal(m_loadType?.Name ?? "", other.m_loadType?.Name ?? "");
        if (order == 0) order = string.CompareOrdinal(name, other.name);
        if (order == 0) order = Math.Max(memoryUsedSize, 0).CompareTo(Math.Max(other.memoryUsedSize, 0));
        if (order == 0) order = string.CompareOrdinal(m_loadPath, other.m_loadPath);
        return order != 0 ? order : m_loadTimeMS.CompareTo(other.m_loadTimeMS);
    }

    static HandleRef<AssetObject> Take(
        EngineObject? obj, EngineObject[]? objs, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle, string? callStack, string? fullAssetPath,
        (Action<object?>?, object?) dtor)
    {
        AssetObject record = SimplePool<AssetObject>.sharedInstance.Allocate();
        if (callStack == null && _debugTracing && UDebug.enabled) callStack = UDebug.GetCallStack(4);
        record.m_loadCallStack = callStack == null ? null : AppendExtraStackInfo(callStack);
        (record.m_id, record.m_obj, record.m_objs, record.m_dtor) = (s_idGen.GenerateUUID(), obj, objs, dtor);
        (record.m_loadPath, record.m_loadType, record.m_loadFlags) = (loadPath ?? "", loadType ?? (obj != null ? obj.GetType() : null), flags);
        (record.m_loadFrame, record.m_loadTimeMS, record.m_ref) = (Time.frameCount, Utils.GetSystemTicksMS64(), bundle ?? default);
        if (objs is { Length: > 1 }) record.m_names = AssetObjectNames.Of(objs, record.m_loadPath, loadType);
        Utils.PCall(record.TakeBundles);
        Utils.PCall(record.Measure, fullAssetPath);
        if (AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.RecordAssetObject(record);
        record.Replace();
        return record;
    }

    void TakeBundles()
    {
        if (m_ref.owner.IsNull()) return;
        ABMApi.FP_RefBundle take = m_ref.vtable?.addRef ?? ABMApi.RefBundle;
        m_ref.hash = take(m_ref.guid, m_ref.depGuids, (int)m_ref.flags, m_ref.depFlags, m_loadPath);
    }

    void Measure(string? fullAssetPath)
    {
        if (s_disableRecording > 0 || !AssetMemoryRecord.profilerEnabled) return;
        string path = string.IsNullOrEmpty(fullAssetPath) ? m_loadPath : fullAssetPath;
        if (m_obj == null && path.Length == 0) return;
        m_memoryRecord = SimplePool<AssetMemoryRecord>.sharedInstance.Allocate();
        m_memoryRecord.Collect(path, m_obj, m_objs);
    }

    /// <summary>Whoever installed a backup may put other objects in the place of these.</summary>
    void Replace()
    {
        if (Backup.ctor == null) return;
        m_backup = Utils.PRCall(Backup.ctor, m_obj, m_objs, default);
        if (m_backup.flags == 0 || m_backup.srcObj == null && m_backup.srcObjs == null || m_backup.obj == null && m_backup.objs == null) return;
        (m_obj, m_objs) = (m_backup.obj != null ? m_backup.obj : m_backup.objs is [var first, ..] ? first : null, m_backup.objs);
    }

    static void LetGo(object? record)
    {
        var own = (AssetObject)record!;
        (own.m_obj, own.m_objs) = (null, null);
    }

    void Retire()
    {
        if (AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.RemoveAssetObject(this);
        UnloadInternal(!m_discarded);
        (m_id, m_loadType, m_loadFlags, m_loadPath, m_managerPath, m_loadCallStack) = (default, null, default, "", "", null);
        (m_loadTimeMS, m_loadFrame, m_owner, m_discarded) = (0, -1, default, false);
    }

    /// <summary>What <see cref="Backup.ctor"/> put in the place of a record's objects.</summary>
    public struct Backup
    {
        public static Func<EngineObject?, EngineObject[]?, Backup>? ctor;
        public static Action_ByRef<Backup>? dtor;

        /// <summary>0: nothing was replaced.</summary>
        public int flags;
        public EngineObject? obj, srcObj;
        public EngineObject[]? objs, srcObjs;
    }

    public delegate bool UnloadAssetHook(EngineObject? obj, EngineObject[]? objs, ref Backup backup, bool deep);

    /// <summary>Gives back the bundle but leaves the objects alone, which somebody may still show.</summary>
    public void UnloadWeak() => UnloadInternal(false);

    /// <summary>The objects outlive this record.</summary>
    public void Discard() => m_discarded = true;

    /// <summary>Gives back all that the record holds. Its handles live on until it is deleted.</summary>
    /// <param name="deep">Frees the memory of the objects.</param>
    public void UnloadInternal(bool deep)
    {
        if (m_id == ID64.Zero) return;
        (Action<object?>? onDestroy, object? context) = m_dtor;
        m_dtor = default;
        Utils.PCall(onDestroy, context);
        if (!IsUnloadedByHook(deep) && deep) Utils.PCall(FreeObjects);
        try
        {
            Backup.dtor?.Invoke(ref m_backup);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        (m_obj, m_objs, m_backup, m_objName, m_names) = (null, null, default, null, null);
        Utils.PCall(GiveBackBundles);
        SimplePool<AssetMemoryRecord>.sharedInstance.Free(ref m_memoryRecord);
    }

    bool IsUnloadedByHook(bool deep)
    {
        try
        {
            return unloadAssetHook?.Invoke(m_obj, m_objs, ref m_backup, deep) ?? false;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    /// <summary>Templates and data stay: what was made from them shares their parts.</summary>
    void FreeObjects()
    {
        if (m_objs == null)
        {
            if (m_obj is not (GameObject or DataAsset)) Resources.UnloadAsset(m_obj);
            return;
        }
        using GlobalHashSet<Texture> textures = GlobalHashSet<Texture>.Get();
        foreach (EngineObject asset in m_objs)
        {
            if (asset == null || asset is GameObject or DataAsset) continue;
            if (asset is Sprite { texture: { } texture } && texture != null) textures.Add(texture);
            Resources.UnloadAsset(asset);
        }
        foreach (Texture texture in textures) Resources.UnloadAsset(texture);
    }

    /// <summary>A cache that was closed meanwhile has forgotten its references; a new one must not be asked to give them back.</summary>
    void GiveBackBundles()
    {
        if (m_ref.hash != 0 && !m_ref.owner.IsNull())
        {
            ABMApi.FP_UnrefBundle giveBack = m_ref.vtable?.decRef ?? ABMApi.UnrefBundle;
            giveBack(m_ref.guid, m_ref.depGuids, (int)m_ref.flags, m_ref.depFlags, m_ref.hash, m_loadPath);
        }
        m_ref.Reset();
    }
}
