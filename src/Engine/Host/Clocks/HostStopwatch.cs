using System;
using System.Threading;

namespace Engine;

/// <summary>A stopwatch on the host's clock. Any thread may read it while another starts or stops it.</summary>
public sealed class HostStopwatch
{
    /// <summary>While running the clock's ticks at zero, else the complement of the ticks elapsed: one field, so that no reader sees half a change.</summary>
    long _state = ~0L;

    /// <summary>The clock of the running host; the computer's own before there is one.</summary>
    internal static IHostClock HostClock { get; set; } = new SystemClock();

    public bool IsRunning => Volatile.Read(ref _state) >= 0;

    /// <summary>In units of 100 ns.</summary>
    public long ElapsedTicks
    {
        get
        {
            long state = Volatile.Read(ref _state);
            return state >= 0 ? Now - state : ~state;
        }
    }

    public long ElapsedMilliseconds => ElapsedTicks / TimeSpan.TicksPerMillisecond;

    static long Now => (long)Math.Round(HostClock.Now * TimeSpan.TicksPerSecond);

    public void Start()
    {
        if (!IsRunning) Volatile.Write(ref _state, Now - ElapsedTicks);
    }

    public void Stop()
    {
        if (IsRunning) Volatile.Write(ref _state, ~ElapsedTicks);
    }
}
