namespace Engine;

/// <summary>Calls the callbacks of all components, phase by phase, in execution order.</summary>
static partial class LifeCycle
{
    internal static void RunStarts() { }
    internal static void RunFixedUpdate() { }
    internal static void RunUpdate() { }
    internal static void RunLateUpdate() { }
    internal static void RunGui() { }
    internal static void RunDebugDraw() { }
    internal static void FlushDestroyed() { }
    internal static void SendPause(bool paused) { }
    internal static void SendQuit() { }
    internal static void DestroyEverything() { }
}
