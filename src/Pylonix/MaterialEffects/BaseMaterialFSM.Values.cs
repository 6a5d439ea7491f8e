using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

partial class BaseMaterialFSM
{
    /// <summary>By the slots (upper half) and the property.</summary>
    Dictionary<long, DataTableEx.Value>? m_props;
    Color? m_tintColor;
    /// <summary>By what the state scaled the colours, in the frame in which it did.</summary>
    Color m_stateColor;
    int m_colorModFrame = -1;

    public int colorModFrame => m_colorModFrame;
    public Color? GetTintColor() => m_tintColor;

    /// <summary>Gives the one before. One that is taken off is seen until the model comes to rest, at once on one that rests already.</summary>
    public Color? SetTintColor(Color? color)
    {
        Color? before = m_tintColor;
        m_tintColor = color;
        if (color == null) CommitAtRest();
        else if (m_currentState?.id is (uint)StateId.None or (uint)StateId.Normal) TryTransTo(StateId.Normal, null);
        return before;
    }

    /// <summary>Stays for parts that the model gets later.</summary>
    public void SetProperty<T>(int id, T value, int subSlotMask)
    {
        CommitPropsToShaders(id, value, subSlotMask);
        m_props ??= [];
        long key = (long)subSlotMask << 32 | (uint)id;
        if (!m_props.TryGetValue(key, out DataTableEx.Value? kept)) m_props[key] = kept = new DataTableEx.Value();
        DataTableEx.Writer<T>.invoke(kept, value);
    }

    public int CommitPropsToShaders<T>(int id, T value, int subSlotMask)
    {
        int written = 0;
        _writtenColor = null;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask)) written += ShaderFactory.CommitPropsToShaders(cache, id, value);
        return written;
    }

    public int CommitPropsToShaders(int id, DataTableEx.Value value, int subSlotMask)
    {
        int written = 0;
        _writtenColor = null;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask)) written += ShaderFactory.CommitPropsToShaders(cache, id, value);
        return written;
    }

    /// <summary>For the colour that every material has.</summary>
    public int CommitPropsToShaders(in Color color, ColorFieldMask mask, ColorModifyType modifyType, int subSlotMask, bool withTintColor, ColorSourceType source)
    {
        int written = 0;
        _writtenColor = null;
        Color? tint = withTintColor ? m_tintColor : null;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask)) written += ShaderFactory.CommitPropsToShaders(cache, ShaderFactory._Color, color, mask, modifyType, tint, source);
        return written;
    }

    /// <summary>Scales the shared colours, and lets the colour modifiers of this frame go on from there.</summary>
    internal void CommitStateColor(in Color scale)
    {
        m_stateColor = scale * (m_tintColor ?? Color.white);
        m_colorModFrame = Time.frameCount;
        CommitPropsToShaders(m_stateColor, ColorFieldMask.RGBA, ColorModifyType.Modulate, AllSlots, false, ColorSourceType.Original);
    }

    void CommitKeptProps()
    {
        if (m_props == null) return;
        foreach ((long key, DataTableEx.Value value) in m_props) CommitPropsToShaders((int)key, value, (int)(key >> 32));
    }
}
