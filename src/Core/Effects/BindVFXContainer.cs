using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// The effects that one object has started. It can end all or some of them, or detach one. Listeners of an end can start and stop others meanwhile.
/// </summary>
public sealed class BindVFXContainer
{
    readonly List<int> _vfxIds = [];
    Transform? _owner;
    /// <summary>The tags of all effects that were started since the container was empty.</summary>
    int _tagMask;

    public void Bind(Transform? owner)
    {
        if (!ReferenceEquals(_owner, owner)) StopAll();
        _owner = owner;
    }

    /// <summary>Gives the effect's number, or 0 when nothing plays.</summary>
    public int Play(VFXPlayParams param) => Play<VFXffect>(param, out int id) != null ? id : VFXBase.InvalidId;

    public T? Play<T>(VFXPlayParams param, out int id) where T : VFXBase
    {
        Update();
        id = VFXBase.InvalidId;
        VFXManager manager = VFXManager.sharedInstance!;
        var args = new PrefabPoolOpArgs { pose = param.GetPose(_owner), subscribeArgs = SubscribeArgs.FromSubscribeId(param.subscribeId) };
        T? effect = manager.RequireLoad<T>(param.prefabPath, param.vfxTag, param.withRootPath == VFXPathWithRoot.True, param.async == VFXUseAsyncLoad.True,
            param.assetUsageScopeMask, args);
        if (effect == null) return null;
        if (effect.id == VFXBase.InvalidId)
        {
            manager.UnloadPrefab(effect.transform);
            return null;
        }
        VFXManager.SetLayer(effect.transform, param.layer);
        effect.transform.SetParent(param.bind == VFXBindType.True && _owner != null ? param.trans != null ? param.trans : _owner : null);
        if (param.userClockSynchronizer is { } synchronizer && synchronizer) effect.userClockSynchronizer = synchronizer;
        effect.transform.localScale = Vector3.one * Math.Abs(param.scaleSize);
        effect.baseSpeedScale = param.speedScale;
        effect.SetLOD(param.maxLod, true);
        effect.SetParticleDensity(param.particleDensity);
        id = effect.id;
        effect.Play(param.ownerMask, param.playOnce);
        _tagMask |= VFXBase.TagToMask(param.vfxTag);
        _vfxIds.Add(id);
        return effect;
    }

    /// <summary>Removes effects that have ended. Gives how many still play.</summary>
    public int Update()
    {
        if (_vfxIds.Count == 0) return 0;
        VFXManager? manager = VFXManager.valid ? VFXManager.sharedInstance : null;
        for (int i = _vfxIds.Count - 1; i >= 0; i--)
        {
            if (manager?.Get(_vfxIds[i]) is not { state: not VFXState.Finished }) Forget(_vfxIds[i]);
        }
        if (_vfxIds.Count == 0) _tagMask = 0;
        return _vfxIds.Count;
    }

    public bool Stop(int id)
    {
        if (id == VFXBase.InvalidId || !_vfxIds.Contains(id)) return false;
        if (VFXManager.valid && VFXManager.sharedInstance!.Remove(id)) Forget(id);
        return true;
    }

    /// <summary>Each of these methods gives the number of effects that it ended.</summary>
    public int StopAll()
    {
        int stopped = StopWhere(static _ => true);
        Update();
        return stopped;
    }

    public int StopWithTags(int tagMask)
    {
        if ((_tagMask & tagMask) == 0) return 0;
        _tagMask &= ~tagMask;
        return StopWhere(effect => HasTag(effect, tagMask));
    }

    /// <summary>Effects that were let go play on.</summary>
    public int StopAllBinded() => StopWhere(static effect => effect.transform.parent != null);

    public int StopAllBindedWithTags(int tagMask) =>
        (_tagMask & tagMask) == 0 ? 0 : StopWhere(effect => effect.transform.parent != null && HasTag(effect, tagMask));

    /// <summary>Detaches an effect, which plays on at its place. False for one that is not attached.</summary>
    public bool SeparateBindedVFXId(int id)
    {
        if (!_vfxIds.Contains(id)) return false;
        VFXBase? effect = VFXManager.valid ? VFXManager.sharedInstance!.Get(id) : null;
        if (effect != null && effect.transform.parent == null) return false;
        Forget(id);
        if (effect == null) return false;
        effect.transform.SetParent(null);
        return true;
    }

    int StopWhere(Predicate<VFXBase> match)
    {
        if (!VFXManager.valid) return 0;
        VFXManager manager = VFXManager.sharedInstance!;
        using GlobalBuffer<int> known = GlobalBuffer<int>.Get();
        known.AddRange(_vfxIds);
        int stopped = 0;
        for (int i = known.Count - 1; i >= 0; i--)
        {
            if (manager.Get(known[i]) is not { } effect || !match(effect) || !manager.Remove(effect)) continue;
            Forget(known[i]);
            stopped++;
        }
        return stopped;
    }

    void Forget(int id)
    {
        int index = _vfxIds.IndexOf(id);
        if (index < 0) return;
        _vfxIds[index] = _vfxIds[^1];
        _vfxIds.RemoveAt(_vfxIds.Count - 1);
    }

    static bool HasTag(VFXBase effect, int tagMask) => effect.vfxTag is { } tag && (VFXBase.TagToMask(tag) & tagMask) != 0;
}
