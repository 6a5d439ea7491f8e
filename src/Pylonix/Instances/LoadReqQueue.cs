using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>The requests for instances of one template, which is loaded once for all of them. Of equally urgent ones the first comes first.</summary>
sealed class LoadReqQueue(string filePath, string variant)
{
    readonly List<LoadReq> _waiting = [];
    HandleRef<AssetObject> _template;
    /// <summary>Locked, so that no sweep takes the template while it is needed.</summary>
    HandleRef<PrefabPool> _pool;
    ID64 _load;
    AssetLoadFlag _flags;
    bool _isLoaded;

    internal string filePath { get; } = filePath;
    internal string variant { get; } = variant;
    internal bool isEmpty => _waiting.Count == 0;
    /// <summary>The template was loaded, or failed.</summary>
    internal bool isReady { get; private set; }
    internal bool wantsUpdate => isReady && _waiting.Count > 0 && _waiting[0].isForUpdate;

    /// <summary>That of the request whose turn it is.</summary>
    internal ThreadPriority priority => _waiting.Count > 0 ? _waiting[0].priority.threadPriority : ThreadPriority.Low;

    internal void Add(LoadReq request)
    {
        int place = _waiting.Count;
        while (place > 0 && _waiting[place - 1].priority.threadPriority < request.priority.threadPriority) place--;
        _waiting.Insert(place, request);
    }

    internal bool Contains(ID64 id) => _waiting.Exists(request => request.reqGUID == id);

    internal bool Cancel(ID64 id)
    {
        int index = _waiting.FindIndex(request => request.reqGUID == id);
        if (index < 0) return false;
        LoadReq.Delete(_waiting[index]);
        _waiting.RemoveAt(index);
        return true;
    }

    internal void Start(SpawnPool pool, AssetLoadFlag flags, EnginePriority? priority)
    {
        _flags = flags;
        if (TryGetKnown(pool, out PrefabsDictValue known))
        {
            Complete(known.asset);
            return;
        }
        _load = AssetLoader.LoadAsync(filePath, (asset, _) => Complete(asset), null, typeof(GameObject), flags, priority);
        if (_load == ID64.Zero) isReady = true;
    }

    /// <summary>Called with the loaded template, also when a synchronous load has brought it.</summary>
    internal void Complete(HandleRef<AssetObject> template)
    {
        if (isReady) return;
        if (_load != ID64.Zero && !template.IsNull()) AssetLoader.CancelAsyncLoading(ref _load);
        (isReady, _isLoaded, _load, _template) = (true, !template.IsNull(), default, template);
        template.refvalue?.SetOwner(AssetObject.Owner.Scope_LoadQueue, this);
    }

    /// <summary>The template for the next pool. When the record has another owner already, a new one is made.</summary>
    internal HandleRef<AssetObject> TakeTemplate()
    {
        if (!_isLoaded || _template.refvalue is { } record && record.owner.level < AssetObject.Owner.Scope_SpawnPool.level) return _template;
        using var place = new AssetLoader.VariantGuard(variant);
        return AssetLoader.Load(filePath, typeof(GameObject), _flags);
    }

    /// <summary>A pool may have the template of another language by the same path.</summary>
    bool TryGetKnown(SpawnPool? pool, out PrefabsDictValue known)
    {
        using var place = new AssetLoader.VariantGuard(variant);
        return AssetLoader.TryGetPrefab(filePath, pool, out known);
    }

    /// <summary>Handles the first request; false when this frame has no time for it.</summary>
    internal bool Step()
    {
        if (!isReady || _waiting.Count == 0) return true;
        LoadReq request = _waiting[0];
        bool isKnown = TryGetKnown(request.pool, out PrefabsDictValue known);
        BaseLoadReq.LoadType step = isKnown && known.prefabPool!.freeCount > 0 ? BaseLoadReq.LoadType.SpawnPrefab : BaseLoadReq.LoadType.Instantiate;
        if (!request.ItsTimeToAsyncLoad(filePath, step)) return false;
        ID64 id = request.reqGUID;
        bool isLast = request.Step(filePath, isKnown ? known.asset : TakeTemplate(), variant);
        // The new instance's own components may have cancelled the request, or stopped all loading.
        if (request.reqGUID != id) return true;
        if (_pool.IsNull() && TryGetKnown(request.pool, out known)) Lock(known.prefabPool!);
        if (isLast)
        {
            // A more urgent one may have come before it meanwhile.
            _waiting.Remove(request);
            request.Answer(filePath);
        }
        request.OnLoadRequestStepFinished();
        if (isLast) LoadReq.Delete(request);
        return true;
    }

    /// <summary>
    /// Makes the instances that are still to come from a template out of the bundles of now. A load that is under way begins again by itself.
    /// </summary>
    internal void BeginAgain()
    {
        if (!isReady || _waiting.Count == 0) return;
        LetGoOfTemplate();
        (isReady, _isLoaded) = (false, false);
        using var place = new AssetLoader.VariantGuard(variant);
        Start(_waiting[0].pool!, _flags, _waiting[0].priority);
    }

    /// <summary>Ends all requests without a callback.</summary>
    internal void Unload()
    {
        AssetLoader.CancelAsyncLoading(ref _load);
        foreach (LoadReq request in _waiting) LoadReq.Delete(request);
        _waiting.Clear();
        LetGoOfTemplate();
    }

    void LetGoOfTemplate()
    {
        _pool.refvalue?.Unlock();
        _pool = default;
        if (_template.refvalue is { } record && (!record.hasOwner || record.IsOwnedBy(AssetObject.Owner.Scope_LoadQueue, this)))
            AssetObject.Delete(ref _template);
        _template = default;
    }

    void Lock(PrefabPool pool)
    {
        pool.Lock();
        _pool = pool;
    }
}
