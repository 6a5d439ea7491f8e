using System;
using System.Collections;

namespace Engine;

public sealed partial class Routine
{
    /// <summary>The yielded object while it decides when to go on; null waits for the next frame only.</summary>
    object? _wait;
    double _until;
    int _yieldFrame;

    /// <summary>Routines that yielded this one, linked through <see cref="_nextWaiter"/>.</summary>
    Routine? _firstWaiter;
    Routine? _nextWaiter;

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
        WaitForSeconds => Time.timeAsDouble >= _until,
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
