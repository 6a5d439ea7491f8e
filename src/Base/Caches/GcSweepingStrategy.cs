using System;

namespace Morvek.Base;

/// <summary>A step is due once more than an interval has passed since the last one, counted in milliseconds.</summary>
public class GcSweepingStrategy : IGcSweepingStrategy
{
    public const int DEFAULT_INTERVAL = 8000;

    int _lastTouchTimeMS;
    int _intervalMS;

    public GcSweepingStrategy(int intervalMS)
    {
        SetInterval(intervalMS);
        MarkSweepStep();
    }

    public static int Now() => Utils.GetSystemTicksMS();

    public virtual bool Sweepable() => Math.Abs(Now() - _lastTouchTimeMS) > _intervalMS;
    public void MarkSweepStep() => _lastTouchTimeMS = Now();
    public void SetInterval(int intervalMS) => _intervalMS = intervalMS < 1 ? DEFAULT_INTERVAL : intervalMS;
}
