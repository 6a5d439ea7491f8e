namespace Engine;

public sealed class LightmapData
{
    public Texture2D? color { get; set; }
    public Texture2D? shadowMask { get; set; }
    public Texture2D? direction { get; set; }
}

/// <summary>Kept without effect.</summary>
public enum LightmapMode { NonDirectional = 0, Directional = 1 }

/// <summary>The lightmaps of the active scene.</summary>
public static class LightmapSettings
{
    /// <summary>Replaced as a whole; a renderer whose index lies beyond the list is drawn without a lightmap.</summary>
    public static LightmapData[] lightmaps
    {
        get => (LightmapData[])SceneManager.Active.Lighting.Lightmaps.Clone();
        set => SceneManager.Active.Lighting.Lightmaps = value is null ? [] : (LightmapData[])value.Clone();
    }

    public static LightmapMode lightmapsMode { get; set; }

    internal static LightmapData? Find(int index)
    {
        if (index < 0) return null;
        var lightmaps = SceneManager.Active.Lighting.Lightmaps;
        return index < lightmaps.Length ? lightmaps[index] : null;
    }
}
