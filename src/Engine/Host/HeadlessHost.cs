using System;

namespace Engine;

/// <summary>The engine without window, sound and graphics card; unless told otherwise its clock moves only by hand.</summary>
public sealed class HeadlessHost(HostOptions options, IHostClock clock) : EngineHost(options, clock)
{
    public HeadlessHost(HostOptions? options = null) : this(options ?? new HostOptions(), new ManualClock(Math.Ceiling(HostStopwatch.HostClock.Now))) { }

    /// <summary>Moves the clock and runs exactly one frame.</summary>
    public bool Step(double unscaledSeconds)
    {
        ((ManualClock)Clock).Advance(unscaledSeconds);
        return Step();
    }
}
