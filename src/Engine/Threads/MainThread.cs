using System;

namespace Engine;

/// <summary>The one thread that engine objects belong to.</summary>
public static partial class MainThread
{
    public static bool IsCurrent => throw new NotImplementedException();

    /// <summary>Makes the calling thread the main thread; for hosts and test runners.</summary>
    public static void Bind() => throw new NotImplementedException();

    /// <summary>Runs the action in the early part of the next frame. Any thread, finalisers included.</summary>
    public static void Post(Action action) => throw new NotImplementedException();
}
