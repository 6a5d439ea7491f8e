using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>A model, the models that hang in its slots, and those in theirs.</summary>
static class ModelTree
{
    internal static int Fill(ModelInfoCache root, List<ModelInfoCache>? list)
    {
        if (list == null) return 0;
        int before = list.Count;
        list.Add(root);
        Walk(root, list, static (list, _, model) =>
        {
            list.Add(model);
            return true;
        });
        return list.Count - before;
    }

    /// <summary>Lists the material caches of all these models. One that effects may not change is left out together with all models below it.</summary>
    internal static int Fill(ModelInfoCache root, List<BaseMaterialsCache>? list)
    {
        if (list == null) return 0;
        int before = list.Count;
        AddCache(list, 0, root);
        Walk(root, list, AddCache);
        return list.Count - before;
    }

    /// <summary>Visits the models in the slots, and in theirs. Below a model for which the visit gives false nothing is visited.</summary>
    static void Walk<C>(ModelInfoCache root, C context, Func<C, int, ModelInfoCache, bool> visit)
    {
        using GlobalBuffer<Transform[]> open = GlobalBuffer<Transform[]>.Get();
        if (root.m_subSlots != null) open.Add(root.m_subSlots);
        while (open.Count > 0)
        {
            Transform[] slots = open[^1];
            open.RemoveAt(open.Count - 1);
            foreach (Transform slot in slots)
            {
                if (slot == null) continue;
                int slotId = SlotTool.SlotToSlotId(SlotTool.GetSlot(slot.name));
                for (int i = 0; i < slot.childCount; i++)
                {
                    if (slot.GetChild(i).gameObject.TryGetComponent(out ModelInfoCache? model) && visit(context, slotId, model)
                        && model.m_subSlots is { Length: > 0 } further)
                        open.Add(further);
                }
            }
        }
    }

    static bool AddCache(List<BaseMaterialsCache> list, int subId, ModelInfoCache model)
    {
        BaseMaterialsCache? cache = BaseMaterialsCache.Require(model.gameObject, null, null);
        if (cache == null || !cache.managed) return false;
        cache.subId = subId;
        list.Add(cache);
        return true;
    }
}
