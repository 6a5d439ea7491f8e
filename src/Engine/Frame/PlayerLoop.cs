/*
 * Keeps the frame as a tree of systems for callers to inspect and rearrange, and as a flat array
 * of actions for running. Set copies the given tree and flattens it; RunFrame walks the array and
 * never touches the tree. Both fields must change together, or Get would report a different frame
 * from the one that runs.
 */
using System;
using System.Collections.Generic;
using Engine.FrameSystems;

namespace Engine;

/// <summary>The tree of systems that makes up a frame; it can be read, changed and installed.</summary>
public static class PlayerLoop
{
    /// <summary>
    /// Must stay above the next field: static initialisers run in the order of the text, and the
    /// array is built from this tree.
    /// </summary>
    static PlayerLoopSystem s_root = GetDefault();
    static Action[] s_updates = Flatten(s_root);

    /// <summary>A copy of the installed tree.</summary>
    public static PlayerLoopSystem Get() => Copy(s_root);

    /// <summary>Runs from the next frame on.</summary>
    public static void Set(PlayerLoopSystem root)
    {
        // The copy cuts the tie to the caller's arrays, so editing them later has no effect until
        // Set is called again. Work left out of the tree is not done: without the Present system,
        // for example, nothing checks for quitting.
        s_root = Copy(root);
        s_updates = Flatten(s_root);
    }

    public static PlayerLoopSystem GetDefault() => new()
    {
        subSystems =
        [
            new(typeof(TimeUpdate),
                new PlayerLoopSystem(typeof(TimeUpdate.WaitForLastPresentationAndUpdateTime), FrameSteps.BeginFrame)),
            new(typeof(EarlyUpdate),
                new PlayerLoopSystem(typeof(EarlyUpdate.ReceiveEvents), FrameSteps.ReceiveEvents)),
            new(typeof(FixedUpdate),
                new PlayerLoopSystem(typeof(FixedUpdate.RunFixedSteps), FrameSteps.RunFixedSteps)),
            new(typeof(Update),
                new PlayerLoopSystem(typeof(Update.RunBehaviourUpdate), FrameSteps.RunUpdate),
                new PlayerLoopSystem(typeof(Update.RunRoutines), Routines.RunFrame)),
            new(typeof(PreLateUpdate),
                new PlayerLoopSystem(typeof(PreLateUpdate.UpdateAnimation), AnimationSystem.Update),
                new PlayerLoopSystem(typeof(PreLateUpdate.RunBehaviourLateUpdate), FrameSteps.RunLateUpdate)),
            new(typeof(PostLateUpdate),
                new PlayerLoopSystem(typeof(PostLateUpdate.UpdateEffectsAndLayout), FrameSteps.UpdateEffectsAndLayout),
                new PlayerLoopSystem(typeof(PostLateUpdate.DestroyBeforeRendering), Destruction.Flush),
                new PlayerLoopSystem(typeof(PostLateUpdate.RenderCameras), CameraRendering.RenderAll),
                new PlayerLoopSystem(typeof(PostLateUpdate.DrawOverlays), FrameSteps.DrawOverlays),
                new PlayerLoopSystem(typeof(PostLateUpdate.RunEndOfFrameRoutines), Routines.RunEndOfFrame),
                new PlayerLoopSystem(typeof(PostLateUpdate.DestroyAfterRendering), Destruction.Flush)),
            new(typeof(Present),
                new PlayerLoopSystem(typeof(Present.SwapAndCheckForQuit), FrameSteps.Present)),
        ],
    };

    /// <summary>A change made within a frame shows in the next one.</summary>
    internal static void RunFrame()
    {
        // The loop holds on to the array it began with, so a Set from inside an update replaces
        // the field without disturbing this frame.
        foreach (var update in s_updates) Guard.Run(update);
    }

    static PlayerLoopSystem Copy(PlayerLoopSystem system)
    {
        // The struct arrives by value but its array is shared, so each level needs a new one. Null
        // stays null.
        if (system.subSystems != null) system.subSystems = Array.ConvertAll(system.subSystems, Copy);
        return system;
    }

    static Action[] Flatten(PlayerLoopSystem root)
    {
        var updates = new List<Action>();
        Collect(root);
        return [.. updates];

        // Depth first, a node's own update ahead of its children's. In the default tree the seven
        // groups have no update and add nothing themselves; their children give 14 actions.
        void Collect(PlayerLoopSystem system)
        {
            if (system.update != null) updates.Add(system.update);
            foreach (var sub in system.subSystems ?? []) Collect(sub);
        }
    }
}

/// <summary>One node of the frame: known by its type's name, does its own update, then its sub-systems in order.</summary>
public struct PlayerLoopSystem
{
    /// <summary>
    /// A label for finding the node in the tree; flattening ignores it.
    /// </summary>
    public Type? type;
    public Action? update;
    public PlayerLoopSystem[]? subSystems;

    public PlayerLoopSystem(Type type, Action update) => (this.type, this.update) = (type, update);

    public PlayerLoopSystem(Type type, params PlayerLoopSystem[] subSystems) => (this.type, this.subSystems) = (type, subSystems);
}
