using System.Collections.Generic;

namespace Engine;

/// <summary>Places of the project's sorting layers in draw order, by the ids that renderers hold.</summary>
static class SortingLayers
{
    static readonly Dictionary<int, int> s_values = [];

    /// <summary>The default layer 0, and every unknown one, has the value 0.</summary>
    internal static int ValueOf(int id) => id == 0 ? 0 : s_values.GetValueOrDefault(id);

    internal static void Set(int id, int value) => s_values[id] = value;
}
