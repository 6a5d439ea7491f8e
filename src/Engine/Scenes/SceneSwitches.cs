namespace Engine;

/// <summary>Scene loads and unloads that were asked for; carried out between frames' callbacks.</summary>
static partial class SceneSwitches
{
    internal static void Run() { }
}
