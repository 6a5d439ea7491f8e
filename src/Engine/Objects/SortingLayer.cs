namespace Engine;

/// <summary>A named step of the drawing order. The id never changes; the value says where the layer stands among the others.</summary>
public readonly record struct SortingLayer(string name, int id, int value)
{
    public static SortingLayer[] layers => ProjectTable.Current.SortingLayers;
}
