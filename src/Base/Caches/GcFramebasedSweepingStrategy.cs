using System;
using Engine;

namespace Morvek.Base;

/// <summary>A step is due once more than an interval has passed since the last one, counted in frames.</summary>
public class GcFramebasedSweepingStrategy : IGcSweepingStrategy
{
    const int DEFAULT_INTERVAL = 480;

    int _lastTouchFrame;
    int _intervalFrame;

    public GcFramebasedSweepingStrategy(int intervalFrame)
    {
        SetInterval(intervalFrame);
        MarkSweepStep();
    }

    public static int Now() => Time.frameCount;

    public virtual bool Sweepable() => Math.Abs(Now() - _lastTouchFrame) > _intervalFrame;
    public void MarkSweepStep() => _lastTouchFrame = Now();
    public void SetInterval(int intervalFrame) => _intervalFrame = intervalFrame < 1 ? DEFAULT_INTERVAL : intervalFrame;
}
