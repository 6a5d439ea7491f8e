using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>A model, and the models that hang in its slots.</summary>
public class ModelInfoCache : CachedBehaviour
{
    public RendererInfo[]? m_mainRenderers;
    public SkinnedMeshInfo[]? m_skinnedMeshInfos;
    public Transform[]? m_subSlots;

    public override Transform[]? subSlots => m_subSlots;

    /// <summary>Adds the material caches of this model and of all in its slots. The result is their number.</summary>
    public int FillSubsTo(List<BaseMaterialsCache>? list)
    {
        if (list == null) return 0;
        int before = list.Count;
        AddCache(gameObject, 0, list);
        using var open = GlobalBuffer<Transform[]>.Get();
        if (m_subSlots != null) open.Add(m_subSlots);
        while (open.Count > 0)
        {
            Transform[] slots = open[^1];
            open.RemoveAt(open.Count - 1);
            foreach (Transform slot in slots)
            {
                if (slot != null) AddModels(slot, list, open);
            }
        }
        return list.Count - before;
    }

    static void AddModels(Transform slot, List<BaseMaterialsCache> list, List<Transform[]> open)
    {
        int slotId = SlotTool.SlotToSlotId(SlotTool.GetSlot(slot.name));
        for (int i = 0; i < slot.childCount; i++)
        {
            GameObject child = slot.GetChild(i).gameObject;
            // What hangs on a model that takes no part takes none either.
            if (!child.TryGetComponent(out ModelInfoCache? model) || !AddCache(child, slotId, list)) continue;
            if (model.m_subSlots != null) open.Add(model.m_subSlots);
        }
    }

    static bool AddCache(GameObject model, int subId, List<BaseMaterialsCache> list)
    {
        BaseMaterialsCache? cache = BaseMaterialsCache.Require(model, null, null);
        if (cache == null || !cache.managed) return false;
        cache.subId = subId;
        list.Add(cache);
        return true;
    }
}
