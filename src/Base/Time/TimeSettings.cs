using System;
using Engine;

namespace Morvek.Base;

/// <summary>The engine's clocks, for code that finds them by name. The time scale is kept to sixteenths.</summary>
public class TimeSettings : Behaviour
{
    public static int frameCount => Time.frameCount;
    public static int renderedFrameCount => Time.renderedFrameCount;
    public static float realtimeSinceStartup => Time.realtimeSinceStartup;
    public static double realtimeSinceStartupAsDouble => Time.realtimeSinceStartupAsDouble;
    public static float timeScale { get => Time.timeScale; set => Time.timeScale = MathF.Round(value * 16) / 16; }
    public static float time => Time.time;
    public static double timeAsDouble => Time.timeAsDouble;
    public static float unscaledTime => Time.unscaledTime;
    public static double unscaledTimeAsDouble => Time.unscaledTimeAsDouble;
    public static float timeSinceLevelLoad => Time.timeSinceLevelLoad;
    public static double timeSinceLevelLoadAsDouble => Time.timeSinceLevelLoadAsDouble;
    public static float deltaTime => Time.deltaTime;
    public static float smoothDeltaTime => Time.smoothDeltaTime;
    public static float unscaledDeltaTime => Time.unscaledDeltaTime;
    public static bool inFixedTimeStep => Time.inFixedTimeStep;
    public static float fixedTime => Time.fixedTime;
    public static double fixedTimeAsDouble => Time.fixedTimeAsDouble;
    public static float fixedUnscaledTime => Time.fixedUnscaledTime;
    public static double fixedUnscaledTimeAsDouble => Time.fixedUnscaledTimeAsDouble;
    public static float fixedDeltaTime { get => Time.fixedDeltaTime; set => Time.fixedDeltaTime = value; }
    public static float fixedUnscaledDeltaTime => Time.fixedUnscaledDeltaTime;
    public static float maximumDeltaTime { get => Time.maximumDeltaTime; set => Time.maximumDeltaTime = value; }
    public static float maximumParticleDeltaTime { get => Time.maximumParticleDeltaTime; set => Time.maximumParticleDeltaTime = value; }
    public static float captureDeltaTime { get => Time.captureDeltaTime; set => Time.captureDeltaTime = value; }
    public static int captureFramerate { get => Time.captureFramerate; set => Time.captureFramerate = value; }
}
