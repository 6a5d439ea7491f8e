/*
 * Keeps a time that stands still until Advance adds to it.
 */
using System;
using System.Threading;

namespace Engine;

/// <summary>A clock that moves only by hand.</summary>
public sealed class ManualClock(double start = 0) : IHostClock
{
    double _now = start;

    public double Now => Volatile.Read(ref _now);

    public void Advance(double seconds)
    {
        // Zero is allowed; a negative amount would make the clock run backwards.
        ArgumentOutOfRangeException.ThrowIfNegative(seconds);
        Volatile.Write(ref _now, _now + seconds);
    }

    /// <summary>
    /// Returns at once, since waiting cannot move this clock.
    /// </summary>
    public void WaitUntil(double time) { }
}
