using System.Diagnostics;
using System.Threading;

namespace Engine;

/// <summary>The computer's monotonic clock.</summary>
public sealed class SystemClock : IHostClock
{
    /// <summary>A sleep may take this much longer than asked; the rest is waited for awake.</summary>
    const double SleepError = 0.001;

    readonly long _start = Stopwatch.GetTimestamp();

    public double Now => Stopwatch.GetElapsedTime(_start).Ticks / 1e7;

    public void WaitUntil(double time)
    {
        double asleep = time - Now - SleepError;
        if (asleep > 0) Thread.Sleep((int)(asleep * 1000));
        while (Now < time) Thread.Yield();
    }
}
