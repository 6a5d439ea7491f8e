using System.Collections.Generic;
using System.Text;

namespace Morvek.Base;

/// <summary>Spare text builders, ordinary and large ones. Any thread.</summary>
public static class StringBuilderPool
{
    const int BigBoundary = 512, MaxKeptCapacity = 204800, MaxNormal = 32, MaxBig = 4;

    public static readonly List<StringBuilder> big = Preload(2, 512);
    public static readonly List<StringBuilder> normal = Preload(8, 256);

    static readonly object s_lock = new();

    static List<StringBuilder> Preload(int count, int capacity)
    {
        var builders = new List<StringBuilder>(count);
        for (int i = 0; i < count; i++) builders.Add(new StringBuilder(capacity));
        return builders;
    }

    public static StringBuilder Alloc(bool bigHint = false)
    {
        lock (s_lock)
        {
            List<StringBuilder> spares = bigHint ? big : normal;
            if (spares.Count == 0) return new StringBuilder();
            StringBuilder sb = spares[^1];
            spares.RemoveAt(spares.Count - 1);
            sb.Length = 0;
            return sb;
        }
    }

    /// <summary>Takes the builder back, empties it and clears the caller's reference.</summary>
    public static void Free(ref StringBuilder? sb, bool checkSize = true)
    {
        if (sb == null) return;
        int capacity = sb.Capacity;
        sb.Length = 0;
        if (capacity <= BigBoundary) Keep(normal, MaxNormal, sb, capacity);
        else if (capacity <= MaxKeptCapacity) Keep(big, MaxBig, sb, capacity);
        sb = null;
    }

    static void Keep(List<StringBuilder> spares, int limit, StringBuilder sb, int capacity)
    {
        lock (s_lock)
        {
            if (spares.Count < limit)
            {
                spares.Add(sb);
                return;
            }
            // A random place instead of a search: over time the list drifts towards larger builders.
            int i = Random.Shared.Next(spares.Count);
            if (spares[i].Capacity < capacity) spares[i] = sb;
        }
    }
}
