using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// Loads that answer later, in a frame that has time to spare.
partial class AssetLoader
{
    /// <summary>Gives the number of the request, or 0 when nobody waits for it.</summary>
    public static ID64 LoadAsync(
        string filePath, Action<HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetLoadFlag flags, EnginePriority? priority = null)
    {
        if (LoadAsyncHookFunc != null) return LoadAsyncHookFunc(filePath, done, context, type, flags, priority);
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
        if (CancelAsyncLoadingHookFunc != null) return CancelAsyncLoadingHookFunc(ref id);
        if (!DeferredActionQueue.IsAsyncIDSubsystemMatch(id)) return false;
        ID64 request = id;
        id = default;
        return DeferredActionQueue.Cancel(request);
    }

    public static void StopAllLoading() => StopAllLoadingHookFunc?.Invoke();
    public static bool IsLoading() => IsLoadingHookFunc?.Invoke() ?? false;
    public static void Dump() => DumpFunc?.Invoke();

    static DeferredActionQueue.UpdateType AnswerPhase(AssetLoadFlag flags) => (flags & AssetLoadFlag.AsyncReturnBehaviourUpdateCall) != 0 && Application.isPlaying
        ? DeferredActionQueue.UpdateType.Update : DeferredActionQueue.UpdateType.LateUpdate;

    /// <summary>One request to the built-in resources, until its caller was told.</summary>
    sealed class BuiltinLoad(Action<HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetLoadFlag flags, string fullPath)
    {
        string _resource = "";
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
            return DeferredActionQueue.PostTask(Poll, type: AnswerPhase(flags));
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
