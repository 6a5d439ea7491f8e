using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace GOActions;

/// <summary>Calls some time after its object has appeared, on the object's own time line.</summary>
public sealed class GOA_DelayCall : Behaviour, ISpawnable
{
    /// <summary>Thousandths of a second; below 0 it is off.</summary>
    [Stored] int m_delayInMS = -1;
    /// <summary>Not again until the object comes out of its pool anew.</summary>
    [Stored] bool m_oneShot;
    [Stored] EngineObject? m_updateContext, m_completeContext;
    [Stored] EngineEvent_Object_Single? onTimerUpdate;
    [Stored] EngineEvent_Object? onTimerComplete;
    TimelineWrapper? Timeline;
    int m_triggered;
    [NotStored] HandleRef<Timer> m_timer;
    [NotStored] Action<Timer>? _onComplete;
    [NotStored] Action<Timer, float>? _onUpdate;

    public void OnSpawned() { }

    public void OnDespawned()
    {
        StopTimer();
        m_triggered = 0;
    }

    void Awake() => Timeline = TimelineWrapper.Allocate(gameObject);

    void OnEnable()
    {
        if (SpawnPool.currentPreloading || m_delayInMS < 0 || m_oneShot && m_triggered > 0) return;
        StopTimer();
        if (onTimerUpdate is { storedListenerCount: > 0 }) _onUpdate ??= (_, elapsed) => onTimerUpdate.Invoke(m_updateContext, elapsed);
        m_timer = Timer.Register(m_delayInMS * 0.001f, _onComplete ??= Complete, _onUpdate, false, false, this, Timeline);
    }

    void OnDisable() => StopTimer();
    void OnDestroy() => TimelineWrapper.Free(ref Timeline);

    void Complete(Timer timer)
    {
        m_triggered++;
        onTimerComplete?.Invoke(m_completeContext);
    }

    void StopTimer()
    {
        m_timer.refvalue?.Cancel();
        m_timer = default;
    }
}
