using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>A request for an instance of a template. Pooled.</summary>
sealed class LoadReq : BaseLoadReq
{
    static readonly byte s_asyncSubsystemID = AsyncID.AllocSubsystemID();

    Action<Transform?, object?>? _done;
    object? _context;
    AssetLoadOption _options;
    int _scopes;
    PrefabPoolOpArgs? _args;
    Transform? _result;
    bool _hasResult;
    /// <summary>The number of instances that are still to be prepared; -1 until it is known.</summary>
    int _subscribeCount;

    static LoadReq()
    {
        SimplePool<LoadReq>.CreateInstance = static () => new LoadReq();
        SimplePool<LoadReq>.DtorFunc = static request => request.Retire();
    }

    internal ID64 reqGUID { get; private set; }
    internal SpawnPool? pool { get; private set; }
    /// <summary>Whether the callback has to come in the update phase.</summary>
    internal bool isForUpdate { get; private set; }

    internal static bool IsAsyncIDSubsystemMatch(ID64 id) => id != ID64.Zero && AsyncID.GetSubsystemID(id) == s_asyncSubsystemID;

    internal static LoadReq New(
        Action<Transform?, object?>? done, object? context, SpawnPool pool, AssetLoadOption options, AssetLoadFlag flags, int scopes, PrefabPoolOpArgs? args,
        EnginePriority priority)
    {
        LoadReq request = SimplePool<LoadReq>.sharedInstance.Allocate();
        request.Begin(priority);
        (request.reqGUID, request._done, request._context, request.pool) = (AsyncID.GenID(s_asyncSubsystemID), done, context, pool);
        (request._options, request._scopes, request._args) = (options, scopes, args);
        (request._result, request._hasResult, request._subscribeCount) = (null, false, -1);
        request.isForUpdate = (flags & AssetLoadFlag.AsyncReturnBehaviourUpdateCall) != 0 && Application.isPlaying;
        return request;
    }

    internal static void Delete(LoadReq? request) => SimplePool<LoadReq>.sharedInstance.Free(ref request);

    /// <summary>Makes one instance; true when it was the last. When that ends the request, the instance goes back to its pool.</summary>
    internal bool Step(string filePath, HandleRef<AssetObject> template, string variant)
    {
        if (template.refvalue is not { isGameObject: true })
        {
            AssetLoader.TellMissingTemplate(filePath, async: true, callStack);
            return true;
        }
        (AssetLoadOption options, PrefabPoolOpArgs? args) = NextStep(filePath);
        // The pool takes no more: one that is made now would belong to nobody.
        if (_hasResult && (options & AssetLoadOption.SubscribePrefab) == 0) return true;
        // The whole request takes one reference on the template.
        if (_hasResult) options &= ~AssetLoadOption.AddPrefabPoolRef;
        (ID64 id, SpawnPool target) = (reqGUID, pool!);
        Transform? made = AssetLoader.PoolInstantiate(filePath, template, target, options, _scopes, args, variant);
        if (reqGUID != id)
        {
            target.Despawn(made, true, false);
            return false;
        }
        if (!_hasResult) (_result, _hasResult) = (made, true);
        return _subscribeCount <= 0;
    }

    /// <summary>Calls the callback with the instance, or null.</summary>
    internal void Answer(string filePath)
    {
        WarnIfLate("AssetLoadReq", AssetLoaderEx.AssetLoadReq_LatencyMaxTimeMS, filePath);
        Transform? result = _result;
        if (_done == null) return;
        _result = null;
        Utils.PCall(static call => call.done(call.result, call.context), (done: _done, result, context: _context));
    }

    /// <summary>A subscription is filled one instance at a time, as long as the pool takes more.</summary>
    (AssetLoadOption, PrefabPoolOpArgs?) NextStep(string filePath)
    {
        if ((_options & AssetLoadOption.SubscribePrefab) == 0) return (_options, _args);
        SubscribeArgs wanted = _args?.subscribeArgs ?? default;
        if (_subscribeCount < 0) _subscribeCount = wanted.id != ID64.Zero ? Math.Max(wanted.count, 0) : 0;
        if (_subscribeCount > 0 && AssetLoader.TryGetPrefab(filePath, pool, out PrefabsDictValue entry)
            && !wanted.CheckSubscribePermission(entry.prefabPool!, _subscribeCount))
            _subscribeCount = 0;
        if (_subscribeCount == 0)
            return (_options & ~AssetLoadOption.SubscribePrefab, _args is { pose: { } pose } ? new PrefabPoolOpArgs { pose = pose } : null);
        _subscribeCount--;
        wanted.count = 1;
        return (_options & ~AssetLoadOption.InstantiatePrefab, new PrefabPoolOpArgs { pose = _args!.Value.pose, subscribeArgs = wanted });
    }

    /// <summary>Ends the request. An instance that was not delivered goes back to its pool.</summary>
    void Retire()
    {
        if (_result != null && pool != null) pool.Despawn(_result, true, false);
        (reqGUID, _done, _context, pool, _result, _args) = (default, null, null, null, null, null);
        End();
    }
}
