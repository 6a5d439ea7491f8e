namespace Engine;

/// <summary>Debug shapes of the current frame.</summary>
static partial class DebugDrawing
{
    internal static void Run() { }
}
