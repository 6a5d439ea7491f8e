using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Morvek.Base;

/// <summary>
/// What the platform's list lacks. Where a callback needs state, it is handed over as an argument of its own, so that the
/// callback captures nothing and calling it allocates nothing.
/// </summary>
public static class ListExtra
{
    /// <summary>The engine's way to a list's storage, when it has one.</summary>
    public static Func<object, Array?>? extractArrayFromListAPIProxy;

    public static T Back<T>(this List<T> list) => list[list.Count - 1];

    public static T Back<T>(this List<T>? list, T defaultValue) => IsEmpty(list) ? defaultValue : list.Back();

    public static T Front<T>(this List<T> list) => list[0];

    public static T Front<T>(this List<T>? list, T defaultValue) => IsEmpty(list) ? defaultValue : list[0];

    public static T PopBack<T>(this List<T> list) => Pop(list, list.Count - 1);

    public static T PopBack<T>(this List<T>? list, T defaultValue) => IsEmpty(list) ? defaultValue : list.PopBack();

    public static T PopFront<T>(this List<T> list) => Pop(list, 0);

    public static T PopFront<T>(this List<T>? list, T defaultValue) => IsEmpty(list) ? defaultValue : list.PopFront();

    public static void Resize<T>(this List<T> list, int sz) => list.Resize(sz, default!);

    /// <summary>Cuts the list to a size, or fills it up with a value.</summary>
    public static void Resize<T>(this List<T> list, int sz, T c)
    {
        int count = list.Count;
        if (sz < count) list.RemoveRange(sz, count - sz);
        else list.EnsureCapacity(sz);   // that grows in steps, for lists that get longer one by one
        for (int i = count; i < sz; i++) list.Add(c);
    }

    /// <summary>The list's live storage, longer than the list and valid until it grows.</summary>
    public static T[]? ExtractArrayFromList<T>(this List<T> list) =>
        extractArrayFromListAPIProxy == null ? TListExtra<T>.RflxGetItems(list) : (T[]?)extractArrayFromListAPIProxy(list);

    static bool IsEmpty<T>([NotNullWhen(false)] List<T>? list) => list == null || list.Count == 0;

    static T Pop<T>(List<T> list, int index)
    {
        T item = list[index];
        list.RemoveAt(index);
        return item;
    }

    public delegate int Comparison<in CTX, in T>(CTX ctx, T x, T y);

    /// <summary>Sorts in place, keeps equal elements in order and allocates nothing; quick for lists that are nearly sorted.</summary>
    public static void InsertionSort<T>(this IList<T> list, System.Comparison<T> comparison) =>
        list.InsertionSort(comparison, static (comparison, x, y) => comparison(x, y));

    /// <inheritdoc cref="InsertionSort{T}"/>
    public static void InsertionSort<CTX, T>(this IList<T> list, CTX ctx, Comparison<CTX, T> comparison)
    {
        int count = list.Count;
        for (int i = 1; i < count; i++)
        {
            T item = list[i];
            int place = i;
            for (; place > 0 && comparison(ctx, list[place - 1], item) > 0; place--) list[place] = list[place - 1];
            list[place] = item;
        }
    }

    /// <summary>Puts the elements into a random order, drawn from <see cref="Utils.Rand(int)"/>.</summary>
    public static void Shuffle<T>(this IList<T> list)
    {
        for (int left = list.Count; left > 1; left--)
        {
            int drawn = Utils.Rand(left);
            (list[drawn], list[left - 1]) = (list[left - 1], list[drawn]);
        }
    }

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
