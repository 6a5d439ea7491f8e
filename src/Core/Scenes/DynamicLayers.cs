using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Hands the layers that the project keeps free to names of the game. One layer serves several names as long as they use it for
/// different things.
/// </summary>
public static class DynamicLayers
{
    const string DefaultPrefix = "LAYER_CUSTOM";

    static readonly List<BuiltinLayer> s_builtInLayers = [];
    static readonly Dictionary<string, BuildinLayerIndexWithUsage> s_usedLayers = [];

    public static int definedCount => s_builtInLayers.Count;

    public static void Clear()
    {
        s_builtInLayers.Clear();
        s_usedLayers.Clear();
    }

    /// <summary>Registers the layers whose numbers are the constants of a class, and returns how many are new.</summary>
    /// <param name="valueEnum">Only the count of its values matters: no more constants than that are looked at.</param>
    /// <param name="prefix">How the names of free layers begin. Empty stands for the usual one, null takes every layer.</param>
    public static int RegisterCustomBuiltinLayers(Type? valueEnum, Type? nameType, string? prefix)
    {
        if (valueEnum is not { IsEnum: true } || nameType is not { IsClass: true }) return 0;
        if (prefix == "") prefix = DefaultPrefix;
        int before = s_builtInLayers.Count;
        foreach (int layer in nameType.GetAllPublicConstantValues<int>().Take(Enum.GetValues(valueEnum).Length))
        {
            string name = LayerMask.LayerToName(layer);
            if (prefix != null && !name.StartsWith(prefix, StringComparison.Ordinal)) continue;
            if (!s_builtInLayers.Exists(known => known.name == name)) s_builtInLayers.Add(new BuiltinLayer(name, layer));
        }
        return s_builtInLayers.Count - before;
    }

    /// <summary>False when the name has a layer already, or when every layer is taken for this usage.</summary>
    /// <param name="usage">Counts modulo 32.</param>
    public static bool RemapUserLayer(string? userLayerName, int userLayer, int usage)
    {
        if (string.IsNullOrEmpty(userLayerName) || s_usedLayers.ContainsKey(userLayerName)) return false;
        int bit = 1 << usage, index = s_builtInLayers.FindIndex(layer => (layer.usageMask & bit) == 0);
        if (index < 0) return false;
        s_builtInLayers[index].usageMask |= bit;
        s_usedLayers.Add(userLayerName, new BuildinLayerIndexWithUsage(index, userLayer, usage));
        return true;
    }

    /// <summary>-1 for a name without a layer.</summary>
    public static int ConvertUserLayer2Engine(string userLayerName) =>
        s_usedLayers.TryGetValue(userLayerName, out BuildinLayerIndexWithUsage? used) ? s_builtInLayers[used.index].engineLayer : -1;

    public static void Dump() =>
        DynamicNames.Dump(nameof(DynamicLayers), s_builtInLayers.Select(layer => layer.name), s_usedLayers.Select(used => (used.Key, used.Value.index)));

    sealed class BuiltinLayer(string name, int engineLayer)
    {
        internal readonly string name = name;
        internal readonly int engineLayer = engineLayer;
        internal int usageMask;
    }

    sealed record BuildinLayerIndexWithUsage(int index, int userLayer, int usage);
}
