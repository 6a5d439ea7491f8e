/*
 * Derives a frame rate and a smoothed average from the wall time of three counted frames, and
 * separately sums the time spent in loading sections. Update is meant to run once per frame: it
 * closes the window on every third frame and clears the loading sum. BeginLoading and EndLoading
 * work as a pair on a stack of stopwatches, where _timerIndex is the depth of open sections.
 */
using System;
using System.Collections.Generic;
using System.Diagnostics;
using Engine;

namespace Morvek.Base;

/// <summary>Measures the frame rate over windows of three frames, and the time that loading takes in each frame.</summary>
public sealed class FPSCounter
{
    public static readonly float Weight_AVG_FPS = 0.75f;

    readonly Stopwatch _stopWatch = new();
    readonly List<Stopwatch> _timers = [new Stopwatch()];
    int _timerIndex;
    int _frames;
    int _totalFrame;
    readonly int _maxResetFrame = 3;
    float _fps;
    float _avgFps = 30;
    float _lastDeltaFrameTime = 1f / 30;
    long _loadingTimeMSPerFrame;

    public FPSCounter() => Start();

    public float fps => _fps;
    public float avgFps => _avgFps;
    public long loadingTimeMSPerFrame => _loadingTimeMSPerFrame;

    public void Start()
    {
        _frames = 0;
        _stopWatch.Start();
        ULogFile.Shared.instance.Log(
            "FPSCounter started. IsHighResolution = {0}, Frequency = {1}",
            Stopwatch.IsHighResolution, StringUtils.FormatMemorySize(Stopwatch.Frequency));
    }

    /// <summary>Once per frame; further calls in the same frame do nothing.</summary>
    public void Update()
    {
        int frame = Time.frameCount;
        if (frame == _totalFrame) return;
        _totalFrame = frame;
        _loadingTimeMSPerFrame = 0;
        // The window stays open until the third frame, and the rates keep their last values
        // meanwhile.
        if (++_frames < _maxResetFrame) return;
        FinishWindow(_frames, _stopWatch.ElapsedMilliseconds * 0.001f);
        _frames = 0;
        _stopWatch.Restart();
    }

    internal void FinishWindow(int frames, float seconds)
    {
        // The cap limits how far one long stall can pull the rates down.
        _lastDeltaFrameTime = Math.Min(seconds, 10 * Time.maximumDeltaTime);
        // A window too short to measure leaves both rates as they were and avoids dividing by
        // zero.
        if (_lastDeltaFrameTime <= 0.00001f) return;
        _fps = frames / _lastDeltaFrameTime;
        // The newest window weighs three quarters: from the initial 30, a window at 60 gives 60 *
        // 0.75 + 30 * 0.25 = 52.5.
        _avgFps = _fps * Weight_AVG_FPS + _avgFps * (1 - Weight_AVG_FPS);
    }

    /// <summary>Sections nest; each adds its own time when it ends.</summary>
    public bool BeginLoading()
    {
        // Each depth has its own stopwatch, made when that depth is first reached and reused
        // afterwards.
        if (_timerIndex >= _timers.Count) _timers.Add(new Stopwatch());
        _timers[_timerIndex++].Start();
        return true;
    }

    public bool EndLoading()
    {
        // An end without a matching begin is ignored.
        if (_timerIndex <= 0) return true;
        Stopwatch timer = _timers[--_timerIndex];
        _loadingTimeMSPerFrame += timer.ElapsedMilliseconds;
        timer.Reset();
        return true;
    }
}
