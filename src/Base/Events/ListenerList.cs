using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// What the events of all arities share: listeners that may be added and removed while they are being called. A pass goes
/// by position over the live list, so during one nothing moves: a removed listener only leaves a null behind.
/// </summary>
struct ListenerList<TListener> where TListener : Delegate
{
    List<TListener?>? m_calleeList;
    int m_recurCallDepth;

    /// <summary>One-based position of the lowest null that a running pass has to clear away; 0 when there is none.</summary>
    int m_indexFirstNull;

    public readonly List<TListener?>? All => m_calleeList;

    public readonly int Count => m_calleeList?.Count ?? 0;

    public void Add(TListener? listener)
    {
        if (listener == null) return;
        m_calleeList ??= new List<TListener?>(1);
        m_calleeList.Add(listener);
    }

    public void Remove(TListener? listener)
    {
        if (listener == null || m_calleeList == null) return;
        if (m_recurCallDepth == 0)
        {
            m_calleeList.Remove(listener);
            return;
        }
        for (int i = m_calleeList.Count - 1; i >= 0; i--)
        {
            if (!listener.Equals(m_calleeList[i])) continue;
            m_calleeList[i] = null;
            if (m_indexFirstNull == 0 || m_indexFirstNull > i + 1) m_indexFirstNull = i + 1;
        }
    }

    public void Append(List<TListener?>? others)
    {
        if (others == null || others.Count == 0) return;
        m_calleeList ??= [];
        int count = others.Count;
        for (int i = 0; i < count; i++) Add(others[i]);
    }

    public List<TListener?> BeginPass()
    {
        m_recurCallDepth++;
        return m_calleeList!;
    }

    /// <summary>Ends a pass over the list that it began with, which the event may have dropped meanwhile.</summary>
    public void EndPass(List<TListener?> called)
    {
        if (m_recurCallDepth > 0) m_recurCallDepth--;
        if (m_recurCallDepth > 0 || m_indexFirstNull == 0) return;
        called.RemoveAll(static listener => listener == null);
        m_indexFirstNull = 0;
    }
}
