namespace Engine;

/// <summary>Steps the routines of components.</summary>
static partial class Routines
{
    /// <summary>Routines whose wait is over, then repeating calls.</summary>
    internal static void RunFrame() { }

    internal static void RunEndOfFrame() { }

    /// <summary>The owner's object became inactive, or the owner is being destroyed.</summary>
    internal static void StopAll(Behaviour owner) { }
}
