using System;
using System.Collections;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

/// <summary>
/// Loads every bundle of the game once, shows each template for a frame, and tells the log what this device cannot use. Somebody who wants
/// that sets a preference; it holds for one start.
/// </summary>
public sealed partial class RuntimeAssetBundleChecker : Behaviour
{
    public const int MaxAssetBundle = 200;

    const string Key_Check = "__FULLCHECK_ALL_ASSETBUNDLES";

    static readonly WaitForEndOfFrame s_endOfFrame = new();

    AssetBundleManifest? m_manifest;
    /// <summary>Manifests for developers name every asset of the game, others only some.</summary>
    bool _isForDevelopers;
    Camera? m_camera;
    Light? m_light;

    public static IEnumerator ProcessDebugPhase(GameObject owner, Camera? camera)
    {
        if (LocalPrefs.GetInt(Key_Check, 0) == 0) yield break;
        ULogFile.Shared.instance.Log("Start RuntimeAssetBundleChecker");
        LocalPrefs.SetInt(Key_Check, 0);
        LocalPrefs.Save();
        RuntimeAssetBundleChecker checker = EngineUtils.RequireComponent<RuntimeAssetBundleChecker>(owner)!;
        checker.m_camera = camera;
        yield return checker.LoadAll();
    }

    void Awake()
    {
        UDebug.enabled = true;
        if (Utils.FindTypeInAssembly("PlumeGame.ConsoleCommands", EngineUtils.Assembly_Host) is { } commands) Utils.RflxStaticCall(commands, "app_dbgmode", [true]);
        _isForDevelopers = TryLoadManifest("AssetBundles/AssetBundleManifest_Debug.json");
        if (!_isForDevelopers) TryLoadManifest("AssetBundles/AssetBundleManifest.json");
    }

    bool TryLoadManifest(string path)
    {
        bool isBuiltin = false;
        string text = StreamingAssetsLoader.LoadText(path, ref isBuiltin, fileIsMandatory: false);
        if (text.Length == 0) return false;
        ULogFile.Shared.instance.Log("Load AssetBundleManifest: {0}", path);
        var manifest = new AssetBundleManifest();
        if (manifest.Load(text)) m_manifest = manifest;
        return m_manifest != null;
    }

    void Start()
    {
        // The camera may stand on the same object and turns with every template.
        m_light = new GameObject("RuntimeAssetBundleChecker.Light").AddComponent<Light>()!;
        m_light.transform.rotation = Quaternion.Euler(90, 0, 0);
    }

    void OnDestroy()
    {
        if (m_light != null) Destroy(m_light.gameObject);
        UnloadAllAssetBundles();
        ClearABCache();
    }

    /// <summary>Each step takes a frame, so that the window stays alive.</summary>
    public IEnumerator LoadAll()
    {
        string[] inputs = (_isForDevelopers ? m_manifest?.allAssets : m_manifest?.allBundles) ?? [];
        ULogFile.Shared.instance.Log(
            "RuntimeAssetBundleChecker.LoadAll\ncachePath: {0}\nentryAssets: {1}\nbundles: {2}", s_cachePath, m_manifest?.allAssets.Length ?? 0, m_manifest?.allBundles.Length ?? 0);
        ClearABCache();
        for (int i = 0; i < inputs.Length; i++)
        {
            if ((_isForDevelopers ? m_manifest!.Find(inputs[i]) : m_manifest!.FindById(inputs[i])) is not { } info)
            {
                LogFault("{0} not found in manifest: '{1}'", _isForDevelopers ? "AssetPath" : "AssetBundle", inputs[i]);
                continue;
            }
            if (info.assetType == AssetType.Level) continue;
            AssetBundle? bundle = EnsureWithDependencies(info);
            string[] assets = bundle == null ? [] : _isForDevelopers ? [inputs[i]] : bundle.GetAllAssetNames();
            foreach (string asset in assets)
            {
                GameObject? instance = LoadAndCheck(bundle!, asset, i * 100 / inputs.Length);
                if (instance == null) continue;
                FitAllRenderersBoundingSphereInView(instance, m_camera);
                yield return s_endOfFrame;
                Destroy(instance);
            }
            if (_bundles.Count > MaxAssetBundle)
            {
                UnloadAllAssetBundles();
                ClearABCache();
                yield return Resources.UnloadUnusedAssets();
            }
            ShowLife();
            yield return s_endOfFrame;
        }
        Destroy(this);
        ULogFile.Shared.instance.Log("RuntimeAssetBundleChecker done.");
    }

    /// <summary>The screen pulses while the check runs.</summary>
    void ShowLife()
    {
        float grey = (MathF.Sin(Time.realtimeSinceStartup) + 1) / 2;
        if (m_camera != null) m_camera.backgroundColor = new Color(grey, grey, grey, grey);
    }
}
