/*
 * Hides a scene's renderers and shows them again, counting the callers in a GOU_CounterGroup on
 * the same object. EnableAllRenderers first makes sure the renderer lists exist, then moves the
 * counter, and only the first hide and the last release go on to Show. Dynamic renderers are
 * switched one by one; the static part is switched as one object if it has a root of its own, else
 * through its list. Failures are logged and do not reach the caller.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Morvek.Gfx;

// A scene comes back when all who hid it have shown it again.
partial class SceneObjectCache
{
    const string HideCounter = "HideSceneRoot", StaticPart = "[static]";

    public List<RendererInfo>? m_allDynamicRendererInfos, m_allStaticRendererInfos;

    public void ToggleAllRenderers_On() => EnableAllRenderers(true);
    public void ToggleAllRenderers_Off() => EnableAllRenderers(false);

    public bool IsHidden() => TryGetComponent(out GOU_CounterGroup? counters) && counters.TryGet(HideCounter, out int hiders) && hiders > 0;

    public void EnableAllRenderers(bool enable)
    {
        try
        {
            CollectAllRenderers();
            var counters = EngineUtils.RequireComponent<GOU_CounterGroup>(gameObject)!;
            // Two hides give 1 and 2, so only the first switches; two releases then give 1 and 0,
            // so only the second does.
            if (enable ? counters.ReleaseCounter(HideCounter, true) == 0 : counters.AddCounter(HideCounter) == 1) Show(enable);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }

    void Show(bool enable)
    {
        Enable(m_allDynamicRendererInfos, enable);
        if (m_staticRenderersRoot != null) m_staticRenderersRoot.SetActive(enable);
        else Enable(m_allStaticRendererInfos, enable);
    }

    static void Enable(List<RendererInfo>? infos, bool enable)
    {
        foreach (RendererInfo info in infos ?? [])
        {
            // A renderer may have been destroyed since the lists were made.
            if (info.renderer != null) info.renderer.enabled = enable;
        }
    }

    /// <summary>Once; what the scene gets later is not hidden with it.</summary>
    void CollectAllRenderers()
    {
        // Two empty lists do not count as collected, so such a scene is searched again at the next
        // call.
        if (m_allDynamicRendererInfos is { Count: > 0 } || m_allStaticRendererInfos is { Count: > 0 }) return;
        (m_staticRenderersRoot, m_allDynamicRendererInfos) = (null, []);
        m_staticObjectsRoot = EngineUtils.GetComponentInChildren<LightmapSavedData>(transform, 2);
        if (m_staticObjectsRoot == null)
        {
            Collect(transform, m_allDynamicRendererInfos);
            return;
        }
        Transform fixedPart = m_staticObjectsRoot.transform;
        if (fixedPart.Find(StaticPart) is { } found && found != null) m_staticRenderersRoot = found.gameObject;
        for (int i = 0; i < transform.childCount; i++)
        {
            Transform child = transform.GetChild(i);
            if (child != fixedPart) Collect(child, m_allDynamicRendererInfos);
        }
        m_allStaticRendererInfos = [];
        if (m_staticRenderersRoot == null) Collect(fixedPart, m_allStaticRendererInfos);
    }

    static void Collect(Transform root, List<RendererInfo> infos)
    {
        using var renderers = GlobalBuffer<Renderer>.Get();
        // False leaves out renderers on inactive objects, so these get into no list.
        root.GetComponentsInChildren(false, renderers);
        foreach (Renderer renderer in renderers)
        {
            var info = new RendererInfo();
            info.Init(renderer);
            infos.Add(info);
        }
    }
}
