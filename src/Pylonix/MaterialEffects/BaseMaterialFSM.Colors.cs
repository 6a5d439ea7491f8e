using System.Collections.Generic;
using Engine;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

// Colour modifiers run in every state but the resting one. The last colour stays when one ends, until a state writes colours again.
partial class BaseMaterialFSM
{
    /// <summary>By priority, then in the order in which they began.</summary>
    List<ColorModAddon>? m_colorFXs;
    /// <summary>What they wrote last; none when something else has changed the colours since.</summary>
    Color? _writtenColor;

    public List<ColorModAddon>? colorFXs => m_colorFXs;
    public int addonsCount => m_colorFXs?.Count ?? 0;

    public bool Exists(ColorFX type) => Find(type) >= 0;

    /// <summary>The modifier's number; 0 when the model has one already and cannot have two.</summary>
    public int StartColorFX(ColorFX type)
    {
        if (type is < 0 or >= ColorFX._Count || ColorModAddon.GetDetail(type).unique && Exists(type)) return 0;
        FinishTransition();
        if (m_currentState is not { id: not (uint)StateId.None }) TryTransTo(StateId.Normal, null);
        m_colorFXs ??= [];
        ColorModAddon modifier = ColorModAddon.Create(type, this);
        int place = m_colorFXs.FindIndex(running => modifier.CompareTo(running) < 0);
        m_colorFXs.Insert(place < 0 ? m_colorFXs.Count : place, modifier);
        modifier.Start();
        Update(0);
        return modifier.id;
    }

    public bool StopColorFX(ColorFX type)
    {
        int before = addonsCount;
        for (int place = Find(type); place >= 0; place = Find(type)) EndAt(place);
        return addonsCount < before;
    }

    public bool StopColorFX(int id)
    {
        int place = m_colorFXs?.FindIndex(running => running.id == id) ?? -1;
        if (place >= 0) EndAt(place);
        return place >= 0;
    }

    public bool StopAllColorFX()
    {
        if (m_colorFXs == null) return false;
        while (m_colorFXs.Count > 0) EndAt(m_colorFXs.Count - 1);
        m_colorFXs = null;
        return true;
    }

    public bool RefreshAllColorFX()
    {
        foreach (ColorModAddon modifier in m_colorFXs ?? []) modifier.Reflush();
        return m_colorFXs != null;
    }

    void CommitColorFX(float dt)
    {
        if (m_colorFXs is not { Count: > 0 } || m_currentState is not { id: not (uint)StateId.None }) return;
        Color color = Color.white;
        ColorFieldMask mask = 0;
        for (int i = 0; i < m_colorFXs.Count; i++)
        {
            ColorModAddon modifier = m_colorFXs[i];
            if (modifier.Update(dt))
            {
                ref readonly ColorModAddon.EffectDetail detail = ref ColorModAddon.effectDetails[(int)modifier.type];
                color = ShaderFactory.CombineColor(color, modifier.color, detail.modType, ColorFieldMask.All);
                mask |= detail.mask;
            }
            else m_colorFXs.RemoveAt(i--);
        }
        if (m_colorFXs.Count == 0) return;
        // Always from the shared colour: what was written before in this frame may hold these modifiers already.
        color = ShaderFactory.CombineColor(Color.white, color, ColorModifyType.Modulate, mask);
        if (m_colorModFrame == Time.frameCount) color *= m_stateColor;
        if (color == _writtenColor) return;
        CommitPropsToShaders(color, ColorFieldMask.RGBA, ColorModifyType.Modulate, AllSlots, false, ColorSourceType.Original);
        _writtenColor = color;
    }

    int Find(ColorFX type)
    {
        for (int i = 0; i < addonsCount; i++)
        {
            if (m_colorFXs![i].type == type) return i;
        }
        return -1;
    }

    void EndAt(int place)
    {
        ColorModAddon modifier = m_colorFXs![place];
        m_colorFXs.RemoveAt(place);
        modifier.End();
    }
}
