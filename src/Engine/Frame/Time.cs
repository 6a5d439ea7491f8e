/*
 * Holds the clock values that only the engine's assembly may set, beside the scale, step and
 * limits that callers may change.
 */
namespace Engine;

/// <summary>The clocks of the current frame, fixed at its start.</summary>
public static partial class Time
{
    public static int frameCount { get; internal set; }
    public static float time { get; internal set; }
    public static float deltaTime { get; internal set; }
    public static float unscaledTime { get; internal set; }
    public static float unscaledDeltaTime { get; internal set; }
    public static float realtimeSinceStartup => (float)realtimeSinceStartupAsDouble;
    public static double realtimeSinceStartupAsDouble { get; internal set; }
    /// <summary>
    /// BeginFrame multiplies by it, so 0 stops scaled time while unscaled time goes on.
    /// </summary>
    public static float timeScale { get; set; } = 1;
    public static float fixedDeltaTime { get; set; } = 0.02f;
    public static float fixedTime { get; internal set; }
    /// <summary>
    /// Limits a frame before scaling: at scale 2 a frame of one second still advances scaled time
    /// by 2/3.
    /// </summary>
    public static float maximumDeltaTime { get; set; } = 1f / 3;
    public static float maximumParticleDeltaTime { get; set; } = 0.03f;
}
