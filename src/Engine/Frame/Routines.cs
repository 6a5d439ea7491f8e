using System.Collections;
using System.Collections.Generic;

namespace Engine;

/// <summary>Steps the routines of components, in the order in which they were started.</summary>
static class Routines
{
    static readonly List<Routine> s_routines = [];

    /// <summary>Runs the first step inside the call.</summary>
    internal static Routine Start(Behaviour owner, IEnumerator steps, string? method)
    {
        var routine = new Routine(owner, steps, method);
        owner.Remember(routine);
        s_routines.Add(routine);
        routine.Step();
        return routine;
    }

    /// <summary>Routines whose wait is over, then repeating calls.</summary>
    internal static void RunFrame()
    {
        int count = s_routines.Count;
        for (int i = 0; i < count; i++) s_routines[i].Poll();
        s_routines.RemoveAll(static routine => routine.IsDone);
        RepeatingCalls.Run();
    }

    /// <summary>A routine that waits for the end of the frame again gets the next one.</summary>
    internal static void RunEndOfFrame()
    {
        int count = s_routines.Count;
        for (int i = 0; i < count; i++)
        {
            if (s_routines[i].WaitsForEndOfFrame) s_routines[i].Step();
        }
    }
}
