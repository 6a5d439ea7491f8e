using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// The listeners of an event and its copies. They may join and leave while they are being called, through any copy: a pass goes by
/// position over the live list, so during one nothing moves, and a listener that leaves is replaced by null.
/// </summary>
sealed class ListenerList<TListener>() : List<TListener?>(1) where TListener : Delegate
{
    int _passes;
    bool _hasNulls;

    public static void Join(ref ListenerList<TListener>? list, TListener? listener)
    {
        if (listener != null) (list ??= []).Add(listener);
    }

    public static void Join(ref ListenerList<TListener>? list, ListenerList<TListener>? others)
    {
        int count = others?.Count ?? 0;
        if (count > 0) list ??= [];
        for (int i = 0; i < count; i++) Join(ref list, others![i]);
    }

    /// <summary>During a pass all entries of the listener leave, otherwise the first.</summary>
    public void Leave(TListener? listener)
    {
        if (listener == null) return;
        if (_passes == 0)
        {
            Remove(listener);
            return;
        }
        for (int i = 0; i < Count; i++)
        {
            if (!listener.Equals(this[i])) continue;
            this[i] = null;
            _hasNulls = true;
        }
    }

    public void BeginPass() => _passes++;

    public void EndPass()
    {
        if (--_passes > 0 || !_hasNulls) return;
        RemoveAll(static listener => listener == null);
        _hasNulls = false;
    }
}
