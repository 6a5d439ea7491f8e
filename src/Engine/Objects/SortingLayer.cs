namespace Engine;

/// <summary>A named step of the drawing order. The id never changes; the value says where the layer stands among the others.</summary>
public readonly record struct SortingLayer(string name, int id, int value)
{
    public static SortingLayer[] layers => ProjectTable.Current.SortingLayers;

    /// <summary>An unknown layer counts as the default one.</summary>
    internal static int ValueOf(int id)
    {
        if (id == 0) return 0;
        foreach (var layer in ProjectTable.Current.SortingLayers)
            if (layer.id == id) return layer.value;
        return 0;
    }
}
