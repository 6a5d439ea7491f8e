using System;
using System.Collections.Generic;

namespace Morvek.Core;

/// <summary>Counts by tag. Counting the tags 0 to 31 allocates nothing.</summary>
public sealed class TaggedCounter
{
    bool _dirty;
    readonly int[] _arrayPart = new int[32];
    Dictionary<int, int>? _hashPart;

    bool IsInArray(int tag) => (uint)tag < (uint)_arrayPart.Length;

    /// <summary>Gives the new count.</summary>
    public int Add(int tag)
    {
        _dirty = true;
        if (IsInArray(tag)) return ++_arrayPart[tag];
        _hashPart ??= [];
        return _hashPart[tag] = _hashPart.GetValueOrDefault(tag) + 1;
    }

    /// <summary>Gives the new count, or -1 when there was nothing to take away.</summary>
    public int Remove(int tag)
    {
        int left = Get(tag) - 1;
        if (left < 0) return -1;
        _dirty = true;
        if (IsInArray(tag)) _arrayPart[tag] = left;
        else if (left == 0) _hashPart!.Remove(tag);
        else _hashPart![tag] = left;
        return left;
    }

    /// <summary>-1 for a tag beyond 31 that was never counted.</summary>
    public int Get(int tag) => IsInArray(tag) ? _arrayPart[tag] : _hashPart != null && _hashPart.TryGetValue(tag, out int count) ? count : -1;

    public void Clear(int tag)
    {
        if (IsInArray(tag)) _arrayPart[tag] = 0;
        else _hashPart?.Remove(tag);
    }

    public void ClearAll()
    {
        if (!_dirty) return;
        _dirty = false;
        Array.Clear(_arrayPart);
        _hashPart?.Clear();
    }

    public int GetTotalCount()
    {
        int total = 0;
        foreach (int count in _arrayPart) total += count;
        if (_hashPart == null) return total;
        foreach (int count in _hashPart.Values) total += count;
        return total;
    }
}
