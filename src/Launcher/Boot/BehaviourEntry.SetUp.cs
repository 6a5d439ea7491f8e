using System;
using System.Collections.Generic;
using System.Text;
using System.Threading;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using Networking;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

public partial class BehaviourEntry
{
    const int SetUpLimitMS = 30_000, LastWordsMS = 1000;

    static volatile bool __entry_awaken;

    void _Awake()
    {
        DataErrors.Listen();
        BuildbotInfo? build = BuildbotInfo.sharedInstance;
        ULogFile.Shared.instance.Log("appId = {0}, buildNumber = {1}", build?.applicationIdentifier, build?.buildNumber);
        InitLocale();
        ApplicationWorkingEnv.Create();
        SimpleProgressUI.Open(SimpleProgressUIBase.ElementMask.Background, 0, "联盟队员招募中…", SimpleProgressUIBase.BarColor_0);
        CheckCamera(gameObject);
        InitAppMarker();
        SetOrientation();
        Application.runInBackground = true;
        PersistentPath.SetPackageName(GetPackageName());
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
        __entry_awaken = true;
        name = "[BehaviourEntry]";
        ULogFile.Shared.instance.Log("BehaviourEntry._Awake done.");
    }

    /// <summary>The settings may name another version than the package does.</summary>
    static void Awake_SDK(BehaviourEntry entry)
    {
        if (Config.TryGetValue(Config.builtin, "app.version")?.Text is not { Length: > 0 } text) return;
        string version = PatchSystem.GetFixedAppVersion(text);
        EngineAPIWrapper.Application.overridedAppVersionProvider = PatchSystem.overridedAppVersionProvider = () => version;
    }

    protected virtual void Initialize()
    {
        LogApplicationFacts();
        Utils.SRand(DateTime.Now.Second);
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
        if (FindObjectOfType<EventSystem>() != null || Resources.Load<GameObject>("Default/UI/EventSystem") is not { } template) return;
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
    static void InitCrashChecker() => new Thread(static () =>
    {
        Thread.Sleep(SetUpLimitMS);
        if (__entry_awaken) return;
        Debug.LogError("Crash Applcation 1.");
        Thread.Sleep(LastWordsMS);
        Utils.PCall(Application.ForceCrash, CrashKind.Fatal);
        Debug.LogError("Crash Applcation 2.");
        Thread.Sleep(LastWordsMS);
        Application.Kill();
    }) { Name = "StartupWatchdog", IsBackground = true }.Start();

    static void InitAppMarker()
    {
        GameObject? owner = GameObject.Find(ApplicationStartupMarker.Name);
        if (owner != null && owner.GetComponent<ApplicationStartupMarker>() != null) return;
        if (owner == null) owner = new GameObject(ApplicationStartupMarker.Name);
        owner.AddComponent<ApplicationStartupMarker>();
        owner.transform.SetParent(null);
    }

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

    const string Key_SystemLanguage = "APP_SYSTEM_LANGUAGE";

    /// <summary>The first start of an installation takes the device's language, if the game has it.</summary>
    static void InitLocale() => Utils.PCall(static () =>
    {
        Locale.Ensure();
        if (!LocalPrefs.HasKey(Key_SystemLanguage))
        {
            LocalPrefs.SetString(Key_SystemLanguage, Application.systemLanguage.ToString());
            LocalPrefs.Save();
            ULogFile.Shared.instance.Log(
                "CurrentCulture.Name = '{0}', CurrentRegion.Name = '{1}', Application.systemLanguage = '{2}'", Application.systemCulture, Application.systemRegion, Application.systemLanguage);
            Language language = ChooseLanguage(
                Application.systemCulture, Application.systemRegion, Application.systemLanguage, Localization.Helper.ConvertLanguageMaskToList(Locale.curLanguagesMask), Locale.curLanguage);
            if (language != Locale.curLanguage)
            {
                Locale.curLanguage = language;
                Locale.Save();
            }
        }
        ULogFile.Shared.instance.Log("Locale.curLanguage: {0}", Locale.curLanguage);
    });

    internal static Language ChooseLanguage(string culture, string region, SystemLanguage system, List<Language> supported, Language current)
    {
        string name = culture.Replace("zh-CHS", "zh-Hans").Replace("zh-CHT", "zh-Hant").Replace('-', '_');
        bool isKnown = EnumInt32<Language>.TryParse(name, out Language wanted, StringComparison.Ordinal) && wanted != Language.NotSet;
        if (!isKnown || !supported.Contains(wanted)) wanted = FromSystem(system) is var known && known != Language.NotSet ? known : wanted;
        if (wanted != Language.NotSet && wanted != current && supported.Contains(wanted)) return wanted;
        foreach (Language candidate in Candidates(system, region))
        {
            if (supported.Contains(candidate)) return candidate;
        }
        return current;
    }

    static Language FromSystem(SystemLanguage system) => system switch
    {
        SystemLanguage.English => Language.en,
        SystemLanguage.French => Language.fr,
        SystemLanguage.Indonesian => Language.id,
        SystemLanguage.Japanese => Language.ja,
        SystemLanguage.Korean => Language.ko,
        SystemLanguage.Portuguese => Language.pt,
        SystemLanguage.Russian => Language.ru,
        SystemLanguage.Thai => Language.th,
        SystemLanguage.Vietnamese => Language.vi,
        _ => Language.NotSet,
    };

    static Language[] Candidates(SystemLanguage system, string region) => (system, region) switch
    {
        (SystemLanguage.Chinese, _) => [Language.zh_CN, Language.zh, Language.zh_Hans],
        (SystemLanguage.ChineseSimplified, _) => [Language.zh_Hans, Language.zh_CN, Language.zh],
        (SystemLanguage.ChineseTraditional, "HK") => [Language.zh_HK, Language.zh_Hant, Language.zh],
        (SystemLanguage.ChineseTraditional, "MO") => [Language.zh_MO, Language.zh_Hant, Language.zh],
        (SystemLanguage.ChineseTraditional, "TW") => [Language.zh_TW, Language.zh_Hant, Language.zh],
        (SystemLanguage.ChineseTraditional, "SG") => [Language.zh_SG, Language.zh_Hant, Language.zh],
        (SystemLanguage.English, _) => [Language.en],
        _ => [],
    };

    /// <summary>Writing goes through to the engine's store, and each key is noted on the way.</summary>
    internal static void SetupLocalPrefs() => LocalPrefs.hooks = new LocalPrefs.Hooks
    {
        DeleteAll = static () =>
        {
            LocalPrefsKeyRecorder.DeleteAll();
            PlayerPrefs.DeleteAll();
        },
        Save = static () =>
        {
            LocalPrefsKeyRecorder.Save();
            PlayerPrefs.Save();
        },
        DeleteKey = static key =>
        {
            LocalPrefsKeyRecorder.DeleteKey(key);
            PlayerPrefs.DeleteKey(key);
        },
        SetInt = static (key, value) =>
        {
            LocalPrefsKeyRecorder.RecordKey(key);
            PlayerPrefs.SetInt(key, value);
        },
        SetFloat = static (key, value) =>
        {
            LocalPrefsKeyRecorder.RecordKey(key);
            PlayerPrefs.SetFloat(key, value);
        },
        SetString = static (key, value) =>
        {
            LocalPrefsKeyRecorder.RecordKey(key);
            PlayerPrefs.SetString(key, value);
        },
    };
}
