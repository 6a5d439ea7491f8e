using System;

namespace Engine;

/// <summary>One bit per layer; 0 is none, -1 all.</summary>
public struct LayerMask
{
    public int value;

    /// <summary>The mask of one layer. An unknown layer, -1, gives bit 31.</summary>
    public static LayerMask Of(int layer) => 1 << (layer & 31);

    public readonly bool Contains(int layer) => (value & 1 << (layer & 31)) != 0;

    public static implicit operator int(LayerMask mask) => mask.value;
    public static implicit operator LayerMask(int value) => new() { value = value };

    public override readonly string ToString() => value.ToString();

    /// <summary>-1 for a name that no layer has.</summary>
    public static int NameToLayer(string name) => Array.IndexOf(ProjectTable.Current.Layers, name);

    /// <summary>Empty for a number without a layer.</summary>
    public static string LayerToName(int layer) => layer is >= 0 and < 32 ? ProjectTable.Current.Layers[layer] : "";

    /// <summary>For scripts, which can pass no spans.</summary>
    public static int GetMask(string[] names) => GetMask(names.AsSpan());

    /// <summary>Names that no layer has count for nothing.</summary>
    public static int GetMask(params ReadOnlySpan<string> names)
    {
        int mask = 0;
        foreach (string name in names)
        {
            if (NameToLayer(name) is >= 0 and int layer) mask |= 1 << layer;
        }
        return mask;
    }
}
