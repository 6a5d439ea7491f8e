/*
 * Moves a fixed-step clock towards the scaled time that BeginFrame has set, one step for each true
 * answer of NextFixedStep, which is to be called until it answers false.
 */
using System;

namespace Engine;

public static partial class Time
{
    const float ShortestFixedStep = 0.0001f;

    public static bool inFixedTimeStep { get; private set; }

    /// <summary>
    /// The floor keeps a step above zero; with a step of 0 NextFixedStep would stay true without
    /// end.
    /// </summary>
    public static float fixedDeltaTime { get => s_fixedStep; set => s_fixedStep = Math.Max(ShortestFixedStep, value); }
    public static float fixedTime => (float)fixedTimeAsDouble;
    public static double fixedTimeAsDouble { get; private set; }
    public static float fixedUnscaledTime => (float)fixedUnscaledTimeAsDouble;
    public static double fixedUnscaledTimeAsDouble { get; private set; }
    public static float fixedUnscaledDeltaTime => timeScale > 0 ? s_fixedStep / timeScale : s_fixedStep;

    /// <summary>Enters the next fixed step that is due in this frame; false, and outside again, when none is left.</summary>
    internal static bool NextFixedStep()
    {
        // With a step of 0.02 and s_time at 0.05, steps end at 0.02 and 0.04; the remaining 0.01
        // waits for a later frame.
        inFixedTimeStep = fixedTimeAsDouble + s_fixedStep <= s_time;
        if (!inFixedTimeStep) return false;
        fixedTimeAsDouble += s_fixedStep;
        // Turns the scaled lag into real seconds: 0.01 behind at scale 0.5 is 0.02. The minimum
        // prevents a division by zero at scale 0.
        fixedUnscaledTimeAsDouble = s_unscaledTime - (s_time - fixedTimeAsDouble) / Math.Max(timeScale, 1e-6);
        return true;
    }
}
