/*
 * Sorts components in place through one long key each, made of execution order and position; a
 * list already in order is left untouched.
 */
using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

static class ExecutionOrder
{
    static long[] s_keys = new long[64];

    /// <summary>Sorts by execution order; equal ones keep their places.</summary>
    internal static void Sort(List<Component> components)
    {
        Span<Component> items = CollectionsMarshal.AsSpan(components);
        bool sorted = true;
        for (int i = 1; i < items.Length && sorted; i++) sorted = items[i - 1].Class.Order <= items[i].Class.Order;
        if (sorted) return;

        if (s_keys.Length < items.Length) s_keys = new long[items.Length * 2];
        Span<long> keys = s_keys.AsSpan(0, items.Length);
        // The position in the low half breaks ties, since the span sort is not stable. Order -1 at
        // index 2 gives -4294967294, below order 0 at index 0, which gives 0.
        for (int i = 0; i < items.Length; i++) keys[i] = (long)items[i].Class.Order << 32 | (uint)i;
        keys.Sort(items);
    }
}
