using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

/// <summary>
/// Loads every bundle of the game once, shows each template for a frame, and tells the log what this device cannot use. Somebody who wants
/// that sets a preference; it holds for one start.
/// </summary>
[InstalledOnly]
public sealed class RuntimeAssetBundleChecker : Behaviour
{
    public const int MaxAssetBundle = 200;

    const string Key_Check = "__FULLCHECK_ALL_ASSETBUNDLES";
    const float SmallestRadius = 0.01f;

    static readonly string s_cachePath = Application.persistentDataPath + "/__ab_tmp_cache__";
    static readonly WaitForEndOfFrame s_endOfFrame = new();

    readonly Dictionary<string, AssetBundle> _bundles = [];
    AssetBundleManifest? _manifest;
    /// <summary>Manifests for developers name every asset of the game, others only some.</summary>
    bool _isForDevelopers;
    Camera? _camera;
    Light? _light;

    public static IEnumerator ProcessDebugPhase(GameObject owner, Camera? camera)
    {
        if (LocalPrefs.GetInt(Key_Check, 0) == 0) yield break;
        ULogFile.Shared.instance.Log("Start RuntimeAssetBundleChecker");
        LocalPrefs.SetInt(Key_Check, 0);
        LocalPrefs.Save();
        RuntimeAssetBundleChecker checker = EngineUtils.RequireComponent<RuntimeAssetBundleChecker>(owner)!;
        checker._camera = camera;
        yield return checker.LoadAll();
    }

    void Awake()
    {
        UDebug.enabled = true;
        if (Utils.FindTypeInAssembly("PlumeGame.ConsoleCommands", EngineUtils.Assembly_Host) is { } commands)
            Utils.RflxStaticCall(commands, "app_dbgmode", [true]);
        _isForDevelopers = TryLoadManifest("AssetBundles/AssetBundleManifest_Debug.json");
        if (!_isForDevelopers) TryLoadManifest("AssetBundles/AssetBundleManifest.json");
    }

    bool TryLoadManifest(string path)
    {
        (string fullPath, string text) = ReadStreamingAssetAsText(path);
        if (text.Length == 0) return false;
        ULogFile.Shared.instance.Log("Load AssetBundleManifest: {0}", fullPath);
        var manifest = new AssetBundleManifest();
        if (manifest.Load(text)) _manifest = manifest;
        return _manifest != null;
    }

    /// <summary>Where a text of the game's data lies, and the text; both empty for one that is not there.</summary>
    public static (string fullPath, string text) ReadStreamingAssetAsText(string path)
    {
        bool isBuiltin = false;
        string text = StreamingAssetsLoader.LoadText(path, ref isBuiltin, out StreamingAssetsLoader.AssetLocation location, fileIsMandatory: false);
        return text.Length == 0 ? ("", "") : (location.pathOrUrl, text);
    }

    void Start()
    {
        // The camera may stand on the same object and turns with every template.
        _light = new GameObject("RuntimeAssetBundleChecker.Light").AddComponent<Light>()!;
        _light.transform.rotation = Quaternion.Euler(90, 0, 0);
    }

    void OnDestroy()
    {
        if (_light != null) Destroy(_light.gameObject);
        UnloadAllAssetBundles();
        ClearABCache();
    }

    /// <summary>Each step takes a frame, so that the window stays alive.</summary>
    public IEnumerator LoadAll()
    {
        string[] inputs = (_isForDevelopers ? _manifest?.allAssets : _manifest?.allBundles) ?? [];
        ULogFile.Shared.instance.Log(
            "RuntimeAssetBundleChecker.LoadAll\ncachePath: {0}\nentryAssets: {1}\nbundles: {2}", s_cachePath, _manifest?.allAssets.Length ?? 0,
            _manifest?.allBundles.Length ?? 0);
        ClearABCache();
        for (int i = 0; i < inputs.Length; i++)
        {
            if ((_isForDevelopers ? _manifest!.Find(inputs[i]) : _manifest!.FindById(inputs[i])) is not { } info)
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
                FitAllRenderersBoundingSphereInView(instance, _camera);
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
        if (_camera != null) _camera.backgroundColor = new Color(grey, grey, grey, grey);
    }

    static GameObject? LoadAndCheck(AssetBundle bundle, string assetPath, int progress)
    {
        AssetType type = AssetPaths.ClassifyAsset(assetPath);
        if (type == AssetType.Level) return null;
        ULogFile.Shared.instance.Log("[{0:00}]% AssetBundle.LoadAsset: '{1}'", progress, assetPath);
        using var scope = new FunctionCallStackScope(assetPath);
        return CheckAsset(assetPath, bundle.LoadAsset(assetPath));
    }

    /// <summary>An instance of a template; other assets are unloaded at once.</summary>
    static GameObject? CheckAsset(string assetPath, EngineObject? asset)
    {
        if (asset == null) return null;
        if (asset is GameObject template)
        {
            ULogFile.Shared.instance.Log("Instantiate prefab: '{0}'", assetPath);
            return Utils.PRCall(static template => Instantiate(template), template, null!);
        }
        if (asset is Shader { isSupported: false })
            LogFault("Shader '{0}' is not supported on this platform: '{1}'.", asset.name, EngineUtils.buildPlatformGroup.ToString());
        if (asset is Material material && IsEmptyShader(material.shader)) LogFault("Material's shader is missing: '{0}'.", assetPath);
        if (asset is not DataAsset) Resources.UnloadAsset(asset);
        return null;
    }

    static bool IsEmptyShader(Shader? shader) => shader == null || shader.name is "Hidden/InternalErrorShader" or "Hidden/Built-in/InternalErrorShader";

    /// <summary>Puts the camera where it sees the whole object.</summary>
    static void FitAllRenderersBoundingSphereInView(GameObject target, Camera? camera)
    {
        Renderer[] renderers = target.GetComponentsInChildren<Renderer>();
        if (camera == null || renderers.Length == 0) return;
        Bounds bounds = renderers[0].bounds;
        foreach (Renderer renderer in renderers) bounds.Encapsulate(renderer.bounds);
        (camera.orthographic, camera.clearFlags) = (false, CameraClearFlags.SolidColor);
        float radius = MathF.Max(bounds.extents.magnitude, SmallestRadius);
        float distance = radius / MathF.Sin(camera.fieldOfView * MathF.PI / 360);
        (camera.nearClipPlane, camera.farClipPlane) = (distance - radius, distance + radius);
        camera.transform.LookAt(bounds.center);
        camera.transform.position = bounds.center - camera.transform.forward * distance;
    }

    /// <summary>Logs a fault without a call stack, which would always be the same.</summary>
    static void LogFault(string format, params object?[] args)
    {
        using var scope = new ULogFile.EnableStackTraceScope(0);
        ULogFile.Shared.instance.LogError(format, args);
    }

    AssetBundle? EnsureWithDependencies(AssetBundleManifest.BundleInfo info)
    {
        AssetBundle? bundle = EnsureAB(info);
        foreach (AssetBundleManifest.BundleInfo dependency in info.deps ?? [])
        {
            if (EnsureAB(dependency) == null) bundle = null;
        }
        return bundle;
    }

    AssetBundle? EnsureAB(AssetBundleManifest.BundleInfo info)
    {
        if (_bundles.TryGetValue(info.id, out AssetBundle? open)) return open;
        string path = $"{s_cachePath}/{info.fileName}";
        if (!File.Exists(path) && !Unpack(info.fileName, path)) return null;
        ULogFile.Shared.instance.Log("AssetBundle.LoadFromFile: '{0}'", path);
        using var scope = new FunctionCallStackScope(path);
        AssetBundle? bundle = AssetBundle.LoadFromFile(path);
        if (bundle != null) _bundles[info.id] = bundle;
        return bundle;
    }

    /// <summary>Bundles are packed on the device; the engine opens a plain copy.</summary>
    static bool Unpack(string fileName, string path)
    {
        string source = "AssetBundles/" + fileName;
        if (StreamingAssetsLoader.LoadBytes(source, fileIsMandatory: false) is not { Length: > 0 } file)
        {
            LogFault("AssetBundle not found at path: '{0}'", source);
            return false;
        }
        WWWLoaderImp._decrypt_ab_header(file, out int offset);
        Directory.CreateDirectory(s_cachePath);
        return BundleCopies.WriteFile(path, file.AsMemory(offset));
    }

    void UnloadAllAssetBundles()
    {
        foreach (AssetBundle bundle in _bundles.Values) bundle.Unload(true);
        _bundles.Clear();
    }

    static void ClearABCache()
    {
        if (Directory.Exists(s_cachePath)) Utils.PCall(static () => Directory.Delete(s_cachePath, true));
    }
}
