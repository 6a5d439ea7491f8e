using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

// What was started ends, goes its own way, or moves to another layer.
partial class GOU_VFXPlayer
{
    public bool Stop(int id)
    {
        int index = IndexOf(id);
        if (index < 0) return Cancel(id);
        // It goes first: who hears of the end may play or stop others.
        m_vfx!.RemoveAt(index);
        VFXManager.sharedInstance?.Remove(id);
        return true;
    }

    public bool Stop(ref int id)
    {
        int old = id;
        id = VFXBase.InvalidId;
        return Stop(old);
    }

    /// <summary>For one that is still loading: it never plays.</summary>
    public bool Cancel(int id)
    {
        if (_FindReq(id, out int index) == null) return false;
        DropRequest(index);
        return true;
    }

    public int StopAll()
    {
        int dropped = DropRequests(-1, null);
        m_reqTaggedCounter?.ClearAll();
        (m_tagMask, enabled) = (0, false);
        return dropped + EndEffects(-1, null);
    }

    /// <summary>Gives the number of effects that played; those that are loading end too.</summary>
    public int StopAllWithTags(int tagMask)
    {
        if ((tagMask & m_tagMask) == 0) return 0;
        m_tagMask &= ~tagMask;
        DropRequests(tagMask, null);
        return EndEffects(tagMask, null);
    }

    public int StopAllBindedVFXWithTags(int tagMask) => (tagMask & m_tagMask) == 0 ? 0 : DropRequests(tagMask, true) + EndEffects(tagMask, true);

    public int StopAllBindedVFX(bool isBinded) => DropRequests(-1, isBinded) + EndEffects(-1, isBinded);

    /// <summary>Those that belong to the object play on, and are nobody's from now on.</summary>
    public int DetchAllBindedVFX(List<int>? buff)
    {
        buff?.Clear();
        if (m_vfx is not { Count: > 0 } || !VFXManager.valid) return 0;
        return m_vfx.RemoveAll(buff, static (played, buff) =>
        {
            if (played.vfx.IsNull()) return true;
            if (played.binded) buff?.Add(played.id);
            return played.binded;
        });
    }

    public bool DetachBindedVFX(int id)
    {
        int index = IndexOf(id);
        if (index < 0 || !m_vfx![index].binded) return false;
        m_vfx.RemoveAt(index);
        return true;
    }

    /// <summary>None is each part's own layer. One that is loading gets it when it arrives.</summary>
    public bool SetAfterLayerToBindedVFX(int id, int? layer)
    {
        int index = IndexOf(id);
        if (index >= 0 && VFXManager.valid && m_vfx![index] is { binded: true } played && played.vfx.refvalue is { } effect)
        {
            MoveToLayer(effect, layer);
            return true;
        }
        if (_FindReq(id, out _) is not { binded: true } request) return false;
        request.layer = layer;
        return true;
    }

    public int SetAfterLayerToAllBindedVFX(int? layer)
    {
        int moved = 0;
        for (int i = 0; i < m_reqQueue?.Count; i++)
        {
            if (!m_reqQueue[i].binded) continue;
            m_reqQueue[i].layer = layer;
            moved++;
        }
        for (int i = 0; i < count && VFXManager.valid; i++)
        {
            VFXPlayInstance played = m_vfx![i];
            if (!played.binded || played.vfx.refvalue is not { } effect) continue;
            MoveToLayer(effect, layer);
            moved++;
        }
        return moved;
    }

    /// <summary>The effect knows its own layers again when it goes back to its pool.</summary>
    static void MoveToLayer(VFXBase effect, int? layer) => EngineUtils.RequireComponent<GOU_LayerKeeper>(effect.gameObject)!.SetLayer(layer, true, 0);

    int IndexOf(int id) => m_vfx?.FindIndex(id, static (played, id) => played.id == id) ?? -1;

    /// <param name="binded">Without it, whether they belong to the object or not.</param>
    int DropRequests(int tagMask, bool? binded)
    {
        int dropped = 0;
        for (int i = (m_reqQueue?.Count ?? 0) - 1; i >= 0; i--)
        {
            Request request = m_reqQueue![i];
            if (!IsMeant(request.playParams.vfxTag, request.binded, tagMask, binded)) continue;
            DropRequest(i);
            dropped++;
        }
        return dropped;
    }

    /// <summary>All leave the list before the first one ends: who hears of the end may play or stop others.</summary>
    int EndEffects(int tagMask, bool? binded)
    {
        if (m_vfx is not { Count: > 0 } || !VFXManager.valid) return 0;
        using var ended = GlobalBuffer<VFXBase>.Get();
        m_vfx.RemoveAll((ended, tagMask, binded), static (played, wanted) =>
        {
            if (played.vfx.refvalue is not { } effect) return true;
            if (!IsMeant(effect.vfxTag ?? 0, played.binded, wanted.tagMask, wanted.binded)) return false;
            wanted.ended.Add(effect);
            return true;
        });
        foreach (VFXBase effect in ended) VFXManager.sharedInstance!.Remove(effect);
        return ended.Count;
    }

    static bool IsMeant(int tag, bool isBinded, int tagMask, bool? binded) => (VFXBase.TagToMask(tag) & tagMask) != 0 && (binded ?? isBinded) == isBinded;
}
