using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>
/// Sits in the first scene: sets frame rate and vertical sync, and makes sure that the frame's registers and statistics are there. Debug
/// builds show the rate.
/// </summary>
[ExecutionOrder(10_000_000)]
public sealed class GOU_TargetFrameRateSettings : Behaviour
{
    /// <summary>For mobile devices when the scene names none; 0 means the screen's own rate.</summary>
    public static int DefaultFrameRateOverwrite = 60;

    const int LineHeight = 36;

    static bool s_showFPS = true;

    [Stored] int targetFrameRate = -1;
    [Stored] int vSyncCount;
    bool _awaked;
    GUIStyle? _style;
    string _lastFPSText = "";
    int _lastFPS = -1;
    /// <summary>The number of failures that the log leaves out, as they come every frame. Empty as long as there are none.</summary>
    string _lastFailuresText = "";
    int _lastFailures;

    public int curTargetFrameRate => Application.targetFrameRate;

    /// <summary>There is one way of drawing here, without settings of its own.</summary>
    public static string renderPipelineGlobalSettings => "Built-in Pipeline";

    public int refreshRate
    {
        get
        {
            if (vSyncCount == -1) vSyncCount = QualitySettings.vSyncCount;
            return Screen.currentResolution.refreshRate;
        }
    }

    public bool showFPS
    {
        get => s_showFPS;
        set
        {
            s_showFPS = value;
            if (!_awaked) return;
            BehaviourCallback_OnGUI? overlay = GetComponent<BehaviourCallback_OnGUI>();
            if (overlay == null && value) overlay = gameObject.AddComponent<BehaviourCallback_OnGUI>();
            if (overlay == null) return;
            overlay.onGUI -= DrawFps;
            if (value) overlay.onGUI += DrawFps;
            overlay.enabled = overlay.onGUI;
        }
    }

    void Awake()
    {
        _awaked = true;
        if (UDebug.enabled && FindObjectsOfType<GOU_TargetFrameRateSettings>().Length > 1)
            UDebug.LogWarning("There are multiple TargetFrameRateSettings object created, please ensure only one.");
        Application.targetFrameRate = Application.isMobilePlatform ? ChooseForMobile() : ChooseForDesktop();
        if (!UpdateProxy.valid) UpdateProxies.Install();
        if (!FrameTimeStat.valid) FrameTimeStat.Create();
        if (UDebug.enabled) showFPS = true;
    }

    void OnDestroy()
    {
        if (!_awaked || GetComponent<BehaviourCallback_OnGUI>() is not { } overlay || overlay == null) return;
        overlay.onGUI -= DrawFps;
        overlay.enabled = overlay.onGUI;
    }

    int ChooseForMobile()
    {
        QualitySettings.vSyncCount = 0;
        if (targetFrameRate > 0 || DefaultFrameRateOverwrite < 0) return targetFrameRate;
        return targetFrameRate = DefaultFrameRateOverwrite == 0 ? Screen.currentResolution.refreshRate : DefaultFrameRateOverwrite;
    }

    int ChooseForDesktop()
    {
        if (targetFrameRate < 1) targetFrameRate = -1;
        else vSyncCount = 0;
        QualitySettings.vSyncCount = vSyncCount;
        return targetFrameRate;
    }

    void DrawFps(GameObject owner)
    {
        _style ??= new GUIStyle(GUI.skin.label) { textColor = Color.white, fontSize = 32 };
        int fps = (int)MathF.Ceiling(FrameTimeStat.sharedInstance?.avgFps ?? 0);
        if (fps != _lastFPS) (_lastFPS, _lastFPSText) = (fps, $"FPS: {fps}");
        float bottom = Screen.height / Screen.scale;
        GUI.Label(new Rect(4, bottom - LineHeight, 320, LineHeight), _lastFPSText, _style);
        int failures = GlobalStatus.droppedExceptions;
        if (failures != _lastFailures) (_lastFailures, _lastFailuresText) = (failures, $"Failures: {failures}");
        GUI.Label(new Rect(4, bottom - 2 * LineHeight, 320, LineHeight), _lastFailuresText, _style);
    }
}
