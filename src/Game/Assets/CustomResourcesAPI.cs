/*
 * Answers resource requests from what the launcher's code loaded ahead, and passes the rest to the
 * base class. FindPreloaded maps a path to an asset name and the holder of its bundle. Load needs
 * that bundle open now, while LoadAsync also accepts one still on its way and wraps it in a
 * PreloadedRequest, whose Wait is polled until the asset is there.
 */
using System;
using System.Collections.Generic;
using Engine;
using Launcher;

namespace Morvek.Core;

/// <summary>
/// In front of the engine's built-in resources: shaders come out of the collection, and what the launcher loaded ahead out of its bundles. Calls may
/// come back from inside.
/// </summary>
public sealed class CustomResourcesAPI : ResourcesApi
{
    int _searches;

    public override Shader? FindShaderByName(string name)
    {
        // A search that comes back in from the collection goes straight to the base class; without
        // the counter the two would call each other endlessly.
        if (_searches > 0 || !ShaderCollection.valid) return base.FindShaderByName(name);
        _searches++;
        try
        {
            return ShaderCollection.sharedInstance!.FindShader(name, false) is { } shader ? shader : base.FindShaderByName(name);
        }
        finally
        {
            _searches--;
        }
    }

    public override EngineObject? Load(string path, Type type) =>
        FindPreloaded(path, out string asset) is { _ab: { } bundle } ? bundle.LoadAsset(asset, type) : base.Load(path, type);

    public override ResourceRequest LoadAsync(string path, Type type) =>
        FindPreloaded(path, out string asset) is { } holder && (holder._ab != null || holder._request != null)
            ? new PreloadedRequest(holder, asset, type)
            : base.LoadAsync(path, type);

    /// <summary>
    /// On a null result the asset name is of no use: it may be "" or, for an unmapped path, null.
    /// </summary>
    static IDefaultResources.AssetBundleHolder? FindPreloaded(string path, out string asset)
    {
        asset = "";
        if (!DefaultResources.valid || DefaultResources.sharedInstance is not { resPathToAssetPathMapping: { } paths, preloaders: { } preloaders }) return null;
        return paths.TryGetValue(path, out asset!) ? preloaders.GetValueOrDefault(asset) : null;
    }

    /// <summary>Waits for the launcher's download, then for the asset.</summary>
    sealed class PreloadedRequest : CustomResourceRequest
    {
        readonly Wait _wait;

        internal PreloadedRequest(IDefaultResources.AssetBundleHolder holder, string asset, Type type) =>
            customYieldInstruction = _wait = new Wait(holder, asset, type);

        protected override EngineObject? GetResult() => _wait.asset;
    }

    sealed class Wait(IDefaultResources.AssetBundleHolder holder, string path, Type type) : CustomYieldInstruction
    {
        AssetBundleRequest? _request;

        internal EngineObject? asset => _request?.asset;

        public override bool keepWaiting
        {
            get
            {
                // Reading this drives the load: the asset is asked for once, on the first poll
                // after the holder's request is gone. With no bundle by then, _request stays null,
                // the wait ends and the result is null.
                if (holder._request != null) return true;
                _request ??= holder._ab?.LoadAssetAsync(path, type);
                return _request is { isDone: false };
            }
        }
    }
}
