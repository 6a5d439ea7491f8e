using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// Loads that answer later, in a frame that has time to spare.
partial class AssetLoader
{
    /// <summary>Requests to the built-in resources that were not answered yet.</summary>
    static readonly HashSet<ID64> s_builtinLoads = [];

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
            var request = new BuiltinLoad(done, context, type, flags, AssetPaths.Share(fullPath.Text, filePath));
            if (IsInBundle(filePath, fullPath.Text))
            {
                ID64 id = ABMApi.LoadAsync(request.FullPath, done, context, path.type, flags, EnginePriority.GetCurrent(priority));
                if (id != ID64.Zero) return id;
            }
            else if (ResourcePath(path, variant, filePath) is { } resource) request.Start(resource, path.type);
            return done == null ? default : request.Post();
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

    /// <summary>True for what is no request of this loader any more, or never was.</summary>
    public static bool IsAsyncLoadingFinish(ID64 id)
    {
        if (id == ID64.Zero) return true;
        return IsAsyncLoadingFinishHookFunc?.Invoke(id) ?? !DeferredActionQueue.IsAsyncIDSubsystemMatch(id) || DeferredActionQueue.IsAlive(id) == true;
    }

    /// <summary>Nobody is called then. The number is cleared when it was one of this loader's.</summary>
    public static bool CancelAsyncLoading(ref ID64 id)
    {
        bool isBuiltin = s_builtinLoads.Remove(id);
        if (!isBuiltin && CancelAsyncLoadingHookFunc != null) return CancelAsyncLoadingHookFunc(ref id);
        if (!DeferredActionQueue.IsAsyncIDSubsystemMatch(id)) return false;
        return DeferredActionQueue.Cancel(ref id);
    }

    /// <summary>Nobody is called any more.</summary>
    public static void StopAllLoading()
    {
        StopAllLoadingHookFunc?.Invoke();
        foreach (ID64 id in s_builtinLoads) DeferredActionQueue.Cancel(id);
        s_builtinLoads.Clear();
    }

    public static bool IsLoading() => s_builtinLoads.Count > 0 || IsLoadingHookFunc?.Invoke() == true;
    public static void Dump() => DumpFunc?.Invoke();

    static DeferredActionQueue.UpdateType AnswerPhase(AssetLoadFlag flags) => (flags & AssetLoadFlag.AsyncReturnBehaviourUpdateCall) != 0 && Application.isPlaying
        ? DeferredActionQueue.UpdateType.Update : DeferredActionQueue.UpdateType.LateUpdate;

    /// <summary>One request to the built-in resources, until its caller was told.</summary>
    sealed class BuiltinLoad(Action<HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetLoadFlag flags, string fullPath)
    {
        string _resource = "";
        ID64 _id;
        ResourceRequest? _request;
        EngineObject[]? _assets;

        public string FullPath => fullPath;

        public void Start(string resource, Type requested)
        {
            _resource = resource;
            using var loading = new LoadingTime();
            if ((flags & AssetLoadFlag.LoadAssetWithSubAssets) == 0) _request = Resources.LoadAsync(resource, requested);
            else if ((_assets = Resources.LoadAll(resource, requested)).Length == 0) ULogFile.Shared.instance.LogError("LoadAsync->Resources.LoadAll failed: '{0}'", resource);
        }

        public ID64 Post()
        {
            DeferredActionQueue.MarkNextActionWithDebugCallStack();
            _id = DeferredActionQueue.PostTask(Poll, type: AnswerPhase(flags));
            s_builtinLoads.Add(_id);
            return _id;
        }

        bool Poll()
        {
            if (_request is { isDone: false }) return false;
            string? callStack = DeferredActionQueue.GetCurrentActionDebugCallStack();
            HandleRef<AssetObject> asset = _request != null ? AssetObject.New(_request.asset, _resource, type, flags, null, callStack, fullPath)
                : _assets != null ? AssetObject.New(_assets, _resource, type, flags, null, callStack, fullPath) : default;
            // The caller's number stands for the answer too, until it was given.
            DeferredActionQueue.LinkToNextAction();
            DeferredActionQueue.SetNextActionNameId(fullPath.GetHashCode());
            DeferredActionQueue.PostSmoothAction(Answer, asset, 0, DeferredActionQueue.DefaultSmoothTime, DeferredActionQueue.UpdateType.Current);
            return true;
        }

        void Answer(HandleRef<AssetObject> asset)
        {
            s_builtinLoads.Remove(_id);
            try
            {
                done!(asset, context);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
    }
}
