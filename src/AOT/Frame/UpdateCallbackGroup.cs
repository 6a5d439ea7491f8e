using System;
using System.Collections.Generic;
using Morvek.Core;

namespace Launcher;

/// <summary>
/// Actions that run once per call, in ascending order of their ids, equal ones as they came. An action may add and remove others
/// while they run: a new one waits for the next run, a removed one is not called any more.
/// </summary>
public sealed class UpdateCallbackGroup
{
    const int MostMergedOneByOne = 2, FewestForInsertion = 4;

    // The action of a removed entry is null; the next run drops the entry.
    readonly List<(int orderId, Action? action)> m_updateItems = [];
    readonly List<(int orderId, Action? action)> m_deferredUpdateItems = [];
    bool m_updating;

    public int Count => m_updateItems.Count + m_deferredUpdateItems.Count;
    public List<(int orderId, Action? action)> items => m_updateItems;

    public void Register(Action? action, int orderId)
    {
        if (action == null) return;
        if (m_updating) m_deferredUpdateItems.Add((orderId, action));
        else _Register(action, orderId);
    }

    public bool Unregister(Action? action, int orderId)
    {
        if (action == null) return false;
        for (int i = _FindIndex(orderId, isAfterEqual: false); i < m_updateItems.Count && m_updateItems[i].orderId == orderId; i++)
        {
            if (m_updateItems[i].action != action) continue;
            m_updateItems[i] = (orderId, null);
            return true;
        }
        return m_deferredUpdateItems.Remove((orderId, action));
    }

    /// <summary>Runs all actions. A failing one is skipped silently and runs again next time. The result is the new count.</summary>
    public int Update()
    {
        Merge();
        m_updating = true;
        // The entries stay where they are, so that an action which removes one finds it in the sorted list.
        for (int i = 0; i < m_updateItems.Count; i++)
        {
            try
            {
                m_updateItems[i].action?.Invoke();
            }
            catch (Exception)
            {
                // One bad frame of one service must not fill the log, nor stop the others.
                GlobalStatus.droppedExceptions++;
            }
        }
        m_updateItems.RemoveAll(static item => item.action == null);
        m_updating = false;
        return Count;
    }

    void Merge()
    {
        if (m_deferredUpdateItems.Count == 0) return;
        if (m_deferredUpdateItems.Count <= MostMergedOneByOne || m_updateItems.Count >= FewestForInsertion)
        {
            foreach ((int orderId, Action? action) in m_deferredUpdateItems) _Register(action, orderId);
        }
        else
        {
            m_updateItems.AddRange(m_deferredUpdateItems);
            m_updateItems.Sort(static (a, b) => a.orderId.CompareTo(b.orderId));
        }
        m_deferredUpdateItems.Clear();
    }

    void _Register(Action? action, int orderId)
    {
        int index = m_updateItems.Count == 0 || m_updateItems[^1].orderId <= orderId ? m_updateItems.Count : _FindIndex(orderId, isAfterEqual: true);
        m_updateItems.Insert(index, (orderId, action));
    }

    /// <summary>The first index whose id is not below the given one, or with the flag is above it.</summary>
    int _FindIndex(int orderId, bool isAfterEqual)
    {
        int low = 0, high = m_updateItems.Count;
        while (low < high)
        {
            int middle = (low + high) / 2;
            int found = m_updateItems[middle].orderId;
            if (found < orderId || (isAfterEqual && found == orderId)) low = middle + 1;
            else high = middle;
        }
        return low;
    }
}
