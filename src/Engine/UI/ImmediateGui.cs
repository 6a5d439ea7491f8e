namespace Engine;

/// <summary>The pass of OnGUI after the cameras.</summary>
static partial class ImmediateGui
{
    internal static void Run() { }
}
