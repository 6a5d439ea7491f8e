using System;
using System.Collections;
using System.Collections.Generic;
using System.Text;
using System.Threading;
using System.Threading.Tasks;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;
using Networking;
using PlumeGame;
using ZUVovadar;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;

namespace Launcher;

/// <summary>
/// The one component of the first scene. It brings the program up to the point where the game's own code takes over, and then passes the
/// engine's callbacks on to it. At the end it closes the game when all other components have heard of the quit.
/// </summary>
[ExecutionOrder(-10_000), QuitOrder(0), InstalledOnly]
public class BehaviourEntry : Behaviour
{
    const string DefaultEntryName = "Main";
    const string CodeMissing = "游戏代码缺失或已损坏，请重新安装游戏", CodeRefused = "此设备无法保存游戏代码：";
    const string StartFailed = "游戏无法启动，请重试或重新安装游戏";

    const int SetUpLimitMS = 30_000, LastWordsMS = 1000;
    const int CalledByEngine = 1, OnlineServicesTimeout = 30;

    public static string RevisionTag = "";
    public static bool EnableEditorSeparatedAtlasSprite = true, EditorUseBundle, EnableWWise, IsEditorApplication;

    /// <summary>All handlers are asked, and each must agree to a quit. One that fails has no say, or the game could never be closed.</summary>
    public static Func<bool>? onQuit;

    static volatile bool s_isSetUp;
    /// <summary>Who reports a pause. The game's own code may call the handler too; only the engine's word counts.</summary>
    static int s_pauseReporter;

    [Stored] string m_entryName = DefaultEntryName;
    [Stored] string m_revisionTag = "";
    [Stored] bool m_enableDevelopmentDebugLog = true;
    [Stored] bool m_enableEditorSeparatedAtlasSprite = true;
    [Stored] bool m_editorUseBundle;
    [Stored] bool m_enableWwise;
    [Stored] bool m_autoCrashIfStuck30s;
    [Stored] internal string[] m_androidPermissions = [];
    [Stored] Sprite[]? m_splashSprites;

    /// <summary>Why there will be no game in this run; "" as long as nothing has failed.</summary>
    public static string failure { get; private set; } = "";

    /// <summary>The game's own code, once it runs.</summary>
    internal IBehaviour? m_main;
    bool _isPaused;

    public static bool debugEnabled
    {
        get => ApplicationWorkingEnv.debugEnabled;
        set => ApplicationWorkingEnv.debugEnabled = value;
    }

    /// <summary>True when all handlers have agreed to the quit.</summary>
    public static bool isQuitting { get; private set; }

    /// <summary>The part of the start that needs no frame.</summary>
    void Awake()
    {
        Utils.SaveMainThreadId();
        Utils.PCall(OldCaches.Look);
        LocalPrefsKeyRecorder.SetupLocalPrefs();
        Utils.PCall(StartCount.Begin);
        Utils.PCall(PendingMoves.FinishLast);
        if (Application.isMobilePlatform && Screen.currentResolution.refreshRate is > 0 and int rate && Application.targetFrameRate < 1)
        {
            ULogFile.Shared.instance.Log("Application.targetFrameRate = {0} -> {1}", Application.targetFrameRate, rate);
            Application.targetFrameRate = rate;
        }
        if (m_autoCrashIfStuck30s) StartWatchdog();
        RevisionTag = m_revisionTag;
        if (EngineUtils.buildPlatformGroup == BuildPlatformGroup.WebGL) GOU_EngineLogToDebuggerProxy.Install();
        ULogFile.Shared.instance.Log("{0}, revision: '{1}', debug build: {2}", Application.productName, RevisionTag, EngineUtils.isDebugBuild);
        MainDispatcher.Create();
        EngineUtils.RegisterLogCallback();
        UpdateProxies.Install();
        ThreadGuard.Create();
    }

    IEnumerator Start()
    {
        bool asksPermissions = Application.platform == RuntimePlatform.Android && m_androidPermissions.Length > 0;
        if (asksPermissions) yield return StartPermissions.Ask(m_androidPermissions);
        SetUp();
        StartRoutine(StartClock.Report("Loading screen"));
        using (GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.Start))
        {
            WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_Start);
            Utils.PCall(Initialize);
            Utils.PCall(RegisterSplashScreensUnloader);
        }
        yield return Load();
    }

    /// <summary>Language, servers, loading screen and services, in the order in which they need one another.</summary>
    void SetUp()
    {
        DataErrors.Listen();
        BuildbotInfo? build = BuildbotInfo.sharedInstance;
        ULogFile.Shared.instance.Log("appId = {0}, buildNumber = {1}", build?.applicationIdentifier, build?.buildNumber);
        FirstLanguage.InitLocale();
        ApplicationWorkingEnv.Create();
        SimpleProgressUI.Open(ElementMask.Background, 0, "联盟队员招募中…", SimpleProgressUIBase.BarColor_0);
        FirstCamera.Ensure(gameObject);
        ApplicationStartupMarker.Ensure();
        SetOrientation();
        Application.runInBackground = true;
        PersistentPath.SetPackageName(GetPackageName());
        debugEnabled = m_enableDevelopmentDebugLog && EngineUtils.isDebugBuild;
        AssetObject.debugTracing = ApplicationWorkingEnv.isDebugBuild;
        (EnableEditorSeparatedAtlasSprite, EditorUseBundle, EnableWWise) = (m_enableEditorSeparatedAtlasSprite, m_editorUseBundle, m_enableWwise);
        IsEditorApplication = ApplicationWorkingEnv.isEditor;
        // Before the beacons, which tell the version.
        Utils.PCall(TakeVersionFromSettings, this);
        WebGameProgressor.Setup();
        DebugConsoles.Open(this);
        Screen.sleepTimeout = -1;
        NativeAPI.Setup();
        transform.SetParent(Root.root);
        BehaviourSingletonSaver.KeepAll();
        s_isSetUp = true;
        name = "[BehaviourEntry]";
        ULogFile.Shared.instance.Log("BehaviourEntry._Awake done.");
    }

    /// <summary>The settings may name another version than the package does.</summary>
    static void TakeVersionFromSettings(BehaviourEntry entry)
    {
        if (Config.TryGetValue(Config.builtin, "app.version")?.Text is not { Length: > 0 } text) return;
        string version = PatchSystem.GetFixedAppVersion(text);
        EngineAPIWrapper.Application.overridedAppVersionProvider = PatchSystem.overridedAppVersionProvider = () => version;
    }

    protected virtual void Initialize()
    {
        LogApplicationFacts();
        Utils.SRand(System.Random.Shared.Next());
        SetRandomSeed();
        AddEventSystem();
        NetCertificateCheck.Setup();
    }

    protected virtual void SetRandomSeed() => Engine.Random.Seed((int)(DateTime.Now - new DateTime(2017, 1, 1)).TotalSeconds);

    protected virtual string GetPackageName() => Application.productName;

    protected virtual void SetOrientation()
    {
        if (Application.platform != RuntimePlatform.IPhonePlayer) return;
        ULogFile.Shared.instance.Log("Screen.orientation = {0}", Screen.orientation);
        Screen.autorotateToPortrait = Screen.autorotateToPortraitUpsideDown = false;
    }

    static void LogApplicationFacts()
    {
        StringBuilder? text = StringBuilderPool.Alloc(true);
        try
        {
            (string Name, string Value)[] facts =
            [
                ("buildGUID", Application.buildGUID), ("dataPath", Application.dataPath), ("streamingAssetsPath", Application.streamingAssetsPath),
                ("persistentDataPath", Application.persistentDataPath), ("temporaryCachePath", Application.temporaryCachePath),
                ("absoluteURL", Application.absoluteURL), ("engineVersion", Application.engineVersion), ("version", Application.version),
                ("installerName", Application.installerName), ("identifier", Application.identifier), ("productName", Application.productName),
                ("companyName", Application.companyName), ("consoleLogPath", Application.consoleLogPath),
                ("buildTags", string.Join(", ", Application.buildTags)),
            ];
            foreach ((string name, string value) in facts) text.AppendLine($"Application.{name} = '{value}'");
            ULogFile.Shared.instance.Log(text.ToString());
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    }

    /// <summary>The first scene may have one too, but that goes with it.</summary>
    internal static void AddEventSystem()
    {
        if (Root.root!.GetComponentInChildren<EventSystem>() != null || Resources.Load<GameObject>("Default/UI/EventSystem") is not { } template) return;
        GameObject system = Instantiate(template);
        if (system.GetComponentInChildren<EventSystem>() == null)
        {
            DestroyImmediate(system);
            return;
        }
        system.name = "[EventSystem]";
        system.hideFlags = HideFlags.NotEditable;
        system.transform.SetParent(Root.root);
        EngineUtils.Reset(system.transform);
    }

    /// <summary>Ends a start that hangs, so that a crash report tells of it.</summary>
    static void StartWatchdog() => new Thread(static () =>
    {
        Thread.Sleep(SetUpLimitMS);
        if (s_isSetUp) return;
        Debug.LogError("Crash Applcation 1.");
        Thread.Sleep(LastWordsMS);
        Utils.PCall(Application.ForceCrash, CrashKind.Fatal);
        Debug.LogError("Crash Applcation 2.");
        Thread.Sleep(LastWordsMS);
        Application.Kill();
    }) { Name = "StartupWatchdog", IsBackground = true }.Start();

    /// <summary>The pictures of the first screen are not shown again.</summary>
    void RegisterSplashScreensUnloader()
    {
        if (m_splashSprites is not { Length: > 0 } sprites) return;
        m_splashSprites = null;
        ApplicationStartupMarker.postStartupActions += () =>
        {
            foreach (Sprite sprite in sprites)
            {
                if (sprite == null) continue;
                Resources.UnloadAsset(sprite.texture);
                Resources.UnloadAsset(sprite);
            }
        };
    }

    /// <summary>Whatever becomes of the loading, the game is started; only a quit ends the start.</summary>
    IEnumerator Load()
    {
        try
        {
            yield return LoadingSteps.Run(gameObject);
        }
        finally
        {
            if (!GlobalStatus.appQuited && this != null) LaunchGame();
        }
    }

    void LaunchGame()
    {
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_LaunchGame);
        StartClock.Mark("default bundles");
        Utils.PCall(DLLLoader.Setup);
        TellMissingModules();
        StartClock.Mark("the game's code");
        StartGameCode();
        // It was hidden before there was anybody to hear of it.
        if (_isPaused && m_main != null) Pause(true);
    }

    static void TellMissingModules()
    {
        foreach (string name in (ReadOnlySpan<string>)["NetProto", "DBConfig", "Game.Main"])
        {
            if (UtilsExtensions.GetAssemblyFromName(name) == null)
                ULogFile.Shared.instance.LogError("The game's module '{0}' is not loaded; \"icons_a\" in Global.cfg lists the modules", name);
        }
    }

    void StartGameCode()
    {
        string name = string.IsNullOrWhiteSpace(m_entryName) ? DefaultEntryName : m_entryName.Trim();
        Type? type = Utils.ext.FindType(name, UtilsExtensions.AssemblyID.Game_Main);
        if (type == null)
        {
            ULogFile.Shared.instance.LogError("Entry \"{0}\" not found!", name);
            UpdatedCode.TellFailure();
            string refusal = CodeImage.WriteFailure;
            TellPlayer(refusal == "" ? LoadingText.Translate(CodeMissing) : LoadingText.Translate(CodeRefused) + refusal);
            return;
        }
        GameFacades.Bind();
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
            UpdatedCode.TellFailure();
            TellPlayer($"{LoadingText.Translate(StartFailed)}: {e.GetBaseException().Message}");
        }
    }

    /// <summary>Says on the loading screen why there will be no game.</summary>
    static void TellPlayer(string reason)
    {
        failure = reason;
        UDebug.Print(reason);
        SimpleProgressUI.TryShowTipMessage(reason);
    }

    void Update()
    {
        using (GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.Update)) m_main?.Update();
        MainDispatcher.Step();
    }

    void LateUpdate()
    {
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.LateUpdate);
        m_main?.LateUpdate();
    }

    void OnApplicationPause(bool paused)
    {
        s_pauseReporter = CalledByEngine;
        _isPaused = paused;
        Pause(paused);
    }

    /// <summary>The game's clock stands still while the game is not shown.</summary>
    void Pause(bool paused)
    {
        if (s_pauseReporter != CalledByEngine) return;
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.ApplicationPause);
        if (paused) Utils.PauseGlobalTimer();
        else Utils.ResumeGlobalTimer();
        ULogFile.Shared.instance.Log("[{0}] OnApplicationPause( {1} ): {2} global timer.", s_pauseReporter, paused, paused ? "Pause" : "Resume");
        m_main?.OnApplicationPause(paused);
    }

    void OnDestroy()
    {
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.Destroy);
        m_main?.OnDestroy();
    }

    /// <summary>Immediate drawing costs a pass per frame; only developers get it.</summary>
    internal void SetupDebugGUI()
    {
        if (!debugEnabled) return;
        BehaviourCallback_OnGUI drawer = EngineUtils.RequireComponent<BehaviourCallback_OnGUI>(gameObject)!;
        drawer.onGUI.Set(OnGUI_);
    }

    void OnGUI_(GameObject owner) => m_main?.OnGUI();

    /// <summary>
    /// Ends the game, unless a handler or a listener of <see cref="Application.wantsToQuit"/> objects. Should the engine not get there in time, the process
    /// is ended.
    /// </summary>
    public static void Quit()
    {
        if (isQuitting) return;
        LocalPrefs.Save();
        bool isAgreed = true;
        foreach (Func<bool> handler in Delegate.EnumerateInvocationList(onQuit)) isAgreed &= Utils.PRCall(handler, true);
        if (!isAgreed) return;
        isQuitting = true;
        bool isKillWanted = Config.global.Get("exit_via_kill_proccess", false);
        ULogFile.Shared.instance.Log("Exit Application: kill = {0}", isKillWanted ? "true" : "false");
        Root.coro?.RunCoroutine(HearRefusal(new QuitWatchdog(isKillWanted)), RoutineSegment.Update);
        Application.Quit();
    }

    /// <summary>A game that still has frames when the engine has asked everybody was refused its end, and plays on.</summary>
    static IEnumerator<float> HearRefusal(QuitWatchdog watchdog)
    {
        // One who asks for the quit while the engine asks is heard at the end of the next frame.
        for (int begin = Time.frameCount; Time.frameCount <= begin + 1;) yield return 0;
        watchdog.CallOff();
        isQuitting = false;
        ULogFile.Shared.instance.Log("The game goes on: its end was refused.");
    }

    /// <summary>Each step runs, whatever becomes of the ones before it.</summary>
    void OnApplicationQuit()
    {
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.ApplicationQuit);
        GlobalStatus.appQuited = true;
        Utils.PCall(StartCount.TellQuit);
        CollectGarbage();
        Utils.PCall(() => m_main?.OnApplicationQuit());
        CollectGarbage();
        Utils.PCall(MainDispatcher.Destroy);
        Utils.PCall(BehaviourSingletonSaver.DeleteAll);
        Utils.PCall(DetachRootChildren);
    }

    /// <summary>Finalisers hand what they hold to the main thread; they must run while there is somebody to take it.</summary>
    static void CollectGarbage()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    static void DetachRootChildren()
    {
        Transform? root = Root.root;
        while (root != null && root.childCount > 0)
        {
            Transform child = root.GetChild(0);
            UDebug.Print($"Detach Root's child: {child.name}");
            child.SetParent(null, false);
        }
    }

    // What the game's code may ask.

    /// <summary>Paints the screen black until another camera clears it. Null when there is such a camera already.</summary>
    public static Camera? CheckCamera(GameObject owner) => FirstCamera.Ensure(owner);

    /// <summary>Shows or hides the console, and switches the console log with it. Tells whether there is a console.</summary>
    public static bool ActiveIngameDebugConsole(bool enable) => DebugConsoles.ShowIngameConsole(enable);

    public static ElementMask PatchProgressUIElementMask(ElementMask mask) => mask;
    public static string GetAndroidMainResPkgPath() => Application.dataPath;

    /// <summary>The task that signs in to the platform's services, null where there are none, as here.</summary>
    /// <param name="timeout">For how many seconds it may be waited for.</param>
    public static Task? StartOnlineServices(out int timeout)
    {
        timeout = OnlineServicesTimeout;
        return null;
    }
}
