using System;
using System.Collections.Generic;

namespace Morvek.Base;

public static class EnumerableExtensions
{
    /// <summary>The first match or the default value; the predicate is handed a value of the caller and captures nothing.</summary>
    public static TSource? FirstOrDefault<TSource, C>(this IList<TSource> source, C ctx, Func<TSource, C, bool> predicate)
    {
        int index = source.FindIndex(ctx, predicate);
        return index < 0 ? default : source[index];
    }
}
