using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace GOData;

/// <summary>
/// Gives sorting layer and order of the object's renderer. The order can follow the object's position: what stands farther down is drawn later.
/// </summary>
public sealed class GOD_SortingLayer : GOU_Data
{
    [Stored] RendererInfo? m_renderer;
    [Stored] List<RendererInfo>? m_otherRenderers;
    [Stored] PositionOrderMapping m_orderMapping;
    /// <summary>The object's position is multiplied by x, then y is added.</summary>
    [Stored] Vector2 m_srcScaleOffset = new(1, 0);
    /// <summary>Positions in the first range are mapped to drawing orders in the second one.</summary>
    [Stored] Vector2 m_srcMappingRange, m_dstMappingRange;

    public enum PositionOrderMapping { None = 0, PositionX = 1, PositionY = 2, PositionZ = 3, LocalPositionX = 4, LocalPositionY = 5, LocalPositionZ = 6 }

    /// <summary>A renderer as it was when it was found.</summary>
    public sealed class RendererInfo
    {
        public Renderer? renderer;
        public short sortingLayerID, sortingOrder;
    }

    public PositionOrderMapping orderMapping
    {
        get => m_orderMapping;
        set
        {
            m_orderMapping = value;
            if (value != PositionOrderMapping.None) enabled = true;
        }
    }

    public bool ShowMappingRangeGUI() => m_orderMapping != PositionOrderMapping.None;

    public override SValue GetValueData() =>
        SValue.Ctor(m_renderer?.renderer is { } own && own != null ? new Vector2Int(own.sortingLayerID, own.sortingOrder) : new Vector2Int(-1, -1));

    void Awake()
    {
        if (m_renderer?.renderer != null) return;
        using var found = GlobalBuffer<Renderer>.Get();
        GetComponentsInChildren(false, found);
        List<RendererInfo> infos = found.ConvertAll(static item =>
            new RendererInfo { renderer = item, sortingLayerID = (short)item.sortingLayerID, sortingOrder = (short)item.sortingOrder });
        m_renderer = infos.Count > 0 ? infos[0] : null;
        m_otherRenderers = infos.Count > 1 ? infos.GetRange(1, infos.Count - 1) : null;
    }

    void OnEnable()
    {
        if (m_renderer?.renderer == null) m_renderer = null;
        m_otherRenderers?.RemoveAll(static info => info.renderer == null);
        if (m_otherRenderers is { Count: 0 }) m_otherRenderers = null;
        if (m_renderer == null && m_otherRenderers == null) enabled = false;
    }

    void Update()
    {
        if (m_orderMapping == PositionOrderMapping.None || m_renderer == null && m_otherRenderers == null)
        {
            enabled = false;
            return;
        }
        int order = OrderAt(m_orderMapping < PositionOrderMapping.LocalPositionX ? transform.position : transform.localPosition);
        Set(m_renderer, order);
        for (int i = 0; i < m_otherRenderers?.Count; i++) Set(m_otherRenderers[i], order);
    }

    int OrderAt(Vector3 position)
    {
        float place = position[((int)m_orderMapping - 1) % 3] * m_srcScaleOffset.x + m_srcScaleOffset.y;
        float part = (Limit(place, m_srcMappingRange) - m_srcMappingRange.x) / (m_srcMappingRange.y - m_srcMappingRange.x);
        if (float.IsNaN(part)) return 0;
        float order = Limit(m_dstMappingRange.x + (m_dstMappingRange.y - m_dstMappingRange.x) * part, m_dstMappingRange);
        return (int)Math.Clamp(order, short.MinValue, short.MaxValue);
    }

    /// <summary>Also for a range that is given the wrong way round.</summary>
    static float Limit(float value, Vector2 range) => value < range.x ? range.x : value > range.y ? range.y : value;

    static void Set(RendererInfo? info, int order)
    {
        if (info?.renderer is { } renderer && renderer != null) renderer.sortingOrder = order;
    }
}
