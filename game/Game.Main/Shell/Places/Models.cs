using Engine;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>Takes models out of their pools, and gives them back.</summary>
static class Models
{
    /// <summary>Whether a template can be loaded: a full disk or a damaged file may keep it away.</summary>
    internal static bool IsThere(string template)
    {
        // A template with a pool is loaded already. To load it beside its pool can give another object.
        if (AssetLoader.IsInPool(template, PrefabLoader.pool) || AssetLoader.IsInPool(template, UILoader.pool)) return true;
        HandleRef<AssetObject> asset = AssetLoader.LoadPrefabAsset(template, AssetLoadFlag.None);
        bool isThere = asset.refvalue is { isGameObject: true };
        AssetObject.Delete(ref asset);
        return isThere;
    }

    /// <summary>It stands in the middle of the world, wherever its template does.</summary>
    internal static GameObject? Take(string template) => SceneLoader.LoadModel(template, null, ModelLODLevel.Default, AssetLoadFlag.StrongReferences, 0);

    internal static void GiveBack(Component? model)
    {
        if (model != null) PrefabLoader.Release(model.transform);
    }
}

/// <summary>Short effects that end by themselves.</summary>
static class Effects
{
    internal static void Play(string name, Vector3 at)
    {
        var effect = new VFXPlayAtParams(name, at);
        VFXManager.sharedInstance?.PlayAt(ref effect);
    }
}
