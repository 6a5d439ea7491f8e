using System;
using System.Collections;
using System.Collections.Generic;

namespace Engine;

/// <summary>A running component routine; yield it to wait for its end.</summary>
public sealed partial class Routine
{
    readonly Behaviour _owner;
    readonly Stack<IEnumerator> _steps = new(1);
    bool _isStepping;

    internal Routine(Behaviour owner, IEnumerator steps, string? method)
    {
        _owner = owner;
        Steps = steps;
        Method = method;
        _steps.Push(steps);
    }

    /// <summary>What the routine was started with.</summary>
    internal IEnumerator Steps { get; }
    internal string? Method { get; }

    /// <summary>Ended, stopped or failed.</summary>
    internal bool IsDone { get; private set; }

    /// <summary>Runs up to the next yield that has to wait.</summary>
    internal void Step()
    {
        _isStepping = true;
        try
        {
            while (!IsDone && Advance()) { }
        }
        catch (Exception failure)
        {
            Failures.Report(failure, _owner, Method ?? "routine");
            IsDone = true;
        }
        _isStepping = false;
        if (IsDone) Unwind();
        else if (_steps.Count == 0) Finish();
    }

    /// <summary>The clean-up of the steps runs before the call returns, unless the routine stops itself: then it follows its present step.</summary>
    internal void Stop()
    {
        IsDone = true;
        if (!_isStepping) Unwind();
    }

    /// <summary>True when the routine can go on at once.</summary>
    bool Advance()
    {
        if (!_steps.TryPeek(out var steps)) return false;
        if (steps.MoveNext()) return !Wait(steps.Current);
        _steps.Pop();
        (steps as IDisposable)?.Dispose();
        return true;
    }

    void Finish()
    {
        IsDone = true;
        _owner.Forget(this);
        ResumeWaiters();
    }

    /// <summary>Innermost first, so that each clean-up still finds what it was called from.</summary>
    void Unwind()
    {
        while (_steps.TryPop(out var steps))
        {
            try
            {
                (steps as IDisposable)?.Dispose();
            }
            catch (Exception failure)
            {
                Failures.Report(failure, _owner, Method ?? "routine");
            }
        }
        _owner.Forget(this);
    }
}
