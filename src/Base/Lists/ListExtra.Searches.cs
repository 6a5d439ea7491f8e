using System;
using System.Collections.Generic;

namespace Morvek.Base;

partial class ListExtra
{
    public static int FindIndex<T, C>(this IList<T> list, C ctx, Func<T, C, bool> match)
    {
        int count = list.Count;
        for (int i = 0; i < count; i++)
            if (match(list[i], ctx)) return i;
        return -1;
    }

    public static int FindLastIndex<T, C>(this IList<T> list, C ctx, Func<T, C, bool> match)
    {
        for (int i = list.Count - 1; i >= 0; i--)
            if (match(list[i], ctx)) return i;
        return -1;
    }

    public static bool RemoveFirstOf<T, C>(this IList<T> list, C ctx, Func<T, C, bool> match) =>
        TryRemoveAt(list, list.FindIndex(ctx, match));

    public static bool RemoveLastOf<T, C>(this IList<T> list, C ctx, Func<T, C, bool> match) =>
        TryRemoveAt(list, list.FindLastIndex(ctx, match));

    /// <inheritdoc cref="RemoveAllEx{T,C}"/>
    public static int RemoveAll<T, C>(this List<T> list, C ctx, Func<T, C, bool> match) => list.RemoveAllEx(ctx, match);

    /// <summary>Removes every match in one pass, keeps the order of the others and returns how many went.</summary>
    public static int RemoveAllEx<T, C>(this List<T> list, C ctx, Func<T, C, bool> match)
    {
        int count = list.Count;
        int kept = list.FindIndex(ctx, match);
        if (kept < 0) return 0;
        for (int i = kept + 1; i < count; i++)
            if (!match(list[i], ctx)) list[kept++] = list[i];
        list.RemoveRange(kept, count - kept);
        return count - kept;
    }

    /// <summary>Removes what is null from startIndex on; destroyed engine objects count as null.</summary>
    public static int RemoveAllNull<T>(this List<T> list, int startIndex) where T : class?
    {
        int count = list.Count;
        int kept = startIndex;
        for (int i = startIndex; i < count; i++)
            if (list[i] is { } item && !item.Equals(null)) list[kept++] = item;
        if (kept < count) list.RemoveRange(kept, count - kept);
        return Math.Max(0, count - kept);
    }

    /// <summary>Removes an element by moving the last one into its place.</summary>
    public static bool RemoveAtUnordered<T>(this List<T> list, int index)
    {
        int last = list.Count - 1;
        if (index < 0 || index > last) return false;
        list[index] = list[last];
        list.RemoveAt(last);
        return true;
    }

    static bool TryRemoveAt<T>(IList<T> list, int index)
    {
        if (index >= 0) list.RemoveAt(index);
        return index >= 0;
    }
}
