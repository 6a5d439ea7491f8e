/*
 * Spawns an instance at once when the load is synchronous or the pool already has the path;
 * otherwise a placeholder goes out, marked with the path it waits for. When the load calls back,
 * placeholders are looked up by that mark, and each is either replaced by a newly spawned instance
 * or left as it is.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Takes effects out of their pool. While a template loads in the background, the placeholder plays. An effect that goes on until somebody ends it takes its
/// place then; any other has missed its moment, and is there for the next request.
/// </summary>
sealed class EffectLoads(VFXManager manager)
{
    internal Transform? Take(string path, VFXPathWithRoot root, bool async, int scopes, PrefabPoolOpArgs? args)
    {
        if (root != VFXPathWithRoot.Full) path = VFXManager.FixPath(path, root == VFXPathWithRoot.True);
        if (async && !manager.ExistsInPoolWithFullPath(path)) return Await(path, scopes, args);
        Transform? instance = Spawn(path, scopes, args);
        // When the load gives nothing the placeholder effect is spawned instead, so null comes
        // back only if that fails too.
        return instance != null ? instance : Spawn(VFXManager.Empty_VFXffect, scopes, args);
    }

    Transform? Await(string path, int scopes, PrefabPoolOpArgs? args)
    {
        Transform? placeholder = Spawn(VFXManager.Empty_VFXffect, scopes, args);
        // Marked before the request, so that the placeholder can be found even if the callback
        // runs at once.
        if (placeholder != null && placeholder.TryGetComponent(out VFXBase? waiting)) waiting.AwaitedPath = path;
        ID64 request = default;
        AssetLoader.LoadPrefabFromPoolAsync(path, (early, _) =>
        {
            manager.UnloadPrefab(early);
            if (manager != null) EndWaiting(path, scopes);
        }, null, manager.pool!, ref request, AssetLoadOption.Default, AssetLoadFlag.StrongReferences, scopes, args);
        return placeholder;
    }

    void EndWaiting(string path, int scopes)
    {
        foreach (VFXBase placeholder in manager.FindAll(effect => effect.AwaitedPath == path))
        {
            // Cleared whether or not a replacement follows, so the callback of another request for
            // the same path doesn't handle this placeholder again.
            placeholder.AwaitedPath = null;
            if (placeholder.state is VFXState.Playing or VFXState.Pause && manager.ExistsInPoolWithFullPath(path)) Replace(placeholder, path, scopes);
        }
    }

    void Replace(VFXBase placeholder, string path, int scopes)
    {
        Transform place = placeholder.transform;
        Transform? instance = Spawn(path, scopes, new PrefabPoolOpArgs { pose = new TransformWorldPose(place.position, place.rotation) });
        if (instance == null) return;
        VFXffect? effect = VFXManager.Require<VFXffect>(instance.gameObject, manager.pool);
        // With isLoop false and EndsWhenDone true this is false: the new instance goes back and
        // the placeholder keeps its place.
        bool isLasting = effect != null && (effect.isLoop || !placeholder.EndsWhenDone);
        // After a successful exchange the variable holds the placeholder, so the next line returns
        // whichever of the two is not in use.
        if (isLasting && manager.Replace(placeholder, effect!)) instance = place;
        manager.UnloadPrefab(instance);
    }

    Transform? Spawn(string path, int scopes, PrefabPoolOpArgs? args) =>
        AssetLoader.LoadPrefabFromPool(path, manager.pool!, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.StrongReferences, scopes, args).Item2;
}
