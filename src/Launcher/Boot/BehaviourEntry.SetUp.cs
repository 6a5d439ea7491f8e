/*
 * Brings the application up before the loading begins. _Awake creates the working environment,
 * shows the first screen, makes sure that some camera clears it, and then applies settings,
 * version and debugging. Near its end it sets __entry_awaken, which the thread of InitCrashChecker
 * reads to tell a finished start from a hanging one. Initialize covers the rest: facts for the
 * log, random seeds, the event system and the certificate check.
 */
using System;
using System.Collections;
using System.Linq;
using System.Text;
using System.Threading;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;
using Networking;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

public partial class BehaviourEntry
{
    /// <summary>
    /// The first is how long a start may take, 30 seconds from the launch of the watchdog; the
    /// second gives the log a second to be written before the process goes.
    /// </summary>
    const int SetUpLimitMS = 30_000, LastWordsMS = 1000;

    /// <summary>
    /// Written by the main thread and read by the watchdog's; volatile makes the write visible
    /// there.
    /// </summary>
    static volatile bool __entry_awaken;

    void _Awake()
    {
        DataErrors.Listen();
        BuildbotInfo? build = BuildbotInfo.sharedInstance;
        ULogFile.Shared.instance.Log("appId = {0}, buildNumber = {1}", build?.applicationIdentifier, build?.buildNumber);
        FirstLanguage.InitLocale();
        // Must come before the lines that read or write ApplicationWorkingEnv; debugEnabled, set
        // further down, is stored there.
        ApplicationWorkingEnv.Create();
        SimpleProgressUI.Open(SimpleProgressUIBase.ElementMask.Background, 0, "联盟队员招募中…", SimpleProgressUIBase.BarColor_0);
        CheckCamera(gameObject);
        InitAppMarker();
        SetOrientation();
        Application.runInBackground = true;
        PersistentPath.SetPackageName(GetPackageName());
        // Only a first value: InitDebugger, called below, turns the flag on whenever it opens the
        // consoles.
        debugEnabled = m_enableDevelopmentDebugLog && EngineUtils.isDebugBuild;
        AssetObject.debugTracing = ApplicationWorkingEnv.isDebugBuild;
        (EnableEditorSeparatedAtlasSprite, EditorUseBundle, EnableWWise) = (m_enableEditorSeparatedAtlasSprite, m_editorUseBundle, m_enableWwise);
        IsEditorApplication = ApplicationWorkingEnv.isEditor;
        // Before the beacons, which tell the version.
        Utils.PCall(Awake_SDK, this);
        WebGameProgressor.Setup();
        InitDebugger();
        Screen.sleepTimeout = -1;
        NativeAPI.Setup();
        transform.SetParent(Root.root);
        // Set only after the steps that might hang. If one of them throws out of this method, the
        // flag stays false, and a running watchdog ends the process.
        __entry_awaken = true;
        name = "[BehaviourEntry]";
        ULogFile.Shared.instance.Log("BehaviourEntry._Awake done.");
    }

    /// <summary>The settings may name another version than the package does.</summary>
    static void Awake_SDK(BehaviourEntry entry)
    {
        // A missing or empty setting leaves both providers as they are.
        if (Config.TryGetValue(Config.builtin, "app.version")?.Text is not { Length: > 0 } text) return;
        // Worked out once and captured, so both providers give the same text for the whole run.
        string version = PatchSystem.GetFixedAppVersion(text);
        EngineAPIWrapper.Application.overridedAppVersionProvider = PatchSystem.overridedAppVersionProvider = () => version;
    }

    protected virtual void Initialize()
    {
        LogApplicationFacts();
        // Two generators are seeded: this one with a number from 0 to 59, the engine's own in
        // SetRandomSeed.
        Utils.SRand(DateTime.Now.Second);
        SetRandomSeed();
        AddEventSystem();
        NetCertificateCheck.Setup();
    }

    /// <summary>
    /// Seconds since the start of 2017 in local time: one minute and 40 seconds into that year
    /// gives 100. The int has room for about 68 years.
    /// </summary>
    protected virtual void SetRandomSeed() => Engine.Random.Seed((int)(DateTime.Now - new DateTime(2017, 1, 1)).TotalSeconds);

    protected virtual string GetPackageName() => Application.productName;

    protected virtual void SetOrientation()
    {
        // Other platforms keep their settings; here both portrait positions are taken out of the
        // automatic rotation.
        if (Application.platform != RuntimePlatform.IPhonePlayer) return;
        ULogFile.Shared.instance.Log("Screen.orientation = {0}", Screen.orientation);
        Screen.autorotateToPortrait = Screen.autorotateToPortraitUpsideDown = false;
    }

    static void LogApplicationFacts()
    {
        // Borrowed from a pool, so the finally gives it back even when reading one of the facts
        // throws.
        StringBuilder? text = StringBuilderPool.Alloc(true);
        try
        {
            (string Name, string Value)[] facts =
            [
                ("buildGUID", Application.buildGUID), ("dataPath", Application.dataPath), ("streamingAssetsPath", Application.streamingAssetsPath),
                ("persistentDataPath", Application.persistentDataPath), ("temporaryCachePath", Application.temporaryCachePath),
                ("absoluteURL", Application.absoluteURL), ("engineVersion", Application.engineVersion), ("version", Application.version),
                ("installerName", Application.installerName), ("identifier", Application.identifier), ("productName", Application.productName),
                ("companyName", Application.companyName), ("consoleLogPath", Application.consoleLogPath), ("buildTags", string.Join(", ", Application.buildTags)),
            ];
            foreach ((string name, string value) in facts) text.AppendLine($"Application.{name} = '{value}'");
            ULogFile.Shared.instance.Log(text.ToString());
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    }

    static void AddEventSystem()
    {
        // An event system already in the scene is kept, and without the template none is made.
        if (FindObjectOfType<EventSystem>() != null || Resources.Load<GameObject>("Default/UI/EventSystem") is not { } template) return;
        GameObject system = Instantiate(template);
        // A template that lacks the component is of no use, so its copy is removed at once.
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
    static void InitCrashChecker() => new Thread(static () =>
    {
        // This has to be a thread of its own, since a main thread that hangs cannot watch itself.
        Thread.Sleep(SetUpLimitMS);
        if (__entry_awaken) return;
        Debug.LogError("Crash Applcation 1.");
        Thread.Sleep(LastWordsMS);
        Utils.PCall(Application.ForceCrash, CrashKind.Fatal);
        // Reached only when the forced crash failed or returned; the kill below then ends the
        // process without it.
        Debug.LogError("Crash Applcation 2.");
        Thread.Sleep(LastWordsMS);
        Application.Kill();
    }) { Name = "StartupWatchdog", IsBackground = true }.Start();

    static void InitAppMarker()
    {
        // An object that already has the marker is left alone, one with only the name gets the
        // component, and otherwise a new object is made.
        GameObject? owner = GameObject.Find(ApplicationStartupMarker.Name);
        if (owner != null && owner.GetComponent<ApplicationStartupMarker>() != null) return;
        if (owner == null) owner = new GameObject(ApplicationStartupMarker.Name);
        owner.AddComponent<ApplicationStartupMarker>();
        owner.transform.SetParent(null);
    }

    /// <summary>The pictures of the first screen are not shown again.</summary>
    void RegisterSplashScreensUnloader()
    {
        // Null and empty both mean that there is nothing to unload. The field is cleared next, so
        // a second call registers nothing; the action keeps its own reference to the array.
        if (m_splashSprites is not { Length: > 0 } sprites) return;
        m_splashSprites = null;
        // Put off until after the startup, as the pictures may still be on the screen now.
        ApplicationStartupMarker.postStartupActions += () =>
        {
            foreach (Sprite sprite in sprites)
            {
                if (sprite == null) continue;
                // The texture goes first, because it is reached through the sprite.
                Resources.UnloadAsset(sprite.texture);
                Resources.UnloadAsset(sprite);
            }
        };
    }

    /// <summary>Makes a camera that paints the screen black until another one clears it. Null when there is one already.</summary>
    public static Camera? CheckCamera(GameObject owner)
    {
        if (HasBGCamera(null) != null) return null;
        ULogFile.Shared.instance.Log("There is no BGClear camera in scene, create temporary.");
        Component[] before = owner.GetComponents<Component>();
        Camera camera = owner.AddComponent<Camera>()!;
        (camera.clearFlags, camera.backgroundColor, camera.depth) = (CameraClearFlags.SolidColor, Color.black, -100);
        (camera.allowMSAA, camera.allowHDR) = (false, false);
        BehaviourEntry? entry = owner.GetComponent<BehaviourEntry>();
        // The difference is taken right here, before the routine starts. With Transform and
        // BehaviourEntry there before, it holds the camera and whatever the engine added with it;
        // components that join the owner later are not touched.
        if (entry != null) entry.StartRoutine(CheckBGCamera([.. owner.GetComponents<Component>().Except(before)], camera));
        return camera;
    }

    /// <summary>
    /// Gives the clearing camera with the lowest depth, or null. CheckCamera passes null to search
    /// them all; the routine passes its own camera, which would otherwise be found at once and end
    /// the wait.
    /// </summary>
    static Camera? HasBGCamera(Camera? except)
    {
        using GlobalBuffer<Camera> cameras = GlobalBuffer<Camera>.Get();
        CameraTracker.GetAllCameras(cameras);
        Camera? lowest = null;
        foreach (Camera camera in cameras)
        {
            if (camera == except || camera.clearFlags is not (CameraClearFlags.Skybox or CameraClearFlags.SolidColor)) continue;
            if (lowest == null || camera.depth < lowest.depth) lowest = camera;
        }
        return lowest;
    }

    /// <summary>Removes the camera, with what came with it, in the frame in which another one clears the screen.</summary>
    static IEnumerator CheckBGCamera(Component[] added, Camera temporary)
    {
        // The first look comes at the end of the frame, which gives the scene's own cameras time
        // to appear.
        yield return s_endOfFrame;
        Camera? found;
        while ((found = HasBGCamera(temporary)) == null) yield return s_endOfFrame;
        // Nothing may need a camera that is gone.
        foreach (Component component in added.OrderBy(static component => component is Camera)) Destroy(component);
        ULogFile.Shared.instance.Log("BGCamera found: '{0}', Delete temporary BGClear camera.", EngineUtils.GetHierarchyPath(found.transform));
    }
}
