using System.Collections.Generic;

namespace Engine;

/// <summary>Lists for passes over components that may start another pass inside a callback.</summary>
static class Scratch<T>
{
    static readonly Stack<List<T>> s_free = new();

    internal static List<T> Rent() => s_free.TryPop(out List<T>? list) ? list : [];

    internal static void Return(List<T> list)
    {
        list.Clear();
        s_free.Push(list);
    }

    /// <summary>An array of the list's items; the list is returned for reuse.</summary>
    internal static T[] ToArray(List<T> list)
    {
        T[] items = list.ToArray();
        Return(list);
        return items;
    }
}
