using System;
using System.Collections.Generic;

namespace Morvek.Base;

partial class ListExtra
{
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
}
