using System;
using Morvek.Base;

namespace Morvek.Core;

// Assets that the program keeps for its whole run. Their cache installs itself here.
partial class AssetLoader
{
    public static bool IsGlobalAssetLoaderUsable() => LoadGlobalAssetHookFunc != null;

    /// <param name="alias">A short name by which the asset can be asked for later, without its path.</param>
    public static GlobalAssetHandle LoadGlobalAsset(string? assetPath, Type? objectType = null, string? subAssetName = null, string? alias = null)
    {
        try
        {
            return LoadGlobalAssetHookFunc?.Invoke(assetPath ?? "", objectType, subAssetName, alias) ?? default;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return default;
        }
    }

    public static bool ReleaseGlobalAsset(ref GlobalAssetHandle handle)
    {
        bool isReleased = Utils.PRCall(ReleaseGlobalAssetHookFunc, handle, false);
        if (isReleased) handle = default;
        return isReleased;
    }

    public static void ClearGlobalAssetCache() => Utils.PCall(ClearGlobalAssetCacheHookFunc);
}
