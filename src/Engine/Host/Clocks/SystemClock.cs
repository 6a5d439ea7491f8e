using System;
using System.Diagnostics;
using System.Threading;

namespace Engine;

/// <summary>The computer's monotonic clock.</summary>
public sealed class SystemClock : IHostClock
{
    readonly long _start = Stopwatch.GetTimestamp();

    public double Now => Stopwatch.GetElapsedTime(_start).Ticks / 1e7;

    /// <summary>
    /// Wakes up to half a millisecond before or after that time, as a sleep is counted in whole ones. Waiting awake for the rest would
    /// cost more than a frame of the game; who keeps a pace sets each time by the last one, so that the errors do not add up.
    /// </summary>
    public void WaitUntil(double time)
    {
        int milliseconds = (int)Math.Round((time - Now) * 1000);
        if (milliseconds > 0) Thread.Sleep(milliseconds);
    }
}
