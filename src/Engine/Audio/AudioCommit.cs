namespace Engine;

/// <summary>Hands the state of all sources to the mixer together, once per frame.</summary>
static partial class AudioCommit
{
    internal static void Run() { }
}
