using System;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Stands for one loaded asset: its objects, how it was loaded, who owns it, and the bundles that it keeps open. Pooled: keep a handle, which
/// reads as none once the record was deleted.
/// </summary>
public sealed partial class AssetObject : IRefable, IComparable<AssetObject>
{
    static ID64Generator s_idGen;
    static bool s_debugTracing = true;
    /// <summary>Above 0, new records are not measured.</summary>
    internal static int s_disableRecording;

    /// <summary>May add a text to the call stack that a record keeps.</summary>
    public static Func<string, string?>? _ParseCallstackExtraInfo;

    /// <summary>Called in place of freeing the objects; they are freed when it returns false.</summary>
    public static UnloadAssetHook? unloadAssetHook;

    ID64 _id;
    EngineObject[]? _objs;
    EngineObject? _obj;
    Backup _backup;
    Type? _loadType;
    AssetLoadFlag _loadFlags;
    string _loadPath = "", _managerPath = "";
    string? _loadCallStack, _objName;
    long _loadTimeMS;
    int _loadFrame = -1;
    AssetBundleRef _ref;
    AssetMemoryRecord? _memoryRecord;
    (Action<object?>? onDestroy, object? context) _dtor;
    AssetObjectNames? _names;
    Owner _owner;
    bool _discarded;

    static AssetObject()
    {
        SimplePool<AssetObject>.CreateInstance = static () => new AssetObject();
        SimplePool<AssetObject>.DtorFunc = static record => record.Retire();
        // Installs the pool hooks of the memory records.
        RuntimeHelpers.RunClassConstructor(typeof(AssetMemoryRecord).TypeHandle);
    }

    /// <summary>Whether records keep the call stack of their load while the console log is on.</summary>
    public static bool debugTracing
    {
        get => s_debugTracing;
        set
        {
            if (s_debugTracing != value) ULogFile.Shared.instance.Log("AssetLoader.debugTracing = {0}", value);
            s_debugTracing = value;
        }
    }

    /// <summary>The object, or the first one of several.</summary>
    public EngineObject? obj => _obj;
    public EngineObject[]? objs => _objs;
    public bool isArray => _objs is { Length: > 0 };
    public bool isGameObject => _obj is GameObject && _obj != null;
    public Type? type => _loadType;
    public AssetLoadFlag loadFlags => _loadFlags;
    public string loadPath => _loadPath;
    public string loadCallStack => _loadCallStack ?? "";
    public long loadTimeMS => _loadTimeMS;
    public int loadFrame => _loadFrame;
    public long lifeTimeMS => _loadTimeMS == 0 ? -1 : Utils.GetSystemTicksMS64() - _loadTimeMS;
    public string name => _obj == null ? "" : _objName ??= _obj.name;
    public Owner owner => _owner;
    public bool hasOwner => _owner.id != Owner.ScopeId.None;
    /// <summary>-1 for a record that was not measured.</summary>
    public int memoryUsedSize => _memoryRecord?.memoryUsedSize ?? -1;
    /// <summary>Empty once the cache of its bundles was closed.</summary>
    public AssetBundleRef abRef => _ref.owner.IsNull() ? default : _ref;

    /// <summary>The key of the record in the cache that keeps it. Set once.</summary>
    public string managerKey
    {
        get => _managerPath;
        set => _managerPath = _managerPath.Length == 0 && !string.IsNullOrEmpty(value) ? value : _managerPath;
    }

    public bool isManaged => _managerPath.Length > 0;

    public ID64 GetRefID() => _id;

    public static HandleRef<AssetObject> New(
        EngineObject? obj, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null,
        string? fullAssetPath = null) =>
        Take(obj, null, loadPath, loadType, flags, bundle, callStack, fullAssetPath, default);

    /// <summary>Puts a short array into the order of its names.</summary>
    public static HandleRef<AssetObject> New(
        EngineObject[]? objs, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null,
        string? fullAssetPath = null) =>
        Take(objs is { Length: > 0 } ? objs[0] : null, objs ?? [], loadPath, loadType, flags, bundle, callStack, fullAssetPath, default);

    /// <summary>Makes a record of an object that belongs to the caller and is not unloaded with the record.</summary>
    public static HandleRef<AssetObject> NewWithoutUnload(
        EngineObject? obj, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle = null, string? callStack = null,
        string? fullAssetPath = null)
    {
        HandleRef<AssetObject> handle = New(obj, loadPath, loadType, flags, bundle, callStack, fullAssetPath);
        handle.refvalue!._dtor = (LetGo, handle.refvalue);
        return handle;
    }

    /// <summary>A record of an object that the program made itself.</summary>
    /// <param name="destroyer">Ends the object; without one it is destroyed.</param>
    internal static HandleRef<AssetObject> NewInstance(GameObject made, string path, AssetBundleRef? bundle, Action<GameObject?>? destroyer)
    {
        s_disableRecording++;
        try
        {
            Action<object?> onDestroy =
                destroyer != null ? target => destroyer(target as GameObject) : static target => EngineObject.DestroyImmediate(target as GameObject);
            return Take(made, null, path, typeof(GameObject), AssetLoadFlag.None, bundle, null, null, (onDestroy, made));
        }
        finally
        {
            s_disableRecording--;
        }
    }

    /// <summary>Gives a record its object later. False, and nothing changes, when it has one or would need two ways to end it.</summary>
    public static bool PostAttachAsset(
        HandleRef<AssetObject> handle, EngineObject? obj, Type? loadType, Action<object?>? onDestroy, object? ctx, bool withoutUnload)
    {
        if (handle.refvalue is not { } record || record._obj != null || onDestroy != null && record._dtor.onDestroy != null) return false;
        (record._obj, record._loadType) = (obj, loadType ?? obj?.GetType());
        if (withoutUnload) record._dtor = (_ => { LetGo(record); onDestroy?.Invoke(ctx); }, null);
        else if (onDestroy != null) record._dtor = (onDestroy, ctx);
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
        Owner previous = _owner;
        if (scope.level <= previous.level) return (false, previous);
        _owner = new Owner(scope.id, scope.level, owner);
        return (true, previous);
    }

    public bool IsOwnedBy((Owner.ScopeId id, int level) scope, object? owner) =>
        _owner.id == scope.id && _owner.level == scope.level && ReferenceEquals(_owner.obj, owner);

    public static string AppendExtraStackInfo(string callStack) =>
        Utils.PRCall(_ParseCallstackExtraInfo, callStack, null) is { Length: > 0 } extra
            ? $"{callStack}{Environment.NewLine}[Extra]{Environment.NewLine}{extra}"
            : callStack;

    /// <summary>The object itself, or the one of that name among several.</summary>
    public EngineObject? FindObject(string? name, Type? type)
    {
        if (name == null) return null;
        if (_names != null) return _names.Find(_objs!, name, type);
        return _obj != null && this.name == name && (type == null || type.IsInstanceOfType(_obj)) ? _obj : null;
    }

    public string GetNameOfObjects(int index) => _names?[index] ?? (index == 0 ? name : "");

    /// <summary>For lists that people read: scenes first, then by type, name and size.</summary>
    public int CompareTo(AssetObject? other)
    {
        if (other == null) return 1;
        int order = (other._loadType == typeof(AssetLoader.Level)).CompareTo(_loadType == typeof(AssetLoader.Level));
        if (order == 0) order = string.CompareOrdinal(_loadType?.Name ?? "", other._loadType?.Name ?? "");
        if (order == 0) order = string.CompareOrdinal(name, other.name);
        if (order == 0) order = Math.Max(memoryUsedSize, 0).CompareTo(Math.Max(other.memoryUsedSize, 0));
        if (order == 0) order = string.CompareOrdinal(_loadPath, other._loadPath);
        return order != 0 ? order : _loadTimeMS.CompareTo(other._loadTimeMS);
    }

    static HandleRef<AssetObject> Take(
        EngineObject? obj, EngineObject[]? objs, string? loadPath, Type? loadType, AssetLoadFlag flags, AssetBundleRef? bundle, string? callStack,
        string? fullAssetPath, (Action<object?>?, object?) dtor)
    {
        AssetObject record = SimplePool<AssetObject>.sharedInstance.Allocate();
        if (callStack == null && s_debugTracing && UDebug.enabled) callStack = UDebug.GetCallStack(4);
        record._loadCallStack = callStack == null ? null : AppendExtraStackInfo(callStack);
        (record._id, record._obj, record._objs, record._dtor) = (s_idGen.GenerateUUID(), obj, objs, dtor);
        (record._loadPath, record._loadType, record._loadFlags) = (loadPath ?? "", loadType ?? (obj != null ? obj.GetType() : null), flags);
        (record._loadFrame, record._loadTimeMS, record._ref) = (Time.frameCount, Utils.GetSystemTicksMS64(), bundle ?? default);
        if (objs is { Length: > 1 }) record._names = AssetObjectNames.Of(objs, record._loadPath, loadType);
        Utils.PCall(record.TakeBundles);
        Utils.PCall(record.Measure, fullAssetPath);
        if (AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.RecordAssetObject(record);
        record.Replace();
        return record;
    }

    void TakeBundles()
    {
        if (_ref.owner.IsNull()) return;
        ABMApi.FP_RefBundle take = _ref.vtable?.addRef ?? ABMApi.RefBundle;
        _ref.hash = take(_ref.guid, _ref.depGuids, (int)_ref.flags, _ref.depFlags, _loadPath);
    }

    void Measure(string? fullAssetPath)
    {
        if (s_disableRecording > 0 || !AssetMemoryRecord.profilerEnabled) return;
        string path = string.IsNullOrEmpty(fullAssetPath) ? _loadPath : fullAssetPath;
        if (_obj == null && path.Length == 0) return;
        _memoryRecord = SimplePool<AssetMemoryRecord>.sharedInstance.Allocate();
        _memoryRecord.Collect(path, _obj, _objs);
    }

    /// <summary>Lets an installed backup function replace the objects.</summary>
    void Replace()
    {
        if (Backup.ctor == null) return;
        _backup = Utils.PRCall(Backup.ctor, _obj, _objs, default);
        if (_backup.flags == 0 || _backup.srcObj == null && _backup.srcObjs == null || _backup.obj == null && _backup.objs == null) return;
        (_obj, _objs) = (_backup.obj != null ? _backup.obj : _backup.objs is [var first, ..] ? first : null, _backup.objs);
    }

    static void LetGo(object? record)
    {
        var own = (AssetObject)record!;
        (own._obj, own._objs) = (null, null);
    }

    void Retire()
    {
        if (AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.RemoveAssetObject(this);
        UnloadInternal(!_discarded);
        (_id, _loadType, _loadFlags, _loadPath, _managerPath, _loadCallStack) = (default, null, default, "", "", null);
        (_loadTimeMS, _loadFrame, _owner, _discarded) = (0, -1, default, false);
    }

    /// <summary>What <see cref="Backup.ctor"/> put in the place of a record's objects.</summary>
    public struct Backup
    {
        public static Func<EngineObject?, EngineObject[]?, Backup>? ctor;
        public static Action_ByRef<Backup>? dtor;

        /// <summary>0 when no object was replaced.</summary>
        public int flags;
        public EngineObject? obj, srcObj;
        public EngineObject[]? objs, srcObjs;
    }

    public delegate bool UnloadAssetHook(EngineObject? obj, EngineObject[]? objs, ref Backup backup, bool deep);

    /// <summary>Releases the bundle and keeps the objects, which may still be in use.</summary>
    public void UnloadWeak() => UnloadInternal(false);

    /// <summary>Keeps the objects when the record is unloaded.</summary>
    public void Discard() => _discarded = true;

    /// <summary>Gives back all that the record holds. Its handles live on until it is deleted.</summary>
    /// <param name="deep">Frees the memory of the objects.</param>
    public void UnloadInternal(bool deep)
    {
        if (_id == ID64.Zero) return;
        (Action<object?>? onDestroy, object? context) = _dtor;
        _dtor = default;
        Utils.PCall(onDestroy, context);
        if (!IsUnloadedByHook(deep) && deep) Utils.PCall(FreeObjects);
        try
        {
            Backup.dtor?.Invoke(ref _backup);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        (_obj, _objs, _backup, _objName, _names) = (null, null, default, null, null);
        Utils.PCall(GiveBackBundles);
        SimplePool<AssetMemoryRecord>.sharedInstance.Free(ref _memoryRecord);
    }

    bool IsUnloadedByHook(bool deep)
    {
        try
        {
            return unloadAssetHook?.Invoke(_obj, _objs, ref _backup, deep) ?? false;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    /// <summary>Frees the objects, except templates and data, whose parts are shared by their instances.</summary>
    void FreeObjects()
    {
        if (_objs == null)
        {
            if (_obj is not (GameObject or DataAsset)) Resources.UnloadAsset(_obj);
            return;
        }
        using GlobalHashSet<Texture> textures = GlobalHashSet<Texture>.Get();
        foreach (EngineObject asset in _objs)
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
        if (_ref.hash != 0 && !_ref.owner.IsNull())
        {
            ABMApi.FP_UnrefBundle giveBack = _ref.vtable?.decRef ?? ABMApi.UnrefBundle;
            giveBack(_ref.guid, _ref.depGuids, (int)_ref.flags, _ref.depFlags, _ref.hash, _loadPath);
        }
        _ref.Reset();
    }
}
