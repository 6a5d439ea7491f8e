/*
 * Advances the scaled and unscaled clocks once per frame by the host time passed since the last
 * call, which MarkStart sets for the first frame.
 */
using System;

namespace Engine;

public static partial class Time
{
    static double s_time, s_unscaledTime, s_lastNow;
    static float s_delta, s_unscaledDelta;

    /// <summary>The first frame counts from here, not from the start of the process.</summary>
    internal static void MarkStart(double now) => s_lastNow = now;

    internal static void BeginFrame(double now)
    {
        frameCount++;
        double passed = captureDeltaTime > 0 ? captureDeltaTime : now - s_lastNow;
        s_lastNow = now;
        s_unscaledDelta = (float)passed;
        s_unscaledTime += passed;
        double scaled = Math.Min(passed, maximumDeltaTime) * timeScale;
        s_delta = (float)scaled;
        s_time += scaled;
        // The first frame seeds the average; later ones move it a fifth of the way, so 0.02
        // followed by 0.03 gives 0.022.
        smoothDeltaTime = frameCount == 1 ? s_delta : smoothDeltaTime + (s_delta - smoothDeltaTime) * 0.2f;
    }
}
