/*
 * Turns frame times into rates over three horizons and a coarse performance level. ResetStatistics
 * seeds the state, then UpdateFrameTime runs once a frame and passes the time on: first to the
 * long-term window, which reads the clock, then to the short and momentary samples, which take the
 * delta. The level comes last because it compares the fresh short-term rate with the long-term
 * one.
 */
using System;

namespace Morvek.Core;

public static partial class GamePlayerLoop
{
    const int Default_longTerm_TotalMaxFrame = 300;
    const float Default_longTerm_TotalMaxTime = 5;
    const int FirstWindowFrames = 30;
    const float FirstWindowTime = 0.5f;
    const float _longTerm_FPS_SmoothRatio = 0.75f;
    const int ShortestShortTerm = 30, LongestShortTerm = 60, MomentaryFrames = 4;
    const float _shortTerm_PerformanceFPS_CheckInterval = 1;
    const int _shortTerm_PerformanceFPS_Fragments = 5, _shortTerm_PerformanceFPS_MaxLevel = 3;

    // The long term is a window that doubles each time it closes, up to its greatest size.
    static int _longTerm_CurTotalMaxFrame = FirstWindowFrames;
    static float _longTerm_CurTotalMaxTime = FirstWindowTime;
    static int _longTerm_FrameCount;
    static float _longTerm_FrameBegin, _longTerm_LastFrame, _longTerm_FrameInterval, _longTerm_FPS;
    static float _longTerm_FPS_CurSmoothRatio = _longTerm_FPS_SmoothRatio;

    /// <summary>
    /// The capacities equal the largest windows that UpdateFrameTime passes to Add.
    /// </summary>
    static readonly FrameIntervals _shortTerm = new(LongestShortTerm), _momentary = new(MomentaryFrames);

    static int _shortTerm_PerformanceFPS_Level = _shortTerm_PerformanceFPS_MaxLevel;
    static float _shortTerm_PerformanceFPS_CheckTimeout;

    public static float longTermFrameInterval => _longTerm_FrameInterval;
    public static float longTermFPS => _longTerm_FPS;
    public static float shortTermFrameInterval => _shortTerm.Interval;
    public static float shortTermFrameIntervalSD => _shortTerm.StandardDeviation;
    public static float shortTermFPS => _shortTerm.Fps;
    public static float momentaryFrameInterval => _momentary.Interval;
    public static float momentaryFrameIntervalSD => _momentary.StandardDeviation;
    public static float momentaryFPS => _momentary.Fps;

    /// <summary>3 while the game runs about as fast as usual, 2 and 1 when it runs clearly slower.</summary>
    public static int shortTerm_PerformanceFPS_Level => _shortTerm_PerformanceFPS_Level;

    /// <summary>The next frame alone decides the long-term rate, as after a change of scene.</summary>
    public static void PostSyncLongTermFPS()
    {
        (_longTerm_CurTotalMaxFrame, _longTerm_FPS_CurSmoothRatio) = (1, 1);
        (_longTerm_FrameBegin, _longTerm_FrameCount) = (_longTerm_LastFrame, 0);
    }

    /// <summary>
    /// The delta must be above 0, since the first rate is its inverse: 0.02 s gives 20 ms and 50
    /// frames a second.
    /// </summary>
    internal static void ResetStatistics(float now, float delta)
    {
        (_lastFrameTime, _deltaTime) = (now, delta);
        _longTerm_FrameBegin = _longTerm_LastFrame = now;
        _longTerm_FrameCount = 0;
        (_longTerm_FrameInterval, _longTerm_FPS) = (delta * 1000, 1 / delta);
        (_longTerm_CurTotalMaxFrame, _longTerm_CurTotalMaxTime) = (FirstWindowFrames, FirstWindowTime);
        _shortTerm.Reset(delta * 1000);
        _momentary.Reset(delta * 1000);
        (_shortTerm_Host2LuaCall, _shortTerm_Lua2HostCall) = (new(lastFrameHost2LuaCallCount), new(lastFrameLua2HostCallCount));
    }

    internal static void UpdateFrameTime(float now, float delta, int targetFPS)
    {
        if (targetFPS < 1) targetFPS = GetTargetFPS();
        _UpdateLongTermFPS(now);
        // Comes after the long-term update, which works on the clock and so still sees a stall in
        // full.
        delta = Math.Clamp(delta, 0, 1);
        _shortTerm.Add(delta * 1000, Math.Clamp(targetFPS, ShortestShortTerm, LongestShortTerm));
        _momentary.Add(delta * 1000, MomentaryFrames);
        _EvalShortTermPerformanceLevel(delta);
    }

    static void _UpdateLongTermFPS(float now)
    {
        _longTerm_FrameCount++;
        _longTerm_LastFrame = now;
        float span = now - _longTerm_FrameBegin;
        if (span < _longTerm_CurTotalMaxTime && _longTerm_FrameCount < _longTerm_CurTotalMaxFrame) return;
        if (span <= 0) return;   // the clock's steps get coarse with the days; no time has no rate
        // Needs the count and begin of the closing window, so it has to stand before their reset.
        _longTerm_FrameInterval = span * 1000 / _longTerm_FrameCount;
        (_longTerm_FrameCount, _longTerm_FrameBegin) = (0, now);
        // Both limits double separately, each up to its own cap; after PostSyncLongTermFPS the
        // frame limit grows again from 1, while the time limit goes on from where it was.
        _longTerm_CurTotalMaxTime = MathF.Min(_longTerm_CurTotalMaxTime * 2, Default_longTerm_TotalMaxTime);
        _longTerm_CurTotalMaxFrame = Math.Min(_longTerm_CurTotalMaxFrame * 2, Default_longTerm_TotalMaxFrame);
        // A ratio of 0.75 takes a rate of 40 with a new window at 60 to 55.
        _longTerm_FPS += (1000 / _longTerm_FrameInterval - _longTerm_FPS) * Math.Clamp(_longTerm_FPS_CurSmoothRatio, 0, 1);
        _longTerm_FPS_CurSmoothRatio = _longTerm_FPS_SmoothRatio;
    }

    /// <summary>A new level shows only after more than a second of steady disagreement.</summary>
    static void _EvalShortTermPerformanceLevel(float delta)
    {
        // With a long-term rate of 30 a fragment is 6. A short-term rate of 25 gives 13 / 6, cut
        // to 2, so level 3; 20 gives level 2 and 15 gives level 1.
        float fragment = _longTerm_FPS / _shortTerm_PerformanceFPS_Fragments;
        float quotient = (shortTermFPS - 2 * fragment) / fragment;
        int level = float.IsFinite(quotient) ? Math.Clamp((int)quotient + 1, 1, _shortTerm_PerformanceFPS_MaxLevel) : 1;
        // Disagreement means any level but the shown one, so a change between 1 and 2 while 3 is
        // shown doesn't restart the timer. The level taken in the end is that of the current
        // frame.
        if (level == _shortTerm_PerformanceFPS_Level) _shortTerm_PerformanceFPS_CheckTimeout = 0;
        else if (_shortTerm_PerformanceFPS_CheckTimeout <= _shortTerm_PerformanceFPS_CheckInterval) _shortTerm_PerformanceFPS_CheckTimeout += delta;
        else (_shortTerm_PerformanceFPS_Level, _shortTerm_PerformanceFPS_CheckTimeout) = (level, 0);
    }
}
