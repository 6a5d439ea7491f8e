using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>
/// The baked light of a scene, put in place when the scene wakes. It hangs on the part of the scene that never moves. Further parts can come with theirs,
/// which gets places of its own in the scene's list.
/// </summary>
public sealed class LightmapSavedData : Behaviour
{
    /// <summary>Those whose lightmaps are in use.</summary>
    static readonly List<LightmapSavedData> s_loaded = [];

    public List<RendererInfo>? m_RendererInfo;
    public List<Texture2D?>? m_Lightmaps;
    /// <summary>These lists can be shorter than that of the lightmaps, or null.</summary>
    public List<Texture2D?>? m_ShadowMasks, m_LightmapDirs;
    public bool valid;
    public bool? renderersEnabled;
    Scene _scene;
    /// <summary>The places of its lightmaps in that scene's list.</summary>
    int _first, _end;

    public struct RendererInfo
    {
        public Renderer? renderer;
        public int lightmapIndex;
        /// <summary>Scale in x and y, offset in z and w.</summary>
        public Vector4 lightmapOffsetScale;
        public Mesh? additionalVertexStreams;
    }

    /// <summary>Lightmaps of which one is missing are left out altogether.</summary>
    public void Load()
    {
        bool isLoaded = valid && FindLightmaps() is { } lightmaps && Place(lightmaps);
        foreach (RendererInfo info in m_RendererInfo ?? []) Apply(info, isLoaded ? _first : 0);
    }

    LightmapData[]? FindLightmaps()
    {
        if (m_Lightmaps == null) return null;
        var lightmaps = new LightmapData[m_Lightmaps.Count];
        for (int i = 0; i < lightmaps.Length; i++)
        {
            bool isWhole = TryGet(m_Lightmaps, i, out Texture2D? color) & TryGet(m_ShadowMasks, i, out Texture2D? mask)
                & TryGet(m_LightmapDirs, i, out Texture2D? direction);
            if (!isWhole) return null;
            lightmaps[i] = new LightmapData { color = color, shadowMask = mask, direction = direction };
        }
        return lightmaps;
    }

    /// <summary>Those of other parts keep their places; what nobody uses any more gives way.</summary>
    bool Place(LightmapData[] lightmaps)
    {
        s_loaded.Remove(this);
        _scene = SceneManager.GetActiveScene();
        (int first, int end) = (0, lightmaps.Length);
        for (int i = 0; i < s_loaded.Count; i++)
        {
            LightmapSavedData other = s_loaded[i];
            if (other._scene != _scene || other._first >= first + lightmaps.Length || other._end <= first) continue;
            (first, i) = (other._end, -1);
        }
        (_first, _end) = (first, first + lightmaps.Length);
        s_loaded.Add(this);
        foreach (LightmapSavedData other in s_loaded)
        {
            if (other._scene == _scene) end = System.Math.Max(end, other._end);
        }
        LightmapData[] all = LightmapSettings.lightmaps;
        int before = all.Length;
        System.Array.Resize(ref all, end);
        for (int i = before; i < end; i++) all[i] = new LightmapData();
        lightmaps.CopyTo(all, first);
        LightmapSettings.lightmaps = all;
        return true;
    }

    public void Save() => Debug.LogError("SaveLightmap only for editor script!");

    void Awake()
    {
        Load();
        (m_RendererInfo, m_Lightmaps) = (null, null);
    }

    void OnDestroy() => s_loaded.Remove(this);

    static void Apply(in RendererInfo info, int first)
    {
        if (info.renderer == null) return;
        int index = info.lightmapIndex < 0 ? info.lightmapIndex : info.lightmapIndex + first;
        // The vertices of joined meshes already contain the scale and offset.
        if (!info.renderer.isPartOfStaticBatch) (info.renderer.lightmapIndex, info.renderer.lightmapScaleOffset) = (index, info.lightmapOffsetScale);
        else if (first > 0) info.renderer.lightmapIndex = index;
        if (info.additionalVertexStreams != null && info.renderer is MeshRenderer mesh) mesh.additionalVertexStreams = info.additionalVertexStreams;
    }

    /// <summary>False for a texture that is listed and missing.</summary>
    static bool TryGet(List<Texture2D?>? list, int index, out Texture2D? texture)
    {
        texture = index < list?.Count ? list[index] : null;
        return texture != null || index >= (list?.Count ?? 0);
    }
}
