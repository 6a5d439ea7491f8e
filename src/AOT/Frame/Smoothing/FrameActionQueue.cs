/*
 * Gathers the handles of one frame's actions and their summed costs, and is pooled itself. New
 * gives it a fresh id; Dispose clears that and hands the actions back to their own pool, so they
 * must not be used afterwards.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>The actions that one frame admitted.</summary>
public sealed class FrameActionQueue : IRefable, IDisposable
{
    static ID64Generator s_idGen;

    public readonly Queue<HandleRef<FrameActionId>> queue = new();
    public float totalEstimatedTimeCost, totalTimeCost;
    public int activeFrame;
    public ID64 id;

    public static FrameActionQueue New()
    {
        FrameActionQueue queue = DisposableObjectPool<FrameActionQueue>.Allocate();
        queue.id = s_idGen.GenerateUUID();
        return queue;
    }

    public ID64 GetRefID() => id;

    public void Dispose()
    {
        (id, activeFrame, totalEstimatedTimeCost, totalTimeCost) = (default, 0, 0, 0);
        // Emptying the collection also readies it for the next use.
        while (queue.Count > 0)
        {
            FrameActionId? action = queue.Dequeue();
            SimplePool<FrameActionId>.sharedInstance.Free(ref action);
        }
    }
}
