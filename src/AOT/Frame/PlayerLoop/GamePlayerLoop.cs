using Engine;
using Morvek.Base;
using NativeLua;

namespace Morvek.Core;

/// <summary>Measures every frame, from the engine's time update to its last step, and the rates over several horizons. Main thread only.</summary>
public static partial class GamePlayerLoop
{
    const float NotTaken = -1;

    // Marks within a frame, in seconds of real time.
    static float _BeginFrame_Time = NotTaken, _EndFrame_Time = NotTaken;
    static float _renderBeginTime = NotTaken, _renderEndTime = NotTaken, _perCameraRenderBeginTime = NotTaken;
    static float _renderTime, _lastFrameTime, _deltaTime;
    static float _lastFrameElapsedTime = NotTaken, _lastFrameRenderTime;
    static int _cameraTraceFrame = -1;
    static Camera? _lastCamera;
    static FunctionCallStackScope _FunctionCallStackScope;
    static CallsPerFrame _shortTerm_Host2LuaCall, _shortTerm_Lua2HostCall;

    /// <summary>The time that the last frame spent on the game and on drawing, without waiting.</summary>
    public static float lastFrameElapsedTime => _lastFrameElapsedTime >= 0 ? _lastFrameElapsedTime : Time.unscaledDeltaTime;
    public static float lastFrameRenderTime => _lastFrameRenderTime;
    public static float deltaTime => _deltaTime;
    public static float curFrameElapsed => Time.realtimeSinceStartup - _BeginFrame_Time;

    // Part of the interface; nothing here measures them.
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
}
