using System;

namespace Engine;

public partial struct LayerMask
{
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
