using System;
using System.Collections;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>A running component routine; yield it to wait for its end.</summary>
public sealed class Routine
{
    /// <summary>In one frame. A loop around steps that end at once would hold it for ever, and goes on in the next one.</summary>
    const int MostSteps = 10_000;

    readonly Behaviour _owner;
    readonly Stack<IEnumerator> _steps = new(1);
    bool _isStepping;

    /// <summary>The yielded object while it decides when to go on; null waits for the next frame only.</summary>
    object? _wait;
    double _until;
    int _yieldFrame;

    /// <summary>Routines that yielded this one, linked through <see cref="_nextWaiter"/>.</summary>
    Routine? _firstWaiter;
    Routine? _nextWaiter;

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
            // A routine that starts itself before its first yield fails alone instead of ending the process.
            RuntimeHelpers.EnsureSufficientExecutionStack();
            int steps = 0;
            while (!IsDone && Advance() && ++steps < MostSteps) { }
            if (steps == MostSteps) Wait(null);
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

    internal bool WaitsForEndOfFrame => !IsDone && _wait is WaitForEndOfFrame;

    /// <summary>Goes on when the wait is over; to be called once per frame.</summary>
    internal void Poll()
    {
        if (IsDone) return;
        try
        {
            if (!IsDue) return;
        }
        catch (Exception failure)
        {
            Failures.Report(failure, _owner, Method ?? "routine");
            Stop();
            return;
        }
        Step();
    }

    bool IsDue => _yieldFrame < Time.frameCount && _wait switch
    {
        null => true,
        // A time that is no number, as 0 / 0, is over.
        WaitForSeconds => !(Time.timeAsDouble < _until),
        CustomYieldInstruction custom => !custom.keepWaiting,
        AsyncOperation operation => operation.isDone,
        Routine routine => routine.IsDone,
        _ => false,
    };

    /// <summary>False when there is nothing to wait for.</summary>
    bool Wait(object? yielded)
    {
        _wait = null;
        _yieldFrame = Time.frameCount;
        switch (yielded)
        {
            case IEnumerator nested:
                _steps.Push(nested);
                return false;
            case Routine { IsDone: true }:
                return false;
            case Routine routine:
                _nextWaiter = routine._firstWaiter;
                routine._firstWaiter = this;
                break;
            case WaitForSeconds wait:
                _until = Time.timeAsDouble + wait.Seconds;
                break;
            case WaitForEndOfFrame or CustomYieldInstruction or AsyncOperation:
                break;
            default:
                return true;
        }
        _wait = yielded;
        return true;
    }

    /// <summary>They go on in the step that ended this routine.</summary>
    void ResumeWaiters()
    {
        for (var waiter = _firstWaiter; waiter != null;)
        {
            var next = waiter._nextWaiter;
            waiter._nextWaiter = null;
            if (!waiter.IsDone && waiter._wait == this) waiter.Step();
            waiter = next;
        }
        _firstWaiter = null;
    }
}

/// <summary>The part of the frame in which a <see cref="RoutineRunner"/> steps a routine.</summary>
public enum RoutineSegment { Update, LateUpdate }

/// <summary>Yielded by a routine that goes on after this much scaled time; one object serves any number of routines.</summary>
public sealed class WaitForSeconds(float seconds)
{
    internal float Seconds { get; } = seconds;
}

/// <summary>Yielded by a routine that goes on after the cameras have drawn; one object serves any number of routines.</summary>
public sealed class WaitForEndOfFrame;

/// <summary>A wait of the program's own making.</summary>
public abstract class CustomYieldInstruction
{
    /// <summary>Asked exactly once per frame, from the frame after the yield on, so that it may do a share of work each time.</summary>
    public abstract bool keepWaiting { get; }
}
