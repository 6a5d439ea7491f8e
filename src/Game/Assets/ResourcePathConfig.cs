using Morvek.Core;

namespace Game;

/// <summary>Which model stands in for one that is not there yet. The game has none.</summary>
public static class ResourcePathConfig
{
    public static string GetPlaceholderPath(string filePath, out ModelLODLevel lod, ModelLODLevel userLod)
    {
        lod = ModelLODLevel.Default;
        return "";
    }
}
