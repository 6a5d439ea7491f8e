/*
 * Setup puts two calls into the engine's player loop and subscribes to its camera events, and the
 * measuring runs from these. BeginFrame feeds the statistics, settles the frame before and marks a
 * new begin; EndFrame counts the Lua calls, picks the camera to watch and marks the end. The
 * camera events add up render time and mark where drawing starts and stops. They share static
 * fields, so a mark set in one method is judged in another, often only at the next BeginFrame.
 */
using System;
using System.Text;
using Engine;
using Morvek.Base;
using NativeLua;

namespace Morvek.Core;

/// <summary>Measures every frame, from the engine's time update to its last step, and the rates over several horizons. Main thread only.</summary>
public static class GamePlayerLoop
{
    /// <summary>In place of a time that was not taken in this frame.</summary>
    const float NotTaken = -1;

    const int Default_longTerm_TotalMaxFrame = 300;
    const float Default_longTerm_TotalMaxTime = 5;
    const int FirstWindowFrames = 30;
    const float FirstWindowTime = 0.5f;
    const float _longTerm_FPS_SmoothRatio = 0.75f;
    const int ShortestShortTerm = 30, LongestShortTerm = 60, MomentaryFrames = 4;
    const float _shortTerm_PerformanceFPS_CheckInterval = 1;
    const int _shortTerm_PerformanceFPS_Fragments = 5, _shortTerm_PerformanceFPS_MaxLevel = 3;

    // Marks within a frame, in seconds of real time.
    static float s_beginFrame_Time = NotTaken, s_endFrame_Time = NotTaken;
    static float s_renderBeginTime = NotTaken, s_renderEndTime = NotTaken, s_perCameraRenderBeginTime = NotTaken;
    static float s_renderTime, s_lastFrameTime, s_deltaTime;
    static float s_lastFrameElapsedTime = NotTaken, s_lastFrameRenderTime;
    static int s_cameraTraceFrame = -1;
    static Camera? s_lastCamera;
    static FunctionCallStackScope s_functionCallStackScope;
    static CallsPerFrame s_shortTerm_Host2LuaCall, s_shortTerm_Lua2HostCall;

    // The long term is a window that doubles each time it closes, up to its greatest size.
    static int s_longTerm_CurTotalMaxFrame = FirstWindowFrames;
    static float s_longTerm_CurTotalMaxTime = FirstWindowTime;
    static int s_longTerm_FrameCount;
    static float s_longTerm_FrameBegin, s_longTerm_LastFrame, s_longTerm_FrameInterval, s_longTerm_FPS;
    static float s_longTerm_FPS_CurSmoothRatio = _longTerm_FPS_SmoothRatio;

    static readonly FrameIntervals s_shortTerm = new(LongestShortTerm), s_momentary = new(MomentaryFrames);

    static int s_shortTerm_PerformanceFPS_Level = _shortTerm_PerformanceFPS_MaxLevel;
    static float s_shortTerm_PerformanceFPS_CheckTimeout;

    /// <summary>The time that the last frame spent on the game and on drawing, without waiting.</summary>
    public static float lastFrameElapsedTime => s_lastFrameElapsedTime >= 0 ? s_lastFrameElapsedTime : Time.unscaledDeltaTime;
    public static float lastFrameRenderTime => s_lastFrameRenderTime;
    public static float deltaTime => s_deltaTime;
    public static float curFrameElapsed => Time.realtimeSinceStartup - s_beginFrame_Time;

    // Waiting for the screen is not measured here.
    public static float vsyncTime => 0;
    public static double waitForLastPresentationTime => 0;

    /// <summary>Calls across the border to Lua. The counters only grow.</summary>
    public static int lastFrameHost2LuaCallCount => LuaDLL.APICrossCounter.host2lua_call + LuaDLL.APICrossCounter.host2lua_pcall;
    public static int lastFrameLua2HostCallCount => LuaDLL.APICrossCounter.lua2host_call;

    /// <summary>
    /// The four call figures change once in 20 frames, when CallsPerFrame closes its window, and
    /// are 0 until then. The average is cut to an integer: 50 calls in 20 frames give 2.
    /// </summary>
    public static int shortTermHost2LuaCallAvgCount => s_shortTerm_Host2LuaCall.Average;
    public static int shortTermHost2LuaCallMaxCount => s_shortTerm_Host2LuaCall.Most;
    public static int shortTermLua2HostCallAvgCount => s_shortTerm_Lua2HostCall.Average;
    public static int shortTermLua2HostCallMaxCount => s_shortTerm_Lua2HostCall.Most;

    /// <summary>Kept for the game-logic module, which measures it.</summary>
    public static int shortTermLogicFrameElapsedTimeMS { get; set; }

    /// <summary>
    /// Off mobile, vertical sync wins over the requested rate: at 144 Hz a count of 2 gives 72. On
    /// mobile the result can be 0, which the clamp in UpdateFrameTime turns into a window of 30
    /// frames.
    /// </summary>
    public static int GetTargetFPS()
    {
        int refreshRate = Screen.currentResolution.refreshRate, target = Application.targetFrameRate;
        if (Application.isMobilePlatform) return target >= 0 ? target : refreshRate;
        if (refreshRate < 1) refreshRate = 60;
        return QualitySettings.vSyncCount switch
        {
            1 => refreshRate,
            2 => refreshRate / 2,
            _ => target >= 1 ? target : refreshRate,
        };
    }

    static void BeginFrame()
    {
        float before = s_lastFrameTime, now = Time.realtimeSinceStartup;
        UpdateFrameTime(now, Time.unscaledDeltaTime, GetTargetFPS());
        // With a target rate set, this is the real time between two BeginFrame calls; otherwise
        // the engine's unscaled delta serves.
        s_deltaTime = before >= 0 && Application.targetFrameRate > 0 && Time.frameCount > 0 ? now - before : Time.unscaledDeltaTime;
        s_lastFrameTime = now;
        // Has to run before the begin mark moves, because the elapsed time is measured from the
        // old one.
        if (Time.frameCount > 1) CloseLastFrame();
        s_beginFrame_Time = now;
        s_functionCallStackScope = new FunctionCallStackScope(0);
    }

    static void CloseLastFrame()
    {
        // If EndFrame did not run, the end is still -1 and the result negative, so
        // lastFrameElapsedTime falls back to the engine's delta.
        s_lastFrameElapsedTime = s_endFrame_Time - s_beginFrame_Time;
        // Drawing that ended after EndFrame lies outside that span and is added, without the gap
        // before it: marks at 10.000 and 10.012 with drawing from 10.014 to 10.019 give 0.012 +
        // 0.005 = 0.017.
        if (s_renderEndTime >= 0 && s_renderEndTime >= s_endFrame_Time) s_lastFrameElapsedTime += s_renderEndTime - s_renderBeginTime;
        s_lastFrameRenderTime = s_renderTime;
        s_endFrame_Time = s_renderBeginTime = s_renderEndTime = s_perCameraRenderBeginTime = NotTaken;
        s_renderTime = 0;
    }

    static void EndFrame()
    {
        s_functionCallStackScope.Remove();
        // The counters are running totals, and CallsPerFrame subtracts the total it saw one frame
        // ago.
        s_shortTerm_Host2LuaCall.EndFrame(lastFrameHost2LuaCallCount);
        s_shortTerm_Lua2HostCall.EndFrame(lastFrameLua2HostCallCount);
        using (GlobalBuffer<Camera> cameras = GlobalBuffer<Camera>.Get())
        {
            if (CameraTracker.GetAllCameras(cameras) > 0)
            {
                // The engine draws cameras in order of rising depth, so the end of the deepest one
                // marks the end of drawing. When no camera is found, the former choice stays.
                s_lastCamera = Deepest(cameras);
                // Drops the marks of drawing done before this point, since its time already counts
                // between begin and end.
                s_renderBeginTime = s_renderEndTime = NotTaken;
            }
        }
        s_endFrame_Time = Time.realtimeSinceStartup;
    }

    /// <summary>
    /// The buffer must hold at least one camera, which EndFrame checks. Among equal depths the
    /// first one stays.
    /// </summary>
    static Camera Deepest(GlobalBuffer<Camera> cameras)
    {
        Camera deepest = cameras[0];
        foreach (Camera camera in cameras)
        {
            if (camera.depth > deepest.depth) deepest = camera;
        }
        return deepest;
    }

    public static float longTermFrameInterval => s_longTerm_FrameInterval;
    public static float longTermFPS => s_longTerm_FPS;
    public static float shortTermFrameInterval => s_shortTerm.Interval;
    public static float shortTermFrameIntervalSD => s_shortTerm.StandardDeviation;
    public static float shortTermFPS => s_shortTerm.Fps;
    public static float momentaryFrameInterval => s_momentary.Interval;
    public static float momentaryFrameIntervalSD => s_momentary.StandardDeviation;
    public static float momentaryFPS => s_momentary.Fps;

    /// <summary>3 while the game runs about as fast as usual, 2 and 1 when it runs clearly slower.</summary>
    public static int shortTerm_PerformanceFPS_Level => s_shortTerm_PerformanceFPS_Level;

    /// <summary>The next frame alone decides the long-term rate, as after a change of scene.</summary>
    public static void PostSyncLongTermFPS()
    {
        (s_longTerm_CurTotalMaxFrame, s_longTerm_FPS_CurSmoothRatio) = (1, 1);
        (s_longTerm_FrameBegin, s_longTerm_FrameCount) = (s_longTerm_LastFrame, 0);
    }

    /// <summary>
    /// The delta must be above 0 because of the division; Setup passes at least 0.001, so the first
    /// rate is 1000 at most. The call counters start from their present totals, which keeps earlier
    /// calls out of the first window.
    /// </summary>
    internal static void ResetStatistics(float now, float delta)
    {
        (s_lastFrameTime, s_deltaTime) = (now, delta);
        s_longTerm_FrameBegin = s_longTerm_LastFrame = now;
        s_longTerm_FrameCount = 0;
        (s_longTerm_FrameInterval, s_longTerm_FPS) = (delta * 1000, 1 / delta);
        (s_longTerm_CurTotalMaxFrame, s_longTerm_CurTotalMaxTime) = (FirstWindowFrames, FirstWindowTime);
        s_shortTerm.Reset(delta * 1000);
        s_momentary.Reset(delta * 1000);
        (s_shortTerm_Host2LuaCall, s_shortTerm_Lua2HostCall) = (new(lastFrameHost2LuaCallCount), new(lastFrameLua2HostCallCount));
    }

    internal static void UpdateFrameTime(float now, float delta, int targetFPS)
    {
        if (targetFPS < 1) targetFPS = GetTargetFPS();
        UpdateLongTermFPS(now);
        // A stall of 3 seconds enters the short and momentary samples as 1000 ms, so it can't
        // swamp them.
        delta = Math.Clamp(delta, 0, 1);
        // For targets from 30 to 60 the window is about one second of frames. The clamp also keeps
        // it within the capacity of s_shortTerm.
        s_shortTerm.Add(delta * 1000, Math.Clamp(targetFPS, ShortestShortTerm, LongestShortTerm));
        s_momentary.Add(delta * 1000, MomentaryFrames);
        EvalShortTermPerformanceLevel(delta);
    }

    static void UpdateLongTermFPS(float now)
    {
        s_longTerm_FrameCount++;
        s_longTerm_LastFrame = now;
        float span = now - s_longTerm_FrameBegin;
        // Either limit closes the window: 30 frames or 0.5 s at first, then 60 or 1 s, up to 300
        // or 5 s.
        if (span < s_longTerm_CurTotalMaxTime && s_longTerm_FrameCount < s_longTerm_CurTotalMaxFrame) return;
        // After days the clock's steps get coarse: two frames can have the same time.
        if (span <= 0) return;
        s_longTerm_FrameInterval = span * 1000 / s_longTerm_FrameCount;
        (s_longTerm_FrameCount, s_longTerm_FrameBegin) = (0, now);
        s_longTerm_CurTotalMaxTime = MathF.Min(s_longTerm_CurTotalMaxTime * 2, Default_longTerm_TotalMaxTime);
        s_longTerm_CurTotalMaxFrame = Math.Min(s_longTerm_CurTotalMaxFrame * 2, Default_longTerm_TotalMaxFrame);
        // Goes three quarters of the way to the new rate: from 60, a window at 30 leads to 37.5.
        // After PostSyncLongTermFPS the ratio is 1 for one window, and the new rate replaces the
        // old.
        s_longTerm_FPS += (1000 / s_longTerm_FrameInterval - s_longTerm_FPS) * Math.Clamp(s_longTerm_FPS_CurSmoothRatio, 0, 1);
        s_longTerm_FPS_CurSmoothRatio = _longTerm_FPS_SmoothRatio;
    }

    /// <summary>A new level shows only after more than a second of steady disagreement.</summary>
    static void EvalShortTermPerformanceLevel(float delta)
    {
        // The level drops below 3 under about four fifths of the long-term rate, and to 1 under
        // about three fifths. At 60 a fragment is 12: a short-term rate of 50 gives level 3, 40
        // gives 2 and 30 gives 1. A long-term rate of 0 has no finite quotient and gives 1.
        float fragment = s_longTerm_FPS / _shortTerm_PerformanceFPS_Fragments;
        float quotient = (shortTermFPS - 2 * fragment) / fragment;
        int level = float.IsFinite(quotient) ? Math.Clamp((int)quotient + 1, 1, _shortTerm_PerformanceFPS_MaxLevel) : 1;
        if (level == s_shortTerm_PerformanceFPS_Level) s_shortTerm_PerformanceFPS_CheckTimeout = 0;
        else if (s_shortTerm_PerformanceFPS_CheckTimeout <= _shortTerm_PerformanceFPS_CheckInterval) s_shortTerm_PerformanceFPS_CheckTimeout += delta;
        else (s_shortTerm_PerformanceFPS_Level, s_shortTerm_PerformanceFPS_CheckTimeout) = (level, 0);
    }

    // Their names mark the two places in the engine's frame.
    readonly struct __PlayerLoop_BeginFrame
    {
        internal static void Invoke() => BeginFrame();
    }

    readonly struct __PlayerLoop_EndFrame
    {
        internal static void Invoke() => EndFrame();
    }

    [StartupHook(StartupPhase.AfterFirstScene)]
    static void Setup()
    {
        ResetStatistics(Time.realtimeSinceStartup, MathF.Max(Time.unscaledDeltaTime, 0.001f));
        SetupCameraCallback();
        PlayerLoopSystem root = PlayerLoop.Get();
        int time = FindPlayerLoopSystem(root.subSystems, "TimeUpdate");
        if (time >= 0)
        {
            ref PlayerLoopSystem[]? steps = ref root.subSystems![time].subSystems;
            // BeginFrame goes right behind this step, so it reads the times that the engine has
            // just updated. If the step is not found, no begin call is inserted.
            int update = FindPlayerLoopSystem(steps, "WaitForLastPresentationAndUpdateTime");
            if (update >= 0)
                InsertPlayerLoopSystem(ref steps, new PlayerLoopSystem(typeof(__PlayerLoop_BeginFrame), __PlayerLoop_BeginFrame.Invoke), update + 1);
        }
        int last = FindPlayerLoopSystem(root.subSystems, "PostLateUpdate");
        if (last >= 0)
        {
            ref PlayerLoopSystem[]? steps = ref root.subSystems![last].subSystems;
            // Appended behind the steps already there; a missing list becomes one with this step
            // alone.
            InsertPlayerLoopSystem(ref steps, new PlayerLoopSystem(typeof(__PlayerLoop_EndFrame), __PlayerLoop_EndFrame.Invoke), steps?.Length ?? 0);
        }
        PlayerLoop.Set(root);
        Dump();
    }

    static int FindPlayerLoopSystem(PlayerLoopSystem[]? systems, string typename) =>
        systems == null ? -1 : Array.FindIndex(systems, system => system.type?.Name == typename);

    static void InsertPlayerLoopSystem(ref PlayerLoopSystem[]? systems, PlayerLoopSystem system, int index) =>
        systems = systems is not { Length: > 0 } ? [system] : [.. systems.AsSpan(0, index), system, .. systems.AsSpan(index)];

    static void SetupCameraCallback()
    {
        // Without a pipeline of its own the engine raises both kinds; taking one of them is enough.
        Camera.onPreCull -= BeginCamera;
        // Removing before adding leaves each handler subscribed once even if this runs again, and
        // removing one that isn't there does nothing.
        Camera.onPostRender -= EndCamera;
        Camera.onPreCull += BeginCamera;
        Camera.onPostRender += EndCamera;
    }

    static void BeginCamera(Camera camera)
    {
        float now = Time.realtimeSinceStartup;
        if (s_lastCamera != null && s_cameraTraceFrame != Time.frameCount) (s_cameraTraceFrame, s_renderBeginTime) = (Time.frameCount, now);
        s_perCameraRenderBeginTime = now;
    }

    static void EndCamera(Camera camera)
    {
        float now = Time.realtimeSinceStartup;
        if (s_perCameraRenderBeginTime >= 0) s_renderTime += now - s_perCameraRenderBeginTime;
        s_perCameraRenderBeginTime = NotTaken;
        // Needs a begin from this frame's drawing, or the span in CloseLastFrame would start from
        // -1.
        if (camera == s_lastCamera && s_renderBeginTime >= 0) s_renderEndTime = now;
    }

    static void Dump()
    {
        StringBuilder? text = StringBuilderPool.Alloc(true);
        try
        {
            RecursivePlayerLoopPrint(PlayerLoop.Get(), text, 0);
        }
        finally
        {
            // Stands in the finally block, so a walk that fails still logs the part it had
            // reached.
            ULogFile.Shared.instance.Log(text.ToString());
            StringBuilderPool.Free(ref text);
        }
    }

    static void RecursivePlayerLoopPrint(in PlayerLoopSystem system, StringBuilder text, int depth)
    {
        if (depth == 0) text.AppendLine("ROOT NODE");
        else if (system.type != null) text.Append('\t', depth).AppendLine(system.type.Name);
        foreach (PlayerLoopSystem sub in system.subSystems ?? []) RecursivePlayerLoopPrint(sub, text, depth + 1);
    }
}
