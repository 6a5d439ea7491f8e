using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

// Where things hang on a model, and the models among them.
partial class ModelInfoCache
{
    /// <summary>The points to which things can be attached.</summary>
    public Transform[]? m_subSlots;

    /// <summary>By slot: the place in <see cref="m_subSlots"/>, and 1.</summary>
    readonly byte[] m_subSlotsLut = new byte[(int)SlotTool.Slot.MaxCount];

    public override Transform[]? subSlots => m_subSlots;

    public void InitSubSlotsLut()
    {
        Array.Clear(m_subSlotsLut);
        for (int i = 0; i < m_subSlots?.Length && i < byte.MaxValue; i++)
        {
            if (m_subSlots[i] != null && SlotTool.GetSlot(m_subSlots[i].name) is var slot and not SlotTool.Slot.UnDefined) m_subSlotsLut[(int)slot] = (byte)(i + 1);
        }
    }

    public Transform? GetSlot(SlotTool.Slot slot)
    {
        if ((uint)slot >= (uint)m_subSlotsLut.Length || m_subSlotsLut[(int)slot] is not (> 0 and var place) || place > m_subSlots?.Length) return null;
        return m_subSlots![place - 1] is { } found && found != null ? found : null;
    }

    /// <summary>Also finds points that are no slots, such as bones.</summary>
    public Transform? GetSlot(string name) => GetSlot(SlotTool.GetSlot(name)) ?? Array.Find(m_subSlots ?? [], point => point != null && point.name == name);

    /// <summary>Adds this model and all that hang in its slots. The result is their number.</summary>
    public int FillSubsTo(List<ModelInfoCache>? list)
    {
        if (list == null) return 0;
        int before = list.Count;
        list.Add(this);
        Walk(list, static (list, _, model) =>
        {
            list.Add(model);
            return true;
        });
        return list.Count - before;
    }

    /// <summary>Adds the material caches of this model and of all in its slots. The result is their number.</summary>
    public int FillSubsTo(List<BaseMaterialsCache>? list)
    {
        if (list == null) return 0;
        int before = list.Count;
        AddCache(list, 0, this);
        Walk(list, AddCache);
        return list.Count - before;
    }

    /// <summary>Visits the models in the slots, and in theirs. Below a model for which the visit gives false nothing is visited.</summary>
    void Walk<C>(C context, Func<C, int, ModelInfoCache, bool> visit)
    {
        using GlobalBuffer<Transform[]> open = GlobalBuffer<Transform[]>.Get();
        if (m_subSlots != null) open.Add(m_subSlots);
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
                    if (slot.GetChild(i).gameObject.TryGetComponent(out ModelInfoCache? model) && visit(context, slotId, model) && model.m_subSlots is { Length: > 0 } further) open.Add(further);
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
