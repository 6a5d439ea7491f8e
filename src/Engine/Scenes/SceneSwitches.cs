using System.Collections.Generic;

namespace Engine;

/// <summary>Scene loads that were asked for; carried out in their order, between the callbacks of two frames.</summary>
static partial class SceneSwitches
{
    static readonly List<SceneSwitch> s_pending = [];

    /// <summary>False for an unknown scene. Without an operation the load does not wait for anything.</summary>
    internal static bool Add(string name, LoadSceneMode mode, AsyncOperation? operation)
    {
        if (SceneSwitch.Find(name, mode, operation) is not { } found)
        {
            Debug.LogError($"Scene '{name}' cannot be loaded: neither the program nor an open bundle has it");
            return false;
        }
        s_pending.Add(found);
        return true;
    }

    internal static void Run()
    {
        // What handlers ask for meanwhile waits for the next frame.
        int due = s_pending.Count;
        int forced = s_pending.FindLastIndex(load => load.Operation == null);
        for (int i = 0; i < due; i++)
        {
            if (i > forced && !s_pending[i].IsReady) break;
            SceneSwitch load = s_pending[i];
            Guard.Run(load.Run);
        }
        s_pending.RemoveAll(load => load.IsDone);
    }
}
