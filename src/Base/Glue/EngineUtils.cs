using Engine;

namespace Morvek.Base;

/// <summary>Short ways into the engine that the whole framework uses.</summary>
public static partial class EngineUtils
{
    /// <summary>The camera that shows the game.</summary>
    public static Camera? mainCamera => Application.isPlaying && CameraTracker.sharedInstance is { } tracker && tracker ? tracker.main : Camera.main;

    /// <summary>What upper layers hang their own helpers on, as extension methods.</summary>
    public sealed class Extensions
    {
        internal Extensions() { }
    }

    public static Extensions ext { get; } = new();
}
