using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>The clock of all impulses, which a tool may hold still.</summary>
public static class MotionImpulseCore
{
    /// <summary>Overrides the game's time when it is 0 or more.</summary>
    public static float UniformDeltaTimeOverride = -1;
    /// <inheritdoc cref="UniformDeltaTimeOverride"/>
    public static float CurrentTimeOverride = -1;

    public static float DeltaTime => UniformDeltaTimeOverride >= 0 ? UniformDeltaTimeOverride : Time.deltaTime;
    public static float CurrentTime => CurrentTimeOverride >= 0 ? CurrentTimeOverride : Time.time;
}
