using System;
using System.Collections.Generic;
using System.Threading;

namespace Engine;

/// <summary>The one thread that engine objects belong to.</summary>
public static class MainThread
{
    static volatile int s_id;

    static readonly Lock s_lock = new();
    static List<Action> s_posted = [];
    /// <summary>An empty list that takes the place of the posted one; null while posted actions run.</summary>
    static List<Action>? s_spare = [];

    /// <summary>False everywhere until a thread was bound.</summary>
    public static bool IsCurrent => s_id == Environment.CurrentManagedThreadId;

    /// <summary>Makes the calling thread the main thread; for hosts and test runners.</summary>
    public static void Bind() => s_id = Environment.CurrentManagedThreadId;

    /// <summary>Runs the action in the early part of the next frame. Any thread, finalisers included.</summary>
    public static void Post(Action action)
    {
        // Logged here, where the stack trace still names the caller.
        if (action == null) Debug.LogError("An action for the main thread is missing; nothing will run.");
        else lock (s_lock) s_posted.Add(action);
    }

    /// <summary>Runs what was posted before the call; what these actions post waits for the next one.</summary>
    internal static void RunPosted()
    {
        var actions = s_spare ?? [];
        s_spare = null;
        lock (s_lock) (s_posted, actions) = (actions, s_posted);
        foreach (var action in actions) Guard.Run(action);
        actions.Clear();
        s_spare = actions;
    }
}
