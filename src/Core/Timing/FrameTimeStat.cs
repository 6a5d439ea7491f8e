/*
 * Times each frame from a pre-update and a late-update callback, and works out from that the frame
 * rate and the milliseconds left for deferrable work. PreUpdate marks the start of the frame, and
 * LateUpdate stores how long the span up to it took. The next PreUpdate subtracts that span from
 * the frame's delta, which leaves the engine's own share. RefreshFps renews the rate from time to
 * time, and budgetRemainMS joins both averages with the time elapsed at the moment it is read.
 */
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

    /// <summary>
    /// _frameBeginTime is a point on the clock of Now, but _frameEndTime is a length: the seconds
    /// from that point to LateUpdate.
    /// </summary>
    double _frameEndTime, _frameBeginTime;
    float _curFps, _avgFps, _avgEngineTimeCost;
    double _fpsRefreshTimeout, _fpsCounterStartTime;
    int _fpsCounter;
    bool _frameBudgetEnable = true;
    readonly FrameTimeSmoother _smoother = new(SmoothedSamples), _engineTimeSmoother = new(SmoothedSamples);
    readonly Action _preUpdate, _lateUpdate;

    public FrameTimeStat()
    {
        (_preUpdate, _lateUpdate) = (PreUpdate, LateUpdate);
        Reset();
    }

    public static int GetBudgetRemainMS() => sharedInstance?.budgetRemainMS ?? 1;
    public static double Now() => Time.realtimeSinceStartupAsDouble;

    public float avgFps => _avgFps;
    public double frameElapsedTime => Now() - _frameBeginTime;

    /// <summary>Whole milliseconds, at a rate of at most 60 frames per second, less the time that the engine itself usually needs.</summary>
    public int budgetRemainMS
    {
        get
        {
            if (!_frameBudgetEnable) return int.MaxValue;
            // A rate below 0.1, such as a zero or negative target taken over by Reset, counts as a
            // period of 10 seconds, so nothing is divided by zero.
            float period = _avgFps < LowestFps ? LongestPeriod : 1 / MathF.Min(_avgFps, HighestFps);
            // At 50 frames per second the period is 20 ms; with 8 ms elapsed and 3 ms for the
            // engine, 9 ms remain. An overrun gives 0.
            float rest = period - (float)frameElapsedTime - _avgEngineTimeCost;
            return (int)MathF.Round(MathF.Max(rest, 0) * 1000);
        }
    }

    public void Reset()
    {
        double now = Now();
        (_frameBeginTime, _frameEndTime) = (now, 0);
        _curFps = _avgFps = Application.targetFrameRate;
        (_fpsRefreshTimeout, _fpsCounterStartTime, _fpsCounter) = (RefreshInterval, now, 0);
        _smoother.Clear();
        _smoother.Add(_curFps);
        _avgEngineTimeCost = 0;
        _engineTimeSmoother.Clear();
        _engineTimeSmoother.Add(Time.deltaTime * 0.5f);
    }

    public void PreUpdate()
    {
        double now = Now();
        _frameBeginTime = now;
        _fpsCounter++;
        // A refresh needs both five counted frames and a timeout that has run out. At 10 frames
        // per second the timeout ends first, and the fifth frame refreshes.
        if (_fpsCounter < FramesPerRefresh || _fpsRefreshTimeout > 0) _fpsRefreshTimeout -= Time.unscaledDeltaTime;
        else RefreshFps(now);
        // Runs before LateUpdate overwrites _frameEndTime, so the delta and the span both belong
        // to the previous frame: 16 ms less 10 ms gives 6 ms.
        _avgEngineTimeCost = _engineTimeSmoother.Add(MathF.Max(Time.unscaledDeltaTime - (float)_frameEndTime, 0)).Get();
    }

    public void LateUpdate() => _frameEndTime = frameElapsedTime;

    protected override void OnInitialize()
    {
        // If a registration fails, the times are not kept up to date, and budgetRemainMS then
        // answers int.MaxValue.
        _frameBudgetEnable = EngineUtils.RegisterGlobalPreUpdate(_preUpdate, 0) && EngineUtils.RegisterGlobalLateUpdate(_lateUpdate, 0);
        ULogFile.Shared.instance.Log("FrameTimeStat.Initialize {0}", _frameBudgetEnable);
    }

    protected override void OnUninitialize()
    {
        bool isDone = EngineUtils.UnregisterGlobalPreUpdate(_preUpdate, 0) && EngineUtils.UnregisterGlobalLateUpdate(_lateUpdate, 0);
        ULogFile.Shared.instance.Log("FrameTimeStat.Uninitialize {0}", isDone);
    }

    void RefreshFps(double now)
    {
        double span = now - _fpsCounterStartTime;
        // Returning here keeps the counter and the start time, so the next PreUpdate tries again
        // over a longer span.
        if (span <= ShortestInterval) return;
        (_fpsCounterStartTime, _fpsRefreshTimeout) = (now, RefreshInterval);
        _curFps = (float)(_fpsCounter / span);
        _avgFps = _smoother.Add(_curFps).Get();
        _fpsCounter = 0;
    }
}
