using System;
using System.Collections;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;
using Morvek.SDK;
using Morvek.Services.Authentication;
using Morvek.SocialPlatforms;
using PlumeGame;
using ZUVovadar;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;

namespace Launcher;

/// <summary>
/// The one component of the first scene. It brings the program up to the point where the game's own code takes over, and then passes the
/// engine's callbacks on to it. At the end it closes the game when all other components have heard of the quit.
/// </summary>
[ExecutionOrder(-10_000), QuitOrder(0)]
public partial class BehaviourEntry : Behaviour
{
    const string DefaultEntryName = "Main";
    const string CodeMissing = "游戏代码缺失或已损坏，请重新安装游戏", CodeRefused = "此设备无法保存游戏代码：", StartFailed = "游戏无法启动，请重试或重新安装游戏";

    const int CreepIntervalMS = 999, ReportIntervalFrames = 60;
    const float CreepStep = 0.01f;
    const DefaultResources.Status LastStatusWhileLoading = (DefaultResources.Status)9999;

    public static string RevisionTag = "";
    public static bool EnableEditorSeparatedAtlasSprite = true, EditorUseBundle, EnableWWise, IsEditorApplication;

    [Stored] string m_entryName = DefaultEntryName;
    [Stored] string m_revisionTag = "";
    [Stored] bool m_enableDevelopmentDebugLog = true;
    [Stored] bool m_enableEditorSeparatedAtlasSprite = true;
    [Stored] bool m_editorUseBundle;
    [Stored] bool m_enableWwise;
    [Stored] bool m_autoCrashIfStuck30s;
    [Stored] internal string[] m_androidPermissions = [];
    [Stored] Sprite[]? m_splashSprites;

    internal IBehaviour? m_main;

    static readonly WaitForEndOfFrame s_endOfFrame = new();

    /// <summary>The part of the start that needs no frame.</summary>
    void Awake()
    {
        Utils.SaveMainThreadId();
        Utils.PCall(OldCaches.Look);
        Utils.PCall(PendingMoves.FinishLast);
        if (Application.isMobilePlatform && Screen.currentResolution.refreshRate is > 0 and int rate && Application.targetFrameRate < 1)
        {
            ULogFile.Shared.instance.Log("Application.targetFrameRate = {0} -> {1}", Application.targetFrameRate, rate);
            Application.targetFrameRate = rate;
        }
        if (m_autoCrashIfStuck30s) InitCrashChecker();
        RevisionTag = m_revisionTag;
        if (EngineUtils.buildPlatformGroup == BuildPlatformGroup.WebGL) GOU_EngineLogToDebuggerProxy.Install();
        LocalPrefsKeyRecorder.SetupLocalPrefs();
        ULogFile.Shared.instance.Log("{0}, revision: '{1}', debug build: {2}", Application.productName, RevisionTag, EngineUtils.isDebugBuild);
        MainDispatcher.Create();
        EngineUtils.RegisterLogCallback();
        EngineUtils.SetGlobalPreUpdateRegister(PreUpdateProxy.GetRegs());
        EngineUtils.SetGlobalUpdateRegister(UpdateProxy.GetRegs());
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        ThreadGuard.Create();
    }

    IEnumerator Start()
    {
        if (Application.platform == RuntimePlatform.Android && m_androidPermissions.Length > 0) yield return StartPermissions.Ask(m_androidPermissions);
        _Awake();
        StartRoutine(StartClock.Report("Loading screen"));
        using (GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.Start))
        {
            WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_Start);
            Utils.PCall(Initialize);
            Utils.PCall(RegisterSplashScreensUnloader);
        }
        yield return _Loading();
    }

    void LaunchGame()
    {
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_LaunchGame);
        StartClock.Mark("default bundles");
        Utils.PCall(DLLLoader.Setup);
        TellMissingModules();
        GameFacades.Bind();
        StartClock.Mark("the game's code");
        _CallMain();
    }

    static void TellMissingModules()
    {
        foreach (string name in (ReadOnlySpan<string>)["NetProto", "DBConfig", "Game.Main"])
        {
            if (UtilsExtensions.GetAssemblyFromName(name) == null)
                ULogFile.Shared.instance.LogError("The game's module '{0}' is not loaded; \"icons_a\" in Global.cfg lists the modules", name);
        }
    }

    void _CallMain()
    {
        string name = string.IsNullOrWhiteSpace(m_entryName) ? DefaultEntryName : m_entryName.Trim();
        Type? type = Utils.ext.FindType(name, UtilsExtensions.AssemblyID.Game_Main);
        if (type == null)
        {
            ULogFile.Shared.instance.LogError("Entry \"{0}\" not found!", name);
            string reason = CodeImage.WriteFailure == "" ? LoadingText.Translate(CodeMissing) : LoadingText.Translate(CodeRefused) + CodeImage.WriteFailure;
            UDebug.Print(reason);
            SimpleProgressUI.TryShowTipMessage(reason);
            return;
        }
        try
        {
            var main = (IBehaviour)Activator.CreateInstance(type)!;
            ULogFile.Shared.instance.Log("Entry: \"{0}\"", name);
            main.Create(gameObject);
            main.Awake();
            m_main = main;
            StartRoutine(StartClock.Report("First picture of the game"));
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            SimpleProgressUI.TryShowTipMessage(LoadingText.Translate(StartFailed));
        }
    }

    /// <summary>What the player sees the loading screen for. Whatever becomes of it, the game is started; only a quit ends the start.</summary>
    IEnumerator _Loading()
    {
        try
        {
            yield return PrepareGame();
        }
        finally
        {
            if (!GlobalStatus.appQuited && this != null) LaunchGame();
        }
    }

    /// <summary>The steps run inside the routine that yields them: a failure of one ends them all, and nothing waits for it.</summary>
    IEnumerator PrepareGame()
    {
        SimpleProgressUI.Open(ElementMask.Background | ElementMask.ProgressBar | ElementMask.Text | ElementMask.Version, 0, "", SimpleProgressUIBase.BarColor_0);
        Utils.PCall(ServerListAhead._StartPreDownloadingTasks);
        RequestAdvertisingId();
        SimpleProgressUI.SetVersion(ServerListDataHelper.GetCurrentAppVersion(), 0, null);
        yield return OldCaches.ClearOldVersionAppCaches();
        SimpleProgressUI.SetProgress(0.125f, false);
        yield return RuntimeAssetBundleChecker.ProcessDebugPhase(gameObject, CheckCamera(gameObject));
        yield return s_endOfFrame;
        SimpleProgressUI.SetProgress(0.25f, false);
        yield return SetupAllSDK();
        SimpleProgressUI.SetProgress(0.5f, false);
        yield return s_endOfFrame;
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_Loading);
        yield return WaitForDefaultResources();
        SimpleProgressUI.SetProgress(1, false);
    }

    static IEnumerator WaitForDefaultResources()
    {
        DefaultResources? resources = DefaultResources.sharedInstance;
        yield return s_endOfFrame;
        long last = Utils.GetSystemTicksMS();
        while (resources != null && resources.m_status <= LastStatusWhileLoading)
        {
            if (debugEnabled && Time.frameCount % ReportIntervalFrames == 0) UDebug.Print($"Waiting for DefaultResources[{resources.m_status}] initialization...");
            if (resources.m_status >= DefaultResources.Status.Downloading && Utils.GetSystemTicksMS() - last > CreepIntervalMS)
            {
                last = Utils.GetSystemTicksMS();
                SimpleProgressUI.SetProgress(SimpleProgressUI.GetProgress() + CreepStep, true);
            }
            yield return s_endOfFrame;
        }
    }

    static void RequestAdvertisingId()
    {
        if (!Application.isMobilePlatform) return;
        ULogFile.Shared.instance.Log("Application.RequestAdvertisingIdentifierAsync -> ...");
        Application.RequestAdvertisingIdentifierAsync(static (id, isTrackingEnabled, error) =>
        {
            if (isTrackingEnabled && id.Length > 0) EngineAPIWrapper.RuntimePrefs.Set("ADVERTISING_IDENTIFIER", id);
            // The id itself belongs to the player, not into a log.
            ULogFile.Shared.instance.Log("Application.RequestAdvertisingIdentifierAsync -> known = '{0}', trackingEnabled = '{1}', errorMsg = '{2}'", id.Length > 0, isTrackingEnabled, error);
        });
    }

    /// <summary>A build for one channel signs in through that channel only.</summary>
    static IEnumerator SetupAllSDK()
    {
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK);
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_QUICK_SDK") && DistChannelSDKAPI.QuickAPI.ExclusiveLoginMode)
        {
            SocialPlatformsHelperAPI.SetCurrent(SocialPlatformType.Quick);
            AuthenticationHelperAPI.SetCurrent(AuthenticationType.Quick);
        }
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_TENJIN") && GetType_SDK_APIBridge() is { } bridge)
        {
            WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK_Tenjin);
            Utils.RflxStaticCall(bridge, "TenjinSDK_Connect");
        }
        yield return null;
    }

    /// <summary>Packages of channels that only some builds have are reached through the game's compiled layer.</summary>
    static Type? GetType_SDK_APIBridge() => Utils.FindTypeInAssembly("Morvek.SDK.SDK_APIBridge", EngineUtils.Assembly_Host);
}
