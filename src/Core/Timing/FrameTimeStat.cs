using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Measures frames between their first and last update callbacks, and tells how much time the current one has left for work that can wait.</summary>
public sealed class FrameTimeStat : Singleton<FrameTimeStat>
{
    const int SmoothedSamples = 3, FramesPerRefresh = 5;
    const double RefreshInterval = 0.2, ShortestInterval = 0.00001;
    const float HighestFps = 60, LowestFps = 0.1f, LongestPeriod = 10;

    double m_deltaTime, m_frameEndTime, m_frameBeginTime;
    float m_curFps, m_avgFps, m_avgEngineTimeCost;
    double m_fpsRefreshTimeout, m_fpsCounterStartTime;
    int m_fpsCounter;
    bool m_frameBudgetEnable = true;
    readonly FrameTimeSmoother m_smoother = new(SmoothedSamples), m_engineTimeSmoother = new(SmoothedSamples);
    readonly Action _PreUpdate, _LateUpdate;

    public FrameTimeStat()
    {
        (_PreUpdate, _LateUpdate) = (PreUpdate, LateUpdate);
        Reset();
    }

    public static int GetBudgetRemainMS() => sharedInstance?.budgetRemainMS ?? 1;
    public static double Now() => Time.realtimeSinceStartupAsDouble;

    public float avgFps => m_avgFps;
    public double frameElapsedTime => Now() - m_frameBeginTime;

    /// <summary>Whole milliseconds, at a rate of at most 60 frames per second, less the time that the engine itself usually needs.</summary>
    public int budgetRemainMS
    {
        get
        {
            if (!m_frameBudgetEnable) return int.MaxValue;
            float period = m_avgFps < LowestFps ? LongestPeriod : 1 / MathF.Min(m_avgFps, HighestFps);
            float rest = period - (float)frameElapsedTime - m_avgEngineTimeCost;
            return (int)MathF.Round(MathF.Max(rest, 0) * 1000);
        }
    }

    public void Reset()
    {
        double now = Now();
        (m_frameBeginTime, m_deltaTime, m_frameEndTime) = (now, 0, 0);
        m_curFps = m_avgFps = Application.targetFrameRate;
        (m_fpsRefreshTimeout, m_fpsCounterStartTime, m_fpsCounter) = (RefreshInterval, now, 0);
        m_smoother.Clear();
        m_smoother.Add(m_curFps);
        m_avgEngineTimeCost = 0;
        m_engineTimeSmoother.Clear();
        m_engineTimeSmoother.Add(Time.deltaTime * 0.5f);
    }

    public void PreUpdate()
    {
        double now = Now();
        (m_deltaTime, m_frameBeginTime) = (now - m_frameBeginTime, now);
        m_fpsCounter++;
        if (m_fpsCounter < FramesPerRefresh || m_fpsRefreshTimeout > 0) m_fpsRefreshTimeout -= Time.unscaledDeltaTime;
        else RefreshFps(now);
        m_avgEngineTimeCost = m_engineTimeSmoother.Add(MathF.Max(Time.unscaledDeltaTime - (float)m_frameEndTime, 0)).Get();
    }

    public void LateUpdate() => m_frameEndTime = frameElapsedTime;

    protected override void OnInitialize()
    {
        m_frameBudgetEnable = EngineUtils.RegisterGlobalPreUpdate(_PreUpdate, 0) && EngineUtils.RegisterGlobalLateUpdate(_LateUpdate, 0);
        ULogFile.Shared.instance.Log("FrameTimeStat.Initialize {0}", m_frameBudgetEnable);
    }

    protected override void OnUninitialize()
    {
        bool isDone = EngineUtils.UnregisterGlobalPreUpdate(_PreUpdate, 0) && EngineUtils.UnregisterGlobalLateUpdate(_LateUpdate, 0);
        ULogFile.Shared.instance.Log("FrameTimeStat.Uninitialize {0}", isDone);
    }

    void RefreshFps(double now)
    {
        double span = now - m_fpsCounterStartTime;
        if (span <= ShortestInterval) return;
        (m_fpsCounterStartTime, m_fpsRefreshTimeout) = (now, RefreshInterval);
        m_curFps = (float)(m_fpsCounter / span);
        m_avgFps = m_smoother.Add(m_curFps).Get();
        m_fpsCounter = 0;
    }
}
