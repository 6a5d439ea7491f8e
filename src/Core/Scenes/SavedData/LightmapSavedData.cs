using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>The baked light of a scene, put in place when the scene wakes. It hangs on the part of the scene that never moves.</summary>
public sealed class LightmapSavedData : Behaviour
{
    public List<RendererInfo>? m_RendererInfo;
    public List<Texture2D?>? m_Lightmaps;
    /// <summary>These lists can be shorter than that of the lightmaps, or null.</summary>
    public List<Texture2D?>? m_ShadowMasks, m_LightmapDirs;
    public bool valid;
    public bool? renderersEnabled;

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
        foreach (RendererInfo info in m_RendererInfo ?? []) Apply(info);
        if (!valid || m_Lightmaps == null) return;
        var lightmaps = new LightmapData[m_Lightmaps.Count];
        for (int i = 0; i < lightmaps.Length; i++)
        {
            bool isWhole = TryGet(m_Lightmaps, i, out Texture2D? color) & TryGet(m_ShadowMasks, i, out Texture2D? mask)
                & TryGet(m_LightmapDirs, i, out Texture2D? direction);
            if (!isWhole) return;
            lightmaps[i] = new LightmapData { color = color, shadowMask = mask, direction = direction };
        }
        LightmapSettings.lightmaps = lightmaps;
    }

    public void Save() => Debug.LogError("SaveLightmap only for editor script!");

    void Awake()
    {
        Load();
        (m_RendererInfo, m_Lightmaps) = (null, null);
    }

    static void Apply(in RendererInfo info)
    {
        if (info.renderer == null) return;
        // The vertices of joined meshes already contain the scale and offset.
        if (!info.renderer.isPartOfStaticBatch)
            (info.renderer.lightmapIndex, info.renderer.lightmapScaleOffset) = (info.lightmapIndex, info.lightmapOffsetScale);
        if (info.additionalVertexStreams != null && info.renderer is MeshRenderer mesh) mesh.additionalVertexStreams = info.additionalVertexStreams;
    }

    /// <summary>False for a texture that is listed and missing.</summary>
    static bool TryGet(List<Texture2D?>? list, int index, out Texture2D? texture)
    {
        texture = index < list?.Count ? list[index] : null;
        return texture != null || index >= (list?.Count ?? 0);
    }
}
