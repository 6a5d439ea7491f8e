namespace Engine;

/// <summary>Keys, pointer and touches as they stand for the whole frame.</summary>
static partial class InputState
{
    internal static void BeginFrame() { }
}
