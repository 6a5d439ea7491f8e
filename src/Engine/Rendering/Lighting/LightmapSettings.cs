using System;

namespace Engine;

public sealed class LightmapData
{
    public Texture2D? color { get; set; }
    public Texture2D? shadowMask { get; set; }
    public Texture2D? direction { get; set; }
}

/// <summary>Kept without effect.</summary>
public enum LightmapMode { NonDirectional = 0, Directional = 1 }

public static partial class LightmapSettings
{
    static LightmapData[] s_lightmaps = [];

    /// <summary>Replaced as a whole; a renderer whose index lies beyond the list is drawn without a lightmap.</summary>
    public static LightmapData[] lightmaps
    {
        get => (LightmapData[])s_lightmaps.Clone();
        set => s_lightmaps = value is null ? [] : (LightmapData[])value.Clone();
    }

    internal static LightmapData? Find(int index) => (uint)index < (uint)s_lightmaps.Length ? s_lightmaps[index] : null;

    public static LightmapMode lightmapsMode { get; set; }
}
