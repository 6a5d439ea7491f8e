using System;
using Engine;
using Morvek.Core;

namespace GOActions;

/// <summary>Lets a clock run slower or faster along a curve. However it ends, the clock gets its own speed back.</summary>
public sealed class GOA_GlobalClockCurveModifier : Behaviour
{
    [Stored] string m_clockName = "Scene";
    /// <summary>In the game's settings.</summary>
    [Stored] string m_curveId = "";
    [Stored] float m_curveScale = 1, m_timeScaleMin, m_timeScaleMax = 1;
    AnimationCurve? m_curCurve;
    string m_curCurveId = "";
    GlobalClock? m_curClock;
    float m_totalTime = 1, m_curTime;
    ClockSpeed? m_speed;

    /// <summary>Whether the clock of that name exists.</summary>
    public bool IsValid()
    {
        if (m_curClock == null && !string.IsNullOrEmpty(m_clockName) && Timekeeper.exists) m_curClock = Timekeeper.instance.Clock(m_clockName);
        return m_curClock != null;
    }

    public bool IsPlayable() => IsValid() && !enabled;

    /// <summary>False without the clock, see <see cref="IsValid"/>, and for another curve than the first one that was played.</summary>
    /// <param name="curveId">"" is the component's own.</param>
    /// <param name="length">In seconds; 0 takes as long as the curve.</param>
    /// <param name="curveScale">Scales what the curve says.</param>
    public bool Play(string? curveId, float length, float curveScale)
    {
        if (string.IsNullOrEmpty(curveId)) curveId = m_curveId;
        FindCurve(curveId);
        if (m_curClock == null || m_curCurve == null || m_curCurveId != curveId) return enabled = false;
        (m_totalTime, m_curTime, m_curveScale) = (length > 0 ? length : m_curCurve[m_curCurve.length - 1].time, 0, curveScale);
        return enabled = true;
    }

    public void Stop() => (m_curTime, enabled) = (0, false);

    void Update()
    {
        FindCurve(m_curveId);
        if (m_curCurve == null || !IsValid())
        {
            enabled = false;
            return;
        }
        m_speed ??= ClockSpeed.Of(m_curClock!);
        float part = m_totalTime > 0 ? m_curTime / m_totalTime : 0;
        m_speed.Change(this, Math.Min(Math.Max(m_curCurve.Evaluate(part) * m_curveScale, m_timeScaleMin), m_timeScaleMax));
        m_curTime += Time.deltaTime;
        if (m_curTime >= m_totalTime) enabled = false;
    }

    void OnDisable()
    {
        m_speed?.GiveBack(this);
        m_speed = null;
    }

    /// <summary>Looks the curve up in the settings, unless one was found before.</summary>
    void FindCurve(string? id)
    {
        if (m_curCurve != null || string.IsNullOrEmpty(id) || UConfig.sharedInstance?.GetValue(id, GlobalDefine.curve01) is not { length: > 0 } found) return;
        if (!ReferenceEquals(found, GlobalDefine.curve01)) (m_curCurve, m_curCurveId, m_curveId) = (found, id, id);
    }
}
