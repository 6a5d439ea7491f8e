using System;
using Engine;

namespace Morvek.Base;

/// <summary>
/// What everything in the framework shares: the global clock, the main thread, types and members by name, guarded calls.
/// </summary>
public static partial class Utils
{
    static readonly DateTime _epoch = DateTime.UnixEpoch;
    static readonly long _epochTicks = _epoch.Ticks;
    static readonly long _startupTicksMS = NowUnixTimeMS();
    static readonly HostStopwatch _globalTimer = StartClock();
    static Random _rand = new((int)_startupTicksMS);

    static HostStopwatch StartClock()
    {
        var timer = new HostStopwatch();
        timer.Start();
        return timer;
    }

    /// <summary>What upper layers hang their own look-ups on, as extension methods.</summary>
    public sealed class Extensions
    {
        internal Extensions() { }
    }

    public static Extensions ext { get; } = new();
}
