using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;

namespace Launcher;

/// <summary>Bundles that only the server has, until somebody asks for them.</summary>
sealed class NetworkBundles
{
    Dictionary<string, AssetsVersionManifest.Asset>? _byName;

    /// <summary>Null when there is none.</summary>
    internal Dictionary<string, AssetsVersionManifest.Asset>? ByName => _byName;

    internal void Read(AssetsVersionManifest? localManifest, JsonNode json)
    {
        Release();
        StreamingAssetsPackage.Setup();
        if (json["files"] is { IsArray: true, Count: > 0 } names && localManifest != null)
        {
            var byName = new Dictionary<string, AssetsVersionManifest.Asset>(StringComparer.Ordinal);
            foreach (AssetsVersionManifest.Asset asset in localManifest.assets) UDebug.Ensure(byName.TryAdd(asset.name, asset), $"Two files are named '{asset.name}'");
            foreach (JsonNode name in names.Children)
            {
                if (byName.TryGetValue(name.Text ?? "", out AssetsVersionManifest.Asset? asset)) (_byName ??= new(StringComparer.Ordinal)).TryAdd(asset.name, asset);
            }
        }
        if (_byName != null) ABMApi.Func_GetAssetBundleUsablity = StreamingAssetsPackage.GetUsability;
        ULogFile.Shared.instance.Log(
            "NetworkBundle count = {0}, ABMApi.Func_GetAssetBundleUsablity = {1}", _byName?.Count ?? 0, ABMApi.Func_GetAssetBundleUsablity?.Method.Name);
    }

    internal void Release()
    {
        foreach ((_, AssetsVersionManifest.Asset asset) in _byName ?? []) StreamingAssetsPackage.ReleaseNetworkBundle(asset);
        _byName = null;
    }
}
