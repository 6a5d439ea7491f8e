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
    TimelineWrapper? _timeline;
    int _triggered;
    HandleRef<Timer> _timer;
    Action<Timer>? _onComplete;
    Action<Timer, float>? _onUpdate;

    public void OnSpawned() { }

    public void OnDespawned()
    {
        StopTimer();
        _triggered = 0;
    }

    void Awake() => _timeline = TimelineWrapper.Allocate(gameObject);

    void OnEnable()
    {
        if (SpawnPool.currentPreloading || m_delayInMS < 0 || m_oneShot && _triggered > 0) return;
        StopTimer();
        if (onTimerUpdate is { storedListenerCount: > 0 }) _onUpdate ??= (_, elapsed) => onTimerUpdate.Invoke(m_updateContext, elapsed);
        _timer = Timer.Register(m_delayInMS * 0.001f, _onComplete ??= Complete, _onUpdate, false, false, this, _timeline);
    }

    void OnDisable() => StopTimer();
    void OnDestroy() => TimelineWrapper.Free(ref _timeline);

    void Complete(Timer timer)
    {
        _triggered++;
        onTimerComplete?.Invoke(m_completeContext);
    }

    void StopTimer()
    {
        _timer.refvalue?.Cancel();
        _timer = default;
    }
}
