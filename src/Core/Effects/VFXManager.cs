using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

public enum VFXQualityLevel { Notset = 0, Low = 1, Middle = 2, High = 3, Default = 3 }

/// <summary>Updates the playing effects, and returns ended ones to their pool. The game calls <see cref="Tick"/> once a frame.</summary>
public sealed class VFXManager : BehaviourSingleton<VFXManager>
{
    const int StepBudgetMS = 7, Uncounted = -1;
    public const string Root = EffectPaths.Root, LODRoot = EffectPaths.LODRoot;
    /// <summary>The template that plays in place of a missing effect, or of one that still loads.</summary>
    public const string Empty_VFXffect = "Default/PlaceHolder/VFX/PlaceHolder_VFXffect";

    readonly Dictionary<int, VFXBase> _byId = [];
    /// <summary>The effects that play, in the order of their updates. Those that start during an update come last and wait for the next one.</summary>
    readonly List<(int id, VFXBase effect, int countedTag)> _live = [];
    readonly int[] _taggedCounter = new int[32];
    readonly List<NotifyVFXQualityLevelChanged> _listeners = [];
    readonly EffectLoads _loads;
    Transform? _tempInactiveNode, _tempActiveNode;
    VFXQualityLevel _qualityLevel = VFXQualityLevel.High;
    bool _isStepping;

    public VFXManager() => _loads = new EffectLoads(this);

    /// <summary>Gets the old and the new level.</summary>
    public delegate void NotifyVFXQualityLevelChanged(VFXQualityLevel old, VFXQualityLevel now);

    public SpawnPool? pool { get; private set; }
    public int activeCount => _live.Count;

    /// <summary>From now on, effects are loaded in the form for this level, where there is one.</summary>
    public VFXQualityLevel qualityLevel { get => _qualityLevel; set => SetQualityLevel(value, true); }

    public event NotifyVFXQualityLevelChanged onNotifyVFXQualityLevelChanged
    {
        add
        {
            if (value is not null) _listeners.Add(value);
        }
        remove => _listeners.Remove(value);
    }

    /// <summary>Gives the old level.</summary>
    public VFXQualityLevel SetQualityLevel(VFXQualityLevel value, bool notify)
    {
        VFXQualityLevel old = _qualityLevel;
        _qualityLevel = value;
        if (old == value || !notify) return old;
        foreach (NotifyVFXQualityLevelChanged listener in _listeners.ToArray())
        {
            try
            {
                listener(old, value);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
        ULogFile.Shared.instance.Log("VFXQualityLevel changed: {0} -> {1}", old, value);
        return old;
    }

    /// <summary>Registers an instance. False for one that is registered already, and for a number that is taken.</summary>
    public bool EnCache(VFXBase? vfx, int tag, int id)
    {
        if (vfx == null || vfx.id != VFXBase.InvalidId || _byId.ContainsKey(id)) return false;
        vfx.vfxTag = tag;
        id = vfx.GenInstanceId(id);
        _byId[id] = vfx;
        _live.Add((id, vfx, Count(vfx, tag)));
        return true;
    }

    /// <summary>The second effect goes on as the first, which the caller takes away. False for one that is not registered.</summary>
    internal bool Replace(VFXBase old, VFXBase by)
    {
        int place = _live.FindIndex(live => live.effect == old && live.id == old.id);
        if (place < 0) return false;
        _live[place] = (old.id, by, Count(by, old.vfxTag ?? 0));
        _byId[old.id] = by;
        by.TakeOver(old);
        return true;
    }

    /// <summary>Gives the tag that the effect is counted by.</summary>
    int Count(VFXBase vfx, int tag)
    {
        if (vfx.isPlaceholder || (uint)tag >= (uint)_taggedCounter.Length) return Uncounted;
        _taggedCounter[tag]++;
        return tag;
    }

    public VFXBase? Get(int id) => _byId.TryGetValue(id, out VFXBase? effect) && effect != null && effect.id == id ? effect : null;
    public bool Contains(int id) => Get(id) != null;

    public VFXBase? Find(Predicate<VFXBase> predicate)
    {
        for (int i = 0; i < _live.Count; i++)
        {
            if (_live[i].effect != null && predicate(_live[i].effect)) return _live[i].effect;
        }
        return null;
    }

    public List<VFXBase> FindAll(Predicate<VFXBase> predicate)
    {
        List<VFXBase> found = [];
        for (int i = 0; i < _live.Count; i++)
        {
            if (_live[i].effect != null && predicate(_live[i].effect)) found.Add(_live[i].effect);
        }
        return found;
    }

    /// <summary>How many effects play with a tag from 0 to 31.</summary>
    public int GetTaggedCounter(int tag) => (uint)tag < (uint)_taggedCounter.Length ? _taggedCounter[tag] : 0;

    /// <summary>Ends an effect. It is detached at once, and plays its last animation if it has one.</summary>
    public bool Remove(VFXBase? vfx)
    {
        if (vfx == null) return false;
        vfx.Finish();
        if (vfx == null) return true;
        if (!vfx.gameObject.activeInHierarchy || vfx.isLoop && vfx.state != VFXState.Finishing)
        {
            vfx.transform.SetParent(_tempInactiveNode);
            return true;
        }
        if (vfx.speedScale <= 0 && (vfx.clock == null || vfx.clock.parent == null)) vfx.SetSpeed(1);
        if (FindCanvas(vfx) is { } canvas) vfx.transform.SetParent(canvas.transform);
        else vfx.transform.SetParent(_tempActiveNode, vfx.transform is not RectTransform);
        return true;
    }

    /// <summary>A part of the interface is only seen below a canvas.</summary>
    static Canvas? FindCanvas(VFXBase vfx)
    {
        Canvas? canvas = vfx.transform is RectTransform { parent: { } above } ? above.GetComponentInParent<Canvas>() : null;
        return canvas != null ? canvas.rootCanvas : null;
    }

    public bool Remove(int id) => Remove(Get(id));

    public bool Remove(ref int id)
    {
        if (!Remove(id)) return false;
        id = VFXBase.InvalidId;
        return true;
    }

    public void RemoveByTag(int tag)
    {
        // The latest first. Who hears of an end may end and start others.
        using GlobalBuffer<int> tagged = GlobalBuffer<int>.Get();
        for (int i = _live.Count - 1; i >= 0; i--)
        {
            if (Get(_live[i].id) is { } effect && effect.vfxTag == tag) tagged.Add(_live[i].id);
        }
        foreach (int id in tagged) Remove(id);
    }

    /// <summary>
    /// Ends all effects that hang on nothing but their pool, and once also those that start meanwhile. Resets the counters of the tags.
    /// </summary>
    public void RemoveAllNoParentVFX()
    {
        for (int pass = 0, ended = 1; pass < 2 && ended > 0; pass++)
        {
            Tick(0);
            ended = 0;
            using GlobalBuffer<int> playing = GlobalBuffer<int>.Get();
            foreach ((int id, _, _) in _live) playing.Add(id);
            foreach (int id in playing)
            {
                if (Get(id) is not { } effect || effect.transform.parent is { } parent && parent != pool?.group) continue;
                Utils.PCall(static effect => effect.Finish(), effect);
                ended++;
            }
        }
        for (int tag = 0; tag < _taggedCounter.Length; tag++)
        {
            if (_taggedCounter[tag] != 0) ULogFile.Shared.instance.Log("VFXManager: Reset tagged counter[{0}] = {1}", tag, _taggedCounter[tag]);
            _taggedCounter[tag] = 0;
        }
    }

    public void Tick(float deltaTime)
    {
        if (pool == null || _isStepping) return;
        _isStepping = true;
        long start = Utils.GetSystemTicksMS64();
        int removed = 0;
        try
        {
            int last = _live.Count - 1;
            for (int i = 0; i <= last;)
            {
                (int id, VFXBase effect, int countedTag) = _live[i];
                if (Step(id, effect, deltaTime))
                {
                    i++;
                    continue;
                }
                _byId.Remove(id);
                // The last effect of this update fills the gap, and the last new one fills that one's place.
                _live[i] = _live[last];
                _live[last] = _live[^1];
                _live.RemoveAt(_live.Count - 1);
                last--;
                removed++;
                // Counts that were reset while the effect played stay at 0.
                if (countedTag != Uncounted && _taggedCounter[countedTag] > 0) _taggedCounter[countedTag]--;
                if (effect != null && effect.id == id) VFXFinished(effect);
                if (deltaTime > 0 && Utils.GetSystemTicksMS64() - start > StepBudgetMS) break;
            }
        }
        finally
        {
            _isStepping = false;
        }
        if (removed == 0) pool.Sweep(false, false);
    }

    /// <summary>False for an effect that has ended.</summary>
    bool Step(int id, VFXBase effect, float deltaTime)
    {
        if (effect == null || effect.id != id) return false;
        try
        {
            effect.Tick(deltaTime);
            return effect != null && effect.state != VFXState.Finished;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    void VFXFinished(VFXBase vfx) => Utils.PCall(static (pool, effect) => pool.Despawn(effect, true, false), pool!, vfx.transform);

    /// <summary>Moves an object below the pool's own, and does no more: it still counts as spawned.</summary>
    public void ReturnToPool(Transform? instance)
    {
        if (instance == null || pool == null || pool.group is not { } group || instance.parent == group) return;
        instance.SetParent(group, pool.poolType != (int)PoolName.UI && instance is not RectTransform);
    }

    protected override void OnInitialize()
    {
        pool = GameObjectPool.GetPool(PoolName.VFX);
        _tempInactiveNode = MakeNode("[VFXTemp-Inactive]");
        _tempInactiveNode.gameObject.SetActive(false);
        _tempActiveNode = MakeNode("[VFXTemp-Active]");
    }

    protected override void OnUninitialize()
    {
        if (pool == null) return;
        foreach ((int id, VFXBase effect, _) in _live)
        {
            if (effect == null || effect.id != id) continue;
            effect.gameObject.SetActive(false);
            VFXFinished(effect);
        }
        _live.Clear();
        _byId.Clear();
    }

    Transform MakeNode(string name)
    {
        Transform node = new GameObject(name).transform;
        node.SetParent(transform, false);
        return node;
    }

    public void Sweep(bool force, bool includeImmortals) => AssetLoader.SweepPool(pool, force, includeImmortals);
    public void TrimUnusedPrefabPools()
    {
        if (pool != null) pool.TrimUnusedPools(0);
    }

    /// <param name="forceClearAll">Also templates with strong references.</param>
    public void ClearPool(bool forceClearAll)
    {
        Tick(0);
        AssetLoader.ClearPool(pool, forceClearAll);
    }

    public void ClearPoolWithAssetUsageScopeMask(int assetUsageScopeMask, bool includeImmortals)
    {
        Tick(0);
        AssetLoader.ClearPoolWithAssetUsageScopeMask(pool, assetUsageScopeMask, includeImmortals);
    }

    public void ClearExcludeVariant(string variant)
    {
        Tick(0);
        AssetLoader.ClearExcludeVariant(pool, variant);
    }

    public void ResetPoolGeneration() => AssetLoader.ResetPoolGeneration(pool);
    /// <summary>Null without a pool.</summary>
    public IReadOnlySet<int>? GetAssetUsageScopeSet(int assetUsageScope) => pool != null ? pool.GetAssetUsageScopeSet(assetUsageScope) : null;
    public int GetAssetUsageScopeCount(int assetUsageScope) => pool != null ? pool.GetAssetUsageScopeCount(assetUsageScope) : 0;

    /// <summary>Where an effect's template lies, for the quality level and the asset variant of now.</summary>
    public static string FixPath(string prefabPath, bool withPathRoot) => FixPath(prefabPath, withPathRoot, out _);

    public static string FixPath(string prefabPath, bool withPathRoot, out VFXAssetLOD lod)
    {
        lod = default;
        return withPathRoot ? EffectPaths.Fix(prefabPath, out lod) : prefabPath;
    }

    /// <summary>Loads, places and plays an effect. 0 when nothing plays.</summary>
    public int PlayAt(ref VFXPlayAtParams p) => PlayAt(ref p, out _);

    public int PlayAt(ref VFXPlayAtParams p, out VFXBase? effect)
    {
        effect = null;
        var args = new PrefabPoolOpArgs { pose = p.GetPose(), subscribeArgs = SubscribeArgs.FromSubscribeId(p.subscribeId) };
        Transform? instance = _loads.Take(p.prefabPath, p.withRootPath, p.async == VFXUseAsyncLoad.True, p.assetUsageScopeMask, args);
        if (instance == null) return VFXBase.InvalidId;
        if (Require<VFXffect>(instance.gameObject, pool) is not { } playing || !EnCache(playing, p.vfxTag, 0))
        {
            UnloadPrefab(instance);
            return VFXBase.InvalidId;
        }
        SetLayer(instance, p.layer);
        effect = playing;
        int id = playing.id;
        Prepare(playing, p);
        Utils.PCall(static (VFXffect effect, int ownerMask, bool playOnce) => effect.Play(ownerMask, playOnce), playing, p.ownerMask, p.playOnce);
        return id;
    }

    /// <summary>Sets up an instance before it plays.</summary>
    public static void Prepare(VFXBase effect, in VFXPlayAtParams p)
    {
        if (p.parent != null)
        {
            effect.transform.SetParent(p.parent, effect.transform is not RectTransform);
            TransformWorldPose pose = p.GetPose();
            effect.transform.SetPositionAndRotation(pose.position, pose.rotation);
        }
        effect.transform.localScale = p.scale;
        effect.baseSpeedScale = p.speedScale;
        if (p.userClockSynchronizer is { } synchronizer && synchronizer) effect.userClockSynchronizer = synchronizer;
        effect.SetLOD(p.maxLod, true);
        effect.SetParticleDensity(p.particleDensity);
    }

    /// <summary>An instance that is registered, but does not play yet.</summary>
    public VFXffect? Load(string prefabPath, bool withRootPath, bool async, int vfxTag, int assetUsageScopeMask, PrefabPoolOpArgs? args) =>
        RequireLoad<VFXffect>(prefabPath, vfxTag, withRootPath, async, assetUsageScopeMask, args);

    public T? RequireLoad<T>(string prefabPath, int vfxTag, bool withRootPath, bool async, int assetUsageScopeMask, PrefabPoolOpArgs? args) where T : VFXBase
    {
        Transform? instance = LoadPrefab(prefabPath, withRootPath, async, assetUsageScopeMask, args);
        T? effect = instance != null ? Require<T>(instance.gameObject, pool) : null;
        EnCache(effect, vfxTag, 0);
        return effect;
    }

    /// <summary>Gives the number of the request; the effect that comes is registered, and plays when the callback says so.</summary>
    public ID64 AsyncRequireLoad(
        string prefabPath, Action<VFXBase?, object?>? asyncCallback, object? asyncContext, bool withRootPath, AssetLoadOption options, int vfxTag,
        int assetUsageScopeMask, PrefabPoolOpArgs? args, int instanceId)
    {
        ID64 request = default;
        AssetLoader.LoadPrefabFromPoolAsync(FixPath(prefabPath, withRootPath), (instance, context) =>
        {
            VFXffect? effect = instance != null ? Require<VFXffect>(instance.gameObject, pool) : null;
            EnCache(effect, vfxTag, instanceId);
            Utils.PCall(asyncCallback, effect, context);
        }, asyncContext, pool!, ref request, options, AssetLoadFlag.StrongReferences, assetUsageScopeMask, args);
        return request;
    }

    public Transform? LoadPrefab(string prefabPath, bool withPathRoot, bool async, int assetUsageScopeMask, PrefabPoolOpArgs? args) =>
        _loads.Take(prefabPath, withPathRoot ? VFXPathWithRoot.True : VFXPathWithRoot.False, async, assetUsageScopeMask, args);

    public void PreloadPrefab(string prefabPath, bool withPathRoot, bool async, int assetUsageScopeMask)
    {
        if (!string.IsNullOrEmpty(prefabPath)) UnloadPrefab(LoadPrefab(prefabPath, withPathRoot, async, assetUsageScopeMask, null));
    }

    public void UnloadPrefab(Transform? t)
    {
        if (t != null && pool != null) pool.Despawn(t, true, false);
    }

    public bool TryGetPrefabPool(string prefabPath, bool withRootPath, out PrefabsDictValue entry) =>
        AssetLoader.TryGetPrefab(FixPath(prefabPath, withRootPath), pool, out entry);
    public bool ExistsInPool(string prefabPath, bool withRootPath) => ExistsInPoolWithFullPath(FixPath(prefabPath, withRootPath));
    public bool ExistsInPoolWithFullPath(ReadOnlySpan<char> fullPath) => AssetLoader.IsInPool(fullPath, pool);

    /// <summary>The effect's own component. A template without one gets it now, which takes time.</summary>
    public static T? Require<T>(GameObject go, SpawnPool? pool) where T : VFXBase
    {
        if (go.TryGetComponent(out T? known)) return known;
        foreach (VFXBase other in go.GetComponents<VFXBase>())
        {
            Utils.PCall(other.OnDespawned);
            DestroyImmediate(other);
        }
        string message =
            $"Add component: {typeof(T).Name} at runtime! This will cause performace issue, please create a prefab to solve this. object:{go.name}";
        if (UDebug.enabled) ULogFile.Shared.instance.LogError(message);
        else ULogFile.Shared.instance.Log(message);
        T effect = go.AddComponent<T>();
        using var scope = new SpawnPool.Scope(pool, null);
        Utils.PCall(effect.OnSpawned);
        Utils.PCall(effect.CacheComponents);
        return effect;
    }

    /// <summary>A layer below 0 changes nothing. Objects that distort the picture stay on their layer.</summary>
    public static void SetLayer(Transform effect, int layer)
    {
        if (layer < 0 || layer == effect.gameObject.layer) return;
        if (effect.TryGetComponent(out ILayerKeeper? keeper)) keeper.SetLayer(layer, true, LayerUtils.IgnoreVFXMask);
        else if (effect.TryGetComponent(out VFXBase? played)) played.MoveToLayer(layer);
        else EngineUtils.SetLayerRecursively(effect, layer, LayerUtils.IgnoreVFXMask);
    }
}
