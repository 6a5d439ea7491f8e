using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public sealed partial class RuntimeAssetBundleChecker
{
    const float SmallestRadius = 0.01f;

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
        if (asset is Shader { isSupported: false }) LogFault("Shader '{0}' is not supported on this platform: '{1}'.", asset.name, EngineUtils.buildPlatformGroup.ToString());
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

    /// <summary>Where it was found says nothing: it is always here.</summary>
    static void LogFault(string format, params object?[] args)
    {
        using var scope = new ULogFile.EnableStackTraceScope(0);
        ULogFile.Shared.instance.LogError(format, args);
    }
}
