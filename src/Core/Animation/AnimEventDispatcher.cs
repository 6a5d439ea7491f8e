using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace DarAdiva;

/// <summary>
/// Notes what the animations of its object do, until the game asks for it: the effects then come at one known place of the frame.
/// </summary>
public partial class AnimEventDispatcher : CachedBehaviour, ISpawnable
{
    const int KeptCapacity = 10;

    readonly List<AnimEvent> m_eventQueue = [];

    /// <summary>Without one nothing is noted.</summary>
    public IAnimEventInterface? target { get; set; }

    internal int QueuedCount => m_eventQueue.Count;

    /// <summary>Calls listeners and target for everything noted, also for what they cause on the way.</summary>
    public void HandleEventQueue()
    {
        if (target == null) return;
        for (int i = 0; i < m_eventQueue.Count; i++)
        {
            AnimEvent e = m_eventQueue[i];
            int use = e.guid;
            try
            {
                Dispatch(e);
            }
            catch (Exception)
            {
                GlobalStatus.droppedExceptions++;
            }
            // A listener may have emptied the queue, and the record may serve another object by now.
            if (e.guid == use) AnimEventPool.Destroy(e);
        }
        m_eventQueue.Clear();
    }

    public virtual void OnSpawned()
    {
        Abandon();
        if (m_eventQueue.Capacity > KeptCapacity) m_eventQueue.Capacity = KeptCapacity;
    }

    public virtual void OnDespawned() => Release();
    protected override void OnFinish() => Release();

    void Release()
    {
        Abandon();
        ClearAllSigSlots();
    }

    void Abandon()
    {
        target = null;
        foreach (AnimEvent e in m_eventQueue) AnimEventPool.Destroy(e);
        m_eventQueue.Clear();
    }

    public static string ToString(AnimationEvent e)
    {
        using var text = new TextBuilder();
        text.Append("{ time = ");
        text.Append(e.time);
        text.Append($", func = \"{e.function}\"");
        if (e.intValue != 0) text.AppendFormat(", arg_i = {0}", e.intValue);
        if (!string.IsNullOrEmpty(e.text)) text.Append($", arg_s = \"{e.text}\"");
        if (e.floatValue != 0) text.AppendFormat(", arg_f = {0}", e.floatValue);
        text.Append(" }");
        return text.ToString();
    }
}
