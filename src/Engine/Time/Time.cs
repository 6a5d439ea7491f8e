using System;

namespace Engine;

/// <summary>The clocks of the current frame, fixed at its start.</summary>
public static class Time
{
    const float ShortestFixedStep = 0.0001f;
    /// <summary>A frame has as many more fixed steps. At far higher scales it would never end.</summary>
    const float HighestScale = 100;

    static double s_time, s_unscaledTime, s_lastNow;
    static float s_delta, s_unscaledDelta;
    /// <summary>The scale of the present frame, which the program may have changed since it began.</summary>
    static float s_frameScale = 1;
    static double s_levelLoad;
    static float s_fixedStep = 0.02f;

    /// <summary>0 before the first frame, 1 in it.</summary>
    public static int frameCount { get; private set; }
    public static int renderedFrameCount { get; internal set; }

    /// <summary>Inside a fixed step this is <see cref="fixedTime"/>.</summary>
    public static float time => (float)timeAsDouble;
    public static double timeAsDouble => inFixedTimeStep ? fixedTimeAsDouble : s_time;
    /// <summary>At most <see cref="maximumDeltaTime"/>, scaled; inside a fixed step its length.</summary>
    public static float deltaTime => inFixedTimeStep ? s_fixedStep : s_delta;
    public static float smoothDeltaTime { get; private set; }
    public static float unscaledTime => (float)unscaledTimeAsDouble;
    public static double unscaledTimeAsDouble => inFixedTimeStep ? fixedUnscaledTimeAsDouble : s_unscaledTime;
    /// <summary>The true length of the last frame, not capped.</summary>
    public static float unscaledDeltaTime => inFixedTimeStep ? fixedUnscaledDeltaTime : s_unscaledDelta;

    public static float timeSinceLevelLoad => (float)timeSinceLevelLoadAsDouble;
    public static double timeSinceLevelLoadAsDouble => timeAsDouble - s_levelLoad;

    /// <summary>Runs on within a frame and while the game is paused.</summary>
    public static float realtimeSinceStartup => (float)realtimeSinceStartupAsDouble;
    public static double realtimeSinceStartupAsDouble => HostStopwatch.HostClock.Now;

    /// <summary>0 to 100. What is not a number stops the time, but does not spoil it.</summary>
    public static float timeScale { get; set => field = value > 0 ? Math.Min(value, HighestScale) : 0; } = 1;
    public static float maximumDeltaTime { get; set => field = value >= 0 ? value : field; } = 1f / 3;
    public static float maximumParticleDeltaTime { get; set => field = value > 0 ? value : field; } = 0.03f;

    /// <summary>Above 0, every frame counts as this long, whatever the clock says; for recording pictures.</summary>
    public static float captureDeltaTime { get; set => field = Math.Max(0, value.Or(field)); }
    public static int captureFramerate
    {
        get => captureDeltaTime > 0 ? (int)MathF.Round(1 / captureDeltaTime) : 0;
        set => captureDeltaTime = value > 0 ? 1f / value : 0;
    }

    internal static void MarkLevelLoad() => s_levelLoad = s_time;

    public static bool inFixedTimeStep { get; private set; }

    public static float fixedDeltaTime { get => s_fixedStep; set => s_fixedStep = Math.Max(ShortestFixedStep, value.Or(s_fixedStep)); }
    public static float fixedTime => (float)fixedTimeAsDouble;
    public static double fixedTimeAsDouble { get; private set; }
    public static float fixedUnscaledTime => (float)fixedUnscaledTimeAsDouble;
    public static double fixedUnscaledTimeAsDouble { get; private set; }
    public static float fixedUnscaledDeltaTime => timeScale > 0 ? s_fixedStep / timeScale : s_fixedStep;

    /// <summary>Enters the next fixed step that is due in this frame; false, and outside again, when none is left.</summary>
    internal static bool NextFixedStep()
    {
        inFixedTimeStep = fixedTimeAsDouble + s_fixedStep <= s_time;
        if (!inFixedTimeStep) return false;
        fixedTimeAsDouble += s_fixedStep;
        double left = s_frameScale > 0 ? (s_time - fixedTimeAsDouble) / s_frameScale : 0;
        fixedUnscaledTimeAsDouble = s_unscaledTime - Math.Min(left, s_unscaledDelta);
        return true;
    }

    /// <summary>The first frame counts from here, not from the start of the process.</summary>
    internal static void MarkStart(double now) => s_lastNow = now;

    internal static void BeginFrame(double now)
    {
        frameCount++;
        double passed = captureDeltaTime > 0 ? captureDeltaTime : now - s_lastNow;
        s_lastNow = now;
        s_unscaledDelta = (float)passed;
        s_unscaledTime += passed;
        s_frameScale = timeScale;
        double scaled = Math.Min(passed, maximumDeltaTime) * timeScale;
        s_delta = (float)scaled;
        s_time += scaled;
        smoothDeltaTime = frameCount == 1 ? s_delta : smoothDeltaTime + (s_delta - smoothDeltaTime) * 0.2f;
    }
}
