using System.Collections.Generic;
using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>All impulses that are on their way, and what they add up to at a place.</summary>
public sealed partial class MotionImpulseManager
{
    static MotionImpulseManager? s_instance;

    /// <summary>To be used again.</summary>
    readonly List<ImpulseEvent> m_ExpiredEvents = [];
    readonly List<ImpulseEvent> m_ActiveEvents = [];

    MotionImpulseManager() { }

    public static MotionImpulseManager Instance => s_instance ??= new MotionImpulseManager();

    /// <summary>Impulses run on while the game's time is slow or stands still.</summary>
    public bool IgnoreTimeScale { get; set; }

    public float CurrentTime => IgnoreTimeScale ? Time.realtimeSinceStartup : MotionImpulseCore.CurrentTime;

    /// <summary>Drops all impulses.</summary>
    public static void InitializeModule() => s_instance?.Clear(-1);

    public ImpulseEvent NewImpulseEvent()
    {
        if (m_ExpiredEvents.Count == 0) return new ImpulseEvent();
        ImpulseEvent recycled = m_ExpiredEvents[^1];
        m_ExpiredEvents.RemoveAt(m_ExpiredEvents.Count - 1);
        return recycled;
    }

    /// <summary>The impulse starts now.</summary>
    public void AddImpulseEvent(ImpulseEvent e)
    {
        // Without a listener nobody else looks for those that are over.
        for (int i = m_ActiveEvents.Count - 1; i >= 0; i--) RemoveIfExpired(i);
        e.m_StartTime = CurrentTime;
        m_ActiveEvents.Add(e);
    }

    /// <summary>False when no impulse of these channels is felt there now.</summary>
    public bool GetImpulseAt(Vector3 listenerLocation, bool distance2D, int channelMask, out Vector3 pos, out Quaternion rot)
    {
        (pos, rot) = (Vector3.zero, Quaternion.identity);
        bool isFelt = false;
        for (int i = m_ActiveEvents.Count - 1; i >= 0; i--)
        {
            if (RemoveIfExpired(i)) continue;
            ImpulseEvent e = m_ActiveEvents[i];
            if ((e.m_Channel & channelMask) == 0 || !e.GetDecayedSignal(listenerLocation, distance2D, out Vector3 offset, out Quaternion turn)) continue;
            isFelt = true;
            pos += offset;
            rot *= turn;
        }
        return isFelt;
    }

    bool RemoveIfExpired(int index)
    {
        ImpulseEvent e = m_ActiveEvents[index];
        if (!e.Expired) return false;
        m_ActiveEvents.RemoveAt(index);
        e.Clear();
        m_ExpiredEvents.Add(e);
        return true;
    }

    /// <summary>Drops the impulses that share a channel with the mask. They are not used again: whoever made them may still hold them.</summary>
    public void Clear(int channelMask)
    {
        for (int i = m_ActiveEvents.Count - 1; i >= 0; i--)
        {
            ImpulseEvent e = m_ActiveEvents[i];
            if (channelMask != -1 && (e.m_Channel & channelMask) == 0) continue;
            m_ActiveEvents.RemoveAt(i);
            if (channelMask == -1) e.Clear();
        }
    }
}
