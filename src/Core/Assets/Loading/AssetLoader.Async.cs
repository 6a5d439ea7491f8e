using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// Loads that answer later, in a frame that has time to spare.
partial class AssetLoader
{
    /// <summary>Requests to the built-in resources that were not answered yet.</summary>
    static readonly Dictionary<ID64, BuiltinLoad> s_builtinLoads = [];

    /// <summary>Gives the number of the request, or 0 when nobody waits for it.</summary>
    public static ID64 LoadAsync(
        string filePath, Action<HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetLoadFlag flags, EnginePriority? priority = null)
    {
        var path = new LoadParams(filePath, type);
        string? variant = currentVariant;
        var fullPath = new TextBuilder();
        try
        {
            if (path.hasFullPath) path.AppendRooted(ref fullPath, variant);
            string whole = AssetPaths.Share(fullPath.Text, filePath);
            bool isInBundle = IsInBundle(filePath, whole);
            if (isInBundle && ABMApi.LoadAsync(whole, done, context, path.type, flags, EnginePriority.GetCurrent(priority)) is var id && id != ID64.Zero) return id;
            if (done == null) return default;
            string? resource = isInBundle ? null : ResourcePath(path, variant, filePath);
            return new BuiltinLoad(done, context, resource == null ? null : BuiltinResource.Request(resource, path.type, flags, whole, EnginePriority.GetCurrent(priority))).Post(flags, whole);
        }
        finally
        {
            fullPath.Dispose();
        }
    }

    /// <summary>Once a frame.</summary>
    public static void TickAsyncLoading()
    {
        TickAsyncLoadingHookFunc?.Invoke();
        AsyncOperationRecorder.Sweep();
    }

    /// <summary>False while somebody still waits for the request.</summary>
    public static bool IsAsyncLoadingFinish(ID64 id) =>
        !s_builtinLoads.ContainsKey(id) && (IsAsyncLoadingFinishHookFunc?.Invoke(id) ?? DeferredActionQueue.IsAlive(id) != true);

    /// <summary>Nobody is called then. The number is cleared when it was one of this loader's.</summary>
    public static bool CancelAsyncLoading(ref ID64 id)
    {
        bool isBuiltin = s_builtinLoads.Remove(id, out BuiltinLoad? load);
        load?.End();
        if (!isBuiltin && CancelAsyncLoadingHookFunc != null) return CancelAsyncLoadingHookFunc(ref id);
        if (!DeferredActionQueue.IsAsyncIDSubsystemMatch(id)) return false;
        return DeferredActionQueue.Cancel(ref id);
    }

    /// <summary>Nobody is called any more.</summary>
    public static void StopAllLoading()
    {
        StopAllLoadingHookFunc?.Invoke();
        foreach ((ID64 id, BuiltinLoad load) in s_builtinLoads)
        {
            DeferredActionQueue.Cancel(id);
            load.End();
        }
        s_builtinLoads.Clear();
    }

    public static bool IsLoading() => s_builtinLoads.Count > 0 || IsLoadingHookFunc?.Invoke() == true;
    public static void Dump() => DumpFunc?.Invoke();

    static DeferredActionQueue.UpdateType AnswerPhase(AssetLoadFlag flags) => (flags & AssetLoadFlag.AsyncReturnBehaviourUpdateCall) != 0 && Application.isPlaying
        ? DeferredActionQueue.UpdateType.Update : DeferredActionQueue.UpdateType.LateUpdate;

    /// <summary>Under which the time that an asset's callbacks take is remembered. Others than positive numbers are no names.</summary>
    static int NameOf(string path) => path.GetHashCode() & int.MaxValue;

    /// <summary>One caller who waits for a built-in resource, until he was told. Without a resource he hears that there is none.</summary>
    sealed class BuiltinLoad(Action<HandleRef<AssetObject>, object?> done, object? context, BuiltinResource? resource)
    {
        ID64 _id;
        int _nameId;

        public ID64 Post(AssetLoadFlag flags, string fullPath)
        {
            _nameId = NameOf(fullPath);
            DeferredActionQueue.MarkNextActionWithDebugCallStack();
            _id = DeferredActionQueue.PostTask(Poll, type: AnswerPhase(flags));
            // Without frames nobody can be answered.
            if (_id != ID64.Zero) s_builtinLoads.Add(_id, this);
            else End();
            return _id;
        }

        public void End() => resource?.Release();

        bool Poll()
        {
            if (resource is { isDone: false }) return false;
            string? callStack = DeferredActionQueue.GetCurrentActionDebugCallStack();
            // The caller's number stands for the answer too, until it was given.
            DeferredActionQueue.LinkToNextAction();
            DeferredActionQueue.SetNextActionNameId(_nameId);
            DeferredActionQueue.PostSmoothAction(Answer, callStack, 0, DeferredActionQueue.DefaultSmoothTime, DeferredActionQueue.UpdateType.Current);
            return true;
        }

        void Answer(string? callStack)
        {
            s_builtinLoads.Remove(_id);
            try
            {
                done(resource?.GetRecord(callStack) ?? default, context);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
            End();
        }
    }

    // Scenes, with the bundles that they come out of.

    /// <summary>Opens a scene in the place of the others; null when it is open already, or not there.</summary>
    public static AssetReference? LoadScene(string scenePath, string? sceneName, bool async, Action<AssetReference, object?>? done = null, object? context = null)
    {
        if (SceneManager.GetSceneByPath(scenePath) is { isLoaded: true } open && open.IsValid())
        {
            ULogFile.Shared.instance.LogError("Scene {0} has already been loaded.", scenePath);
            return null;
        }
        AssetReference? reference = AssetReference.New(AssetReference.Type.Scene);
        reference._name = string.IsNullOrEmpty(sceneName) ? Path.GetFileNameWithoutExtension(scenePath) : sceneName;
        (reference._path, reference._flags) = (scenePath, ReferenceFlags);
        if (async ? BeginScene(reference, done, context) : OpenScene(reference)) return reference;
        AssetReference.Delete(ref reference);
        return null;
    }

    static bool OpenScene(AssetReference reference)
    {
        HandleRef<AssetObject> bundles = ABMApi.loaded ? ABMApi.Load(reference._path, null, reference._flags) : default;
        SceneManager.LoadScene(reference._name);
        return TakeScene(reference, bundles);
    }

    static bool BeginScene(AssetReference reference, Action<AssetReference, object?>? done, object? context)
    {
        if (!ABMApi.loaded)
        {
            OpenSceneLater(reference, default, done, context);
            return true;
        }
        ID64 request = default;
        request = ABMApi.LoadAsync(reference._path, (bundles, _) =>
        {
            if (request == ID64.Zero || reference._asyncReqId != request) return;
            reference._asyncReqId = default;
            OpenSceneLater(reference, bundles, done, context);
        }, null, null, reference._flags);
        reference._asyncReqId = request;
        return request != ID64.Zero;
    }

    /// <summary>A scene that the engine refuses is answered too; it is not loaded then.</summary>
    static void OpenSceneLater(AssetReference reference, HandleRef<AssetObject> bundles, Action<AssetReference, object?>? done, object? context)
    {
        AsyncOperation? opening = SceneManager.LoadSceneAsync(reference._name);
        TakeScene(reference, bundles);
        ID64 id = reference._id;
        reference._deferredActionId = DeferredActionQueue.PostTask(() =>
        {
            if (reference._id != id) return true;
            if (opening is { isDone: false }) return false;
            reference._deferredActionId = default;
            Answer(() => done?.Invoke(reference, context));
            return true;
        }, type: DeferredActionQueue.UpdateType.LateUpdate);
    }

    /// <summary>False for a scene that the engine does not know. It has a number from the call on that opens it.</summary>
    static bool TakeScene(AssetReference reference, HandleRef<AssetObject> bundles)
    {
        reference._managerId = SceneManager.GetSceneByPath(reference._path).handle;
        if (reference._managerId == 0) AssetObject.Delete(ref bundles);
        else if (!bundles.IsNull()) HoldWhileOpen(bundles, reference._managerId);
        reference._assetRef = bundles;
        return reference._managerId != 0;
    }

    /// <summary>Whoever closes the scene: until then its bundles stay open, also without the reference.</summary>
    static void HoldWhileOpen(HandleRef<AssetObject> bundles, int scene)
    {
        bundles.refvalue!.SetOwner(AssetObject.Owner.Scope_Custom, nameof(LoadScene));
        SceneManager.sceneUnloaded += LetGo;

        void LetGo(Scene closed)
        {
            if (closed.handle != scene) return;
            SceneManager.sceneUnloaded -= LetGo;
            AssetObject.Delete(ref bundles);
        }
    }

    // Assets that the program keeps for its whole run. Their cache installs itself here.

    public static bool IsGlobalAssetLoaderUsable() => LoadGlobalAssetHookFunc != null;

    /// <param name="alias">A short name by which the asset can be asked for later, without its path.</param>
    public static GlobalAssetHandle LoadGlobalAsset(string? assetPath, Type? objectType = null, string? subAssetName = null, string? alias = null)
    {
        try
        {
            return LoadGlobalAssetHookFunc?.Invoke(assetPath ?? "", objectType, subAssetName, alias) ?? default;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return default;
        }
    }

    public static bool ReleaseGlobalAsset(ref GlobalAssetHandle handle)
    {
        bool isReleased = Utils.PRCall(ReleaseGlobalAssetHookFunc, handle, false);
        if (isReleased) handle = default;
        return isReleased;
    }

    public static void ClearGlobalAssetCache() => Utils.PCall(ClearGlobalAssetCacheHookFunc);
}
