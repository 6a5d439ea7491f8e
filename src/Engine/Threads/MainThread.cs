using System;

namespace Engine;

/// <summary>The one thread that engine objects belong to.</summary>
public static partial class MainThread
{
    static volatile int s_id;

    /// <summary>False everywhere until a thread was bound.</summary>
    public static bool IsCurrent => s_id == Environment.CurrentManagedThreadId;

    /// <summary>Makes the calling thread the main thread; for hosts and test runners.</summary>
    public static void Bind() => s_id = Environment.CurrentManagedThreadId;
}
