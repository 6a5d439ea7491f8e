using System;

namespace Engine;

/// <summary>The components that take part in one phase of the frame, grouped by execution order, each group in the order of enabling.</summary>
sealed unsafe class PhaseList(Callback callback, int index)
{
    Group[] _groups = [];

    /// <summary>Never called while the phase runs.</summary>
    internal void Add(Component component)
    {
        nint method = component.Class[callback];
        if (method == 0 || component.Places[index] != 0) return;
        component.Places[index] = Require(component.Class.Order).Add(component, (delegate*<Component, void>)method);
    }

    /// <summary>At any time: a component that has not had its turn yet is passed over.</summary>
    internal void Remove(Component component)
    {
        ref int place = ref component.Places[index];
        if (place == 0) return;
        Require(component.Class.Order).Remove(place);
        place = 0;
    }

    internal void Run()
    {
        foreach (Group group in _groups)
        {
            group.CloseGaps(index);
            group.Run(callback);
        }
    }

    Group Require(int order)
    {
        int at = 0;
        while (at < _groups.Length && _groups[at].Order < order) at++;
        if (at < _groups.Length && _groups[at].Order == order) return _groups[at];
        Group[] groups = new Group[_groups.Length + 1];
        _groups.AsSpan(0, at).CopyTo(groups);
        _groups.AsSpan(at).CopyTo(groups.AsSpan(at + 1));
        groups[at] = new Group(order);
        _groups = groups;
        return groups[at];
    }

    struct Entry
    {
        internal Component? Target;
        internal delegate*<Component, void> Method;
    }

    sealed class Group(int order)
    {
        Entry[] _entries = new Entry[4];
        int _count, _gaps;

        internal readonly int Order = order;

        /// <summary>Returns the place, counted from 1.</summary>
        internal int Add(Component component, delegate*<Component, void> method)
        {
            if (_count == _entries.Length) Array.Resize(ref _entries, _count * 2);
            _entries[_count] = new Entry { Target = component, Method = method };
            return ++_count;
        }

        internal void Remove(int place)
        {
            _entries[place - 1].Target = null;
            _gaps++;
        }

        internal void CloseGaps(int phase)
        {
            // Moving many to close a few gaps costs more than passing over them.
            if (_gaps <= _count / 8) return;
            int kept = 0;
            for (int i = 0; i < _count; i++)
            {
                if (_entries[i].Target is not { } target) continue;
                _entries[kept++] = _entries[i];
                target.Places[phase] = kept;
            }
            Array.Clear(_entries, kept, _count - kept);
            (_count, _gaps) = (kept, 0);
        }

        internal void Run(Callback callback)
        {
            Entry[] entries = _entries;
            int count = _count, next = 0;
            delegate*<Component, void> usual = entries[0].Method;
            while (next < count)
            {
                Component? current = null;
                try
                {
                    // What the handler below reads lies in memory; the loop reads copies, which stay in registers.
                    for (int i = next; i < count; i++)
                    {
                        Component? target = entries[i].Target;
                        (current, next) = (target, i + 1);
                        if (target is null) continue;
                        // Where short callbacks of several classes take turns, processors guess the next one by the branches before it.
                        // Without this one they guess wrong, which takes four times as long.
                        if ((nint)entries[i].Method == (nint)usual) usual(target);
                        else entries[i].Method(target);
                    }
                }
                catch (Exception failure)
                {
                    Failures.Report(failure, current!, callback.ToString());
                }
            }
        }
    }
}
