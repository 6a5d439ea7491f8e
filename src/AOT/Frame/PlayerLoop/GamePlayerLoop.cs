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
    static float _BeginFrame_Time = NotTaken, _EndFrame_Time = NotTaken;
    static float _renderBeginTime = NotTaken, _renderEndTime = NotTaken, _perCameraRenderBeginTime = NotTaken;
    static float _renderTime, _lastFrameTime, _deltaTime;
    static float _lastFrameElapsedTime = NotTaken, _lastFrameRenderTime;
    static int _cameraTraceFrame = -1;
    static Camera? _lastCamera;
    static FunctionCallStackScope _FunctionCallStackScope;
    static CallsPerFrame _shortTerm_Host2LuaCall, _shortTerm_Lua2HostCall;

    // The long term is a window that doubles each time it closes, up to its greatest size.
    static int _longTerm_CurTotalMaxFrame = FirstWindowFrames;
    static float _longTerm_CurTotalMaxTime = FirstWindowTime;
    static int _longTerm_FrameCount;
    static float _longTerm_FrameBegin, _longTerm_LastFrame, _longTerm_FrameInterval, _longTerm_FPS;
    static float _longTerm_FPS_CurSmoothRatio = _longTerm_FPS_SmoothRatio;

    static readonly FrameIntervals _shortTerm = new(LongestShortTerm), _momentary = new(MomentaryFrames);

    static int _shortTerm_PerformanceFPS_Level = _shortTerm_PerformanceFPS_MaxLevel;
    static float _shortTerm_PerformanceFPS_CheckTimeout;

    /// <summary>The time that the last frame spent on the game and on drawing, without waiting.</summary>
    public static float lastFrameElapsedTime => _lastFrameElapsedTime >= 0 ? _lastFrameElapsedTime : Time.unscaledDeltaTime;
    public static float lastFrameRenderTime => _lastFrameRenderTime;
    public static float deltaTime => _deltaTime;
    public static float curFrameElapsed => Time.realtimeSinceStartup - _BeginFrame_Time;

    // Waiting for the screen is not measured here.
    public static float vsyncTime => 0;
    public static double waitForLastPresentationTime => 0;

    /// <summary>Calls across the border to Lua. The counters only grow.</summary>
    public static int lastFrameHost2LuaCallCount => LuaDLL.APICrossCounter.host2lua_call + LuaDLL.APICrossCounter.host2lua_pcall;
    public static int lastFrameLua2HostCallCount => LuaDLL.APICrossCounter.lua2host_call;

    public static int shortTermHost2LuaCallAvgCount => _shortTerm_Host2LuaCall.Average;
    public static int shortTermHost2LuaCallMaxCount => _shortTerm_Host2LuaCall.Most;
    public static int shortTermLua2HostCallAvgCount => _shortTerm_Lua2HostCall.Average;
    public static int shortTermLua2HostCallMaxCount => _shortTerm_Lua2HostCall.Most;

    /// <summary>Kept for the game-logic module, which measures it.</summary>
    public static int shortTermLogicFrameElapsedTimeMS { get; set; }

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
        float before = _lastFrameTime, now = Time.realtimeSinceStartup;
        UpdateFrameTime(now, Time.unscaledDeltaTime, GetTargetFPS());
        _deltaTime = before >= 0 && Application.targetFrameRate > 0 && Time.frameCount > 0 ? now - before : Time.unscaledDeltaTime;
        _lastFrameTime = now;
        if (Time.frameCount > 1) CloseLastFrame();
        _BeginFrame_Time = now;
        _FunctionCallStackScope = new FunctionCallStackScope(0);
    }

    static void CloseLastFrame()
    {
        _lastFrameElapsedTime = _EndFrame_Time - _BeginFrame_Time;
        if (_renderEndTime >= 0 && _renderEndTime >= _EndFrame_Time) _lastFrameElapsedTime += _renderEndTime - _renderBeginTime;
        _lastFrameRenderTime = _renderTime;
        _EndFrame_Time = _renderBeginTime = _renderEndTime = _perCameraRenderBeginTime = NotTaken;
        _renderTime = 0;
    }

    static void EndFrame()
    {
        _FunctionCallStackScope.Remove();
        _shortTerm_Host2LuaCall.EndFrame(lastFrameHost2LuaCallCount);
        _shortTerm_Lua2HostCall.EndFrame(lastFrameLua2HostCallCount);
        using (GlobalBuffer<Camera> cameras = GlobalBuffer<Camera>.Get())
        {
            if (CameraTracker.GetAllCameras(cameras) > 0)
            {
                _lastCamera = Deepest(cameras);
                _renderBeginTime = _renderEndTime = NotTaken;
            }
        }
        _EndFrame_Time = Time.realtimeSinceStartup;
    }

    static Camera Deepest(GlobalBuffer<Camera> cameras)
    {
        Camera deepest = cameras[0];
        foreach (Camera camera in cameras)
        {
            if (camera.depth > deepest.depth) deepest = camera;
        }
        return deepest;
    }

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
        // After days the clock's steps get coarse: two frames can have the same time.
        if (span <= 0) return;
        _longTerm_FrameInterval = span * 1000 / _longTerm_FrameCount;
        (_longTerm_FrameCount, _longTerm_FrameBegin) = (0, now);
        _longTerm_CurTotalMaxTime = MathF.Min(_longTerm_CurTotalMaxTime * 2, Default_longTerm_TotalMaxTime);
        _longTerm_CurTotalMaxFrame = Math.Min(_longTerm_CurTotalMaxFrame * 2, Default_longTerm_TotalMaxFrame);
        _longTerm_FPS += (1000 / _longTerm_FrameInterval - _longTerm_FPS) * Math.Clamp(_longTerm_FPS_CurSmoothRatio, 0, 1);
        _longTerm_FPS_CurSmoothRatio = _longTerm_FPS_SmoothRatio;
    }

    /// <summary>A new level shows only after more than a second of steady disagreement.</summary>
    static void _EvalShortTermPerformanceLevel(float delta)
    {
        float fragment = _longTerm_FPS / _shortTerm_PerformanceFPS_Fragments;
        float quotient = (shortTermFPS - 2 * fragment) / fragment;
        int level = float.IsFinite(quotient) ? Math.Clamp((int)quotient + 1, 1, _shortTerm_PerformanceFPS_MaxLevel) : 1;
        if (level == _shortTerm_PerformanceFPS_Level) _shortTerm_PerformanceFPS_CheckTimeout = 0;
        else if (_shortTerm_PerformanceFPS_CheckTimeout <= _shortTerm_PerformanceFPS_CheckInterval) _shortTerm_PerformanceFPS_CheckTimeout += delta;
        else (_shortTerm_PerformanceFPS_Level, _shortTerm_PerformanceFPS_CheckTimeout) = (level, 0);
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
            int update = FindPlayerLoopSystem(steps, "WaitForLastPresentationAndUpdateTime");
            if (update >= 0) InsertPlayerLoopSystem(ref steps, new PlayerLoopSystem(typeof(__PlayerLoop_BeginFrame), __PlayerLoop_BeginFrame.Invoke), update + 1);
        }
        int last = FindPlayerLoopSystem(root.subSystems, "PostLateUpdate");
        if (last >= 0)
        {
            ref PlayerLoopSystem[]? steps = ref root.subSystems![last].subSystems;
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
        Camera.onPreCull -= _BeginCamera;
        Camera.onPostRender -= _EndCamera;
        Camera.onPreCull += _BeginCamera;
        Camera.onPostRender += _EndCamera;
    }

    static void _BeginCamera(Camera camera)
    {
        float now = Time.realtimeSinceStartup;
        if (_lastCamera != null && _cameraTraceFrame != Time.frameCount) (_cameraTraceFrame, _renderBeginTime) = (Time.frameCount, now);
        _perCameraRenderBeginTime = now;
    }

    static void _EndCamera(Camera camera)
    {
        float now = Time.realtimeSinceStartup;
        if (_perCameraRenderBeginTime >= 0) _renderTime += now - _perCameraRenderBeginTime;
        _perCameraRenderBeginTime = NotTaken;
        if (camera == _lastCamera && _renderBeginTime >= 0) _renderEndTime = now;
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
