using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

// Comes out of the pool as new, and goes back without a trace.
partial class VFXBase
{
    /// <summary>What this effect adds to the counts of all.</summary>
    int m_activeEmmiterCount, m_activeComplexRenderPassCount;

    public static int totalComplexRenderPassCount { get; private set; }
    public static int totalActiveEmmiterCount { get; private set; }

    public virtual void OnSpawned()
    {
        if (m_fromPool is not null) return;
        m_fromPool = SpawnPool.current;
        if (m_state == VFXState.New) return;
        (m_time, m_lastTime, m_finishingTime, m_instId, m_playOnce) = (0, -1, 0, InvalidId, true);
        (m_state, m_curRotateMask) = (VFXState.New, m_initRotateMask);
        ForgetCallers();
        Utils.PCall(static effect => effect.OnCreate(), this);
    }

    public virtual void OnDespawned()
    {
        if (UDebug.enabled && WentToOtherPool()) return;
        m_fromPool = null;
        if (m_state == VFXState.Invalid) return;
        Utils.PCall(static effect => effect.OnRelease(), this);
        CountActive(0, 0);
        ForgetCallers();
        (m_instId, m_state, m_curRotateMask, baseSpeedScale, m_vfxTag, m_curLOD) = (InvalidId, VFXState.Invalid, m_initRotateMask, 1, 0, VFXLOD._3);
        if (m_clock != null) (m_clock.localTimeScale, m_clock.parent) = (1, null);
        if (m_timeline == null) return;
        m_timeline.Reset();
        m_timeline.ResetRecording();
        (m_timeline.mode, m_timeline.globalClockKey) = (TimelineMode.Local, "");
    }

    /// <summary>Effects also end with what they hang on, without a way back to their pool.</summary>
    protected override void OnFinish() => CountActive(0, 0);

    /// <summary>What is shown now takes the place of what was counted before.</summary>
    protected void CountActive(int emitters, int complexRenderPasses)
    {
        totalActiveEmmiterCount += emitters - m_activeEmmiterCount;
        totalComplexRenderPassCount += complexRenderPasses - m_activeComplexRenderPassCount;
        (m_activeEmmiterCount, m_activeComplexRenderPassCount) = (emitters, complexRenderPasses);
    }

    /// <summary>An effect that was given to a wrong pool goes back to where it came from.</summary>
    bool WentToOtherPool()
    {
        SpawnPool? current = SpawnPool.current;
        if (current == null || m_fromPool is not { } own || own == null || current == own || !GameObjectPool.valid) return false;
        own.Despawn(transform, true, false);
        return true;
    }

    void ForgetCallers()
    {
        onFinish.Reset();
        userClockSynchronizer.Reset();
    }
}
