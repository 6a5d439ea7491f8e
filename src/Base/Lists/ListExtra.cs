using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Morvek.Base;

/// <summary>
/// What the platform's list lacks. Where a callback needs state, it is handed over as an argument of its own, so that the
/// callback captures nothing and calling it allocates nothing.
/// </summary>
public static partial class ListExtra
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
        else if (list.Capacity < sz) list.Capacity = sz;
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
}
