using System;
using System.Collections.Generic;
using System.Diagnostics;
using Engine;

namespace Morvek.Base;

/// <summary>Measures the frame rate over windows of three frames, and the time that loading takes in each frame.</summary>
public sealed class FPSCounter
{
    public static readonly float Weight_AVG_FPS = 0.75f;

    readonly Stopwatch m_stopWatch = new();
    readonly List<Stopwatch> m_timers = [new Stopwatch()];
    int m_timerIndex;
    int m_frames;
    int m_totalFrame;
    readonly int m_maxResetFrame = 3;
    float m_fps;
    float m_avgFps = 30;
    float m_lastDeltaFrameTime = 1f / 30;
    long m_loadingTimeMSPerFrame;

    public FPSCounter() => Start();

    public float fps => m_fps;
    public float avgFps => m_avgFps;
    public long loadingTimeMSPerFrame => m_loadingTimeMSPerFrame;

    public void Start()
    {
        m_frames = 0;
        m_stopWatch.Start();
        ULogFile.sharedInstance.Log(
            "FPSCounter started. IsHighResolution = {0}, Frequency = {1}",
            Stopwatch.IsHighResolution, StringUtils.FormatMemorySize(Stopwatch.Frequency));
    }

    /// <summary>Once per frame; further calls in the same frame do nothing.</summary>
    public void Update()
    {
        int frame = Time.frameCount;
        if (frame == m_totalFrame) return;
        m_totalFrame = frame;
        m_loadingTimeMSPerFrame = 0;
        if (++m_frames < m_maxResetFrame) return;
        FinishWindow(m_frames, m_stopWatch.ElapsedMilliseconds * 0.001f);
        m_frames = 0;
        m_stopWatch.Restart();
    }

    internal void FinishWindow(int frames, float seconds)
    {
        m_lastDeltaFrameTime = Math.Min(seconds, 10 * Time.maximumDeltaTime);
        if (m_lastDeltaFrameTime <= 0.00001f) return;
        m_fps = frames / m_lastDeltaFrameTime;
        m_avgFps = m_fps * Weight_AVG_FPS + m_avgFps * (1 - Weight_AVG_FPS);
    }

    /// <summary>Sections nest; each adds its own time when it ends.</summary>
    public bool BeginLoading()
    {
        if (m_timerIndex >= m_timers.Count) m_timers.Add(new Stopwatch());
        m_timers[m_timerIndex++].Start();
        return true;
    }

    public bool EndLoading()
    {
        if (m_timerIndex <= 0) return true;
        Stopwatch timer = m_timers[--m_timerIndex];
        m_loadingTimeMSPerFrame += timer.ElapsedMilliseconds;
        timer.Reset();
        return true;
    }
}
