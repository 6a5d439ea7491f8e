using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Runs routines that yield how many scaled seconds they wait, 0 for the next step. Its owner steps it; the routine itself is the handle.
/// </summary>
public sealed class RoutineRunner
{
    sealed class Entry(IEnumerator<float> routine, RoutineSegment segment)
    {
        internal readonly IEnumerator<float> Routine = routine;
        internal readonly RoutineSegment Segment = segment;
        internal double Until;
        internal Entry? Awaited;
        internal bool IsStepping, IsDone;

        internal bool IsDue => !IsDone && Awaited is null or { IsDone: true } && !(Until > Time.timeAsDouble);
    }

    readonly List<Entry> _entries = [];
    Entry? _awaited;

    /// <summary>The routine takes its first step in the next one of its segment, never inside this call.</summary>
    public IEnumerator<float> Run(IEnumerator<float> routine, RoutineSegment segment = RoutineSegment.Update)
    {
        _entries.Add(new Entry(routine, segment));
        return routine;
    }

    /// <summary>Ends the routine and runs its clean-up; false when it does not run here.</summary>
    public bool Kill(IEnumerator<float>? routine)
    {
        if (Find(routine) is not { } entry) return false;
        entry.IsDone = true;
        if (!entry.IsStepping) End(entry);
        return true;
    }

    /// <summary>To be yielded at once: the yielding routine goes on when the other has ended, in the next step when it does not run here.</summary>
    public float HoldUntilDone(IEnumerator<float>? routine)
    {
        _awaited = Find(routine);
        return 0;
    }

    public void Update() => Step(RoutineSegment.Update);

    public void LateUpdate() => Step(RoutineSegment.LateUpdate);

    Entry? Find(IEnumerator<float>? routine) => _entries.Find(entry => !entry.IsDone && entry.Routine == routine);

    void Step(RoutineSegment segment)
    {
        int count = _entries.Count;
        for (int i = 0; i < count; i++)
        {
            if (_entries[i].Segment == segment && _entries[i].IsDue) Step(_entries[i]);
        }
        _entries.RemoveAll(static entry => entry.IsDone);
    }

    void Step(Entry entry)
    {
        entry.IsStepping = true;
        _awaited = null;
        try
        {
            if (entry.Routine.MoveNext()) entry.Until = Time.timeAsDouble + entry.Routine.Current;
            else entry.IsDone = true;
        }
        catch (Exception failure)
        {
            Debug.LogException(failure);
            entry.IsDone = true;
        }
        entry.Awaited = _awaited;
        entry.IsStepping = false;
        if (entry.IsDone) End(entry);
    }

    static void End(Entry entry) => Guard.Run(entry.Routine.Dispose);
}
