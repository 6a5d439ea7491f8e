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
    readonly List<(int orderId, Action? action)> _updateItems = [];
    readonly List<(int orderId, Action? action)> _deferredUpdateItems = [];
    bool _updating;

    public int Count => _updateItems.Count + _deferredUpdateItems.Count;
    public List<(int orderId, Action? action)> items => _updateItems;

    public void Register(Action? action, int orderId)
    {
        if (action == null) return;
        if (_updating) _deferredUpdateItems.Add((orderId, action));
        else Insert(action, orderId);
    }

    public bool Unregister(Action? action, int orderId)
    {
        if (action == null) return false;
        for (int i = FindIndex(orderId, isAfterEqual: false); i < _updateItems.Count && _updateItems[i].orderId == orderId; i++)
        {
            if (_updateItems[i].action != action) continue;
            _updateItems[i] = (orderId, null);
            return true;
        }
        return _deferredUpdateItems.Remove((orderId, action));
    }

    /// <summary>Runs all actions. A failing one stops no other, and runs again next time. The result is the new count.</summary>
    public int Update()
    {
        Merge();
        _updating = true;
        // The entries stay where they are, so that an action which removes one finds it in the sorted list.
        for (int i = 0; i < _updateItems.Count; i++)
        {
            try
            {
                _updateItems[i].action?.Invoke();
            }
            catch (Exception e)
            {
                GlobalStatus.Drop(e);
            }
        }
        _updateItems.RemoveAll(static item => item.action == null);
        _updating = false;
        return Count;
    }

    void Merge()
    {
        if (_deferredUpdateItems.Count == 0) return;
        if (_deferredUpdateItems.Count <= MostMergedOneByOne || _updateItems.Count >= FewestForInsertion)
        {
            foreach ((int orderId, Action? action) in _deferredUpdateItems) Insert(action, orderId);
        }
        else
        {
            _updateItems.AddRange(_deferredUpdateItems);
            _updateItems.Sort(static (a, b) => a.orderId.CompareTo(b.orderId));
        }
        _deferredUpdateItems.Clear();
    }

    void Insert(Action? action, int orderId)
    {
        int index = _updateItems.Count == 0 || _updateItems[^1].orderId <= orderId ? _updateItems.Count : FindIndex(orderId, isAfterEqual: true);
        _updateItems.Insert(index, (orderId, action));
    }

    /// <summary>The first index whose id is not below the given one, or with the flag is above it.</summary>
    int FindIndex(int orderId, bool isAfterEqual)
    {
        int low = 0, high = _updateItems.Count;
        while (low < high)
        {
            int middle = (low + high) / 2;
            int found = _updateItems[middle].orderId;
            if (found < orderId || (isAfterEqual && found == orderId)) low = middle + 1;
            else high = middle;
        }
        return low;
    }
}
