using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Methods that are called again and again by real time, so that they go on while the game is paused.</summary>
static class RepeatingCalls
{
    sealed class Entry(Behaviour owner, string method, double next, double every)
    {
        internal readonly Behaviour Owner = owner;
        internal readonly string Method = method;
        internal readonly double Every = every;
        internal double Next = next;
        internal bool IsCancelled;
    }

    static readonly List<Entry> s_entries = [];

    internal static void Add(Behaviour owner, string method, float first, float every)
    {
        // Without a number the first call comes at once.
        if (float.IsNaN(first)) first = 0;
        if (method != null) s_entries.Add(new Entry(owner, method, Time.unscaledTimeAsDouble + first, every));
    }

    internal static bool Has(Behaviour owner, string? method) => s_entries.Exists(entry => Matches(entry, owner, method));

    /// <summary>All of the component's calls when no method is named.</summary>
    internal static void Cancel(Behaviour owner, string? method)
    {
        foreach (var entry in s_entries) entry.IsCancelled |= Matches(entry, owner, method);
    }

    internal static void Run()
    {
        int count = s_entries.Count;
        for (int i = 0; i < count; i++)
        {
            var entry = s_entries[i];
            if (!entry.Owner) entry.IsCancelled = true;
            if (!entry.IsCancelled && entry.Next <= Time.unscaledTimeAsDouble) Call(entry);
        }
        s_entries.RemoveAll(static entry => entry.IsCancelled);
    }

    /// <summary>At most once per frame: calls that a long frame missed are left out.</summary>
    static void Call(Entry entry)
    {
        double late = Time.unscaledTimeAsDouble - entry.Next;
        if (entry.Every > 0) entry.Next += entry.Every * (Math.Floor(late / entry.Every) + 1);
        entry.Owner.CallByName(entry.Method, null);
    }

    static bool Matches(Entry entry, Behaviour owner, string? method) =>
        !entry.IsCancelled && ReferenceEquals(entry.Owner, owner) && (method == null || entry.Method == method);
}
