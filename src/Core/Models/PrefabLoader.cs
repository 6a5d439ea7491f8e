/*
 * Models come out of the default pool by path, and go back to it through Release and Unload. A
 * load first passes its path through GetReplacementPath, then asks AssetLoader, and turns to the
 * fallback hook when no instance comes. The pool, the replacement pair and the kept path strings
 * are static, so a changed pair affects later calls of every user. Loading uses the property that
 * may make the pool; giving back and cleaning use knownPool, which only looks for one.
 */
using System;
using System.Collections.Generic;
using DarAdiva;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>Components that are added to a loaded model.</summary>
[Flags]
public enum ModelComponent { None = 0, Collider = 1, AnimEventDispatcher = 2, Shadow = 4, SFXPlayer = 8, VFXPlayer = 16 }

/// <summary>Models out of their pool. A part of every path can be replaced by another, where there are such models.</summary>
public static class PrefabLoader
{
    /// <summary>
    /// Ends the search in LoadModelFromFileAsync even when the hook leads in a circle, such as from
    /// A to B and back to A.
    /// </summary>
    const int MostFallbacks = 8;

    /// <summary>
    /// Filled by either of the two properties below, and looked up again for as long as it compares
    /// equal to null.
    /// </summary>
    static SpawnPool? s_pool;
    /// <summary>
    /// Set only as a pair. An empty source means that no path is replaced.
    /// </summary>
    static string s_replacementSrcPath = "", s_replacementDestPath = "";
    /// <summary>Replaced paths, kept so that equal ones share one string.</summary>
    static readonly HashSet<string> s_prefabPathCache = new(NTStringComparer.sharedInstance);

    /// <summary>
    /// Asking knownPool already fills s_pool when a pool exists, so a pool is made only when none
    /// is found. The result stays null while there is no GameObjectPool instance.
    /// </summary>
    public static SpawnPool? pool =>
        knownPool != null ? s_pool : s_pool = GameObjectPool.sharedInstance != null ? GameObjectPool.GetPool(PoolName.Default) : null;

    /// <summary>The pool if there is one, whoever made it.</summary>
    static SpawnPool? knownPool => s_pool != null ? s_pool : s_pool = GameObjectPool.TryGetPool(PoolName.Default, out SpawnPool? known) ? known : null;

    public static void ResetReplacementPath() => SetReplacementPath("", "");

    /// <summary>
    /// An empty source, or one equal to its destination, turns replacement off. A null destination
    /// becomes empty, which cuts the source part out of the path.
    /// </summary>
    public static void SetReplacementPath(string? src, string? dst) =>
        (s_replacementSrcPath, s_replacementDestPath) = string.IsNullOrEmpty(src) || src == dst ? ("", "") : (src, dst ?? "");

    /// <summary>
    /// The pair can be handed back to SetReplacementPath later to restore the same state, also when
    /// it is empty.
    /// </summary>
    public static (string src, string dst) GetReplacementPathPair() => (s_replacementSrcPath, s_replacementDestPath);

    /// <summary>
    /// Replaces the first match only, and case matters. With source "hero/" and destination
    /// "hero_b/", "models/hero/a" matches at 7 and becomes "models/hero_b/a". When no such model
    /// exists, the path comes back unchanged.
    /// </summary>
    public static string GetReplacementPath(string prefabPath)
    {
        int start = s_replacementSrcPath.Length == 0 ? -1 : prefabPath.IndexOf(s_replacementSrcPath, StringComparison.Ordinal);
        if (start < 0) return prefabPath;
        var path = new TextBuilder();
        try
        {
            path.Append(prefabPath.AsSpan(0, start));
            path.Append(s_replacementDestPath);
            path.Append(prefabPath.AsSpan(start + s_replacementSrcPath.Length));
            bool withVariant = true;
            // Existence is checked first, so a path without a model never enters the set from
            // here. The kept string is made before the finally block disposes the builder.
            return AssetLoader.ExistsWithVariant(path.Text, typeof(GameObject), ref withVariant) ? ConvertToCachedPrefabPath(path.Text) : prefabPath;
        }
        finally
        {
            path.Dispose();
        }
    }

    public static string ConvertToCachedPrefabPath(ReadOnlySpan<char> path)
    {
        if (path.IsEmpty) return "";
        // Looks up by span, so a path that is already known costs no new string. This needs a
        // comparer that can compare spans with strings; with another one GetAlternateLookup
        // throws.
        if (s_prefabPathCache.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(path, out string? known)) return known;
        string made = path.ToString();
        s_prefabPathCache.Add(made);
        return made;
    }

    /// <summary>When the model is missing, the hook for fallback paths is asked once.</summary>
    public static ResHolder LoadModelFromFile(
        string prefabPath, AssetLoadOption options = AssetLoadOption.InstantiatePrefab, AssetLoadFlag flags = AssetLoadFlag.None, int scopes = 0)
    {
        string path = GetReplacementPath(prefabPath);
        Transform? instance = AssetLoader.LoadPrefabFromPool(path, pool!, options, flags, scopes).Item2;
        // The path goes by reference, so the holder names the fallback that was tried and not the
        // model that was missing.
        if (instance == null) instance = LoadStandIn(ref path, options, flags, scopes);
        return new ResHolder(ModelLODLevel.Default, instance != null ? instance.gameObject : null, path);
    }

    /// <summary>What the game shows in place of a missing model; null without such a thing.</summary>
    static Transform? LoadStandIn(ref string path, AssetLoadOption options, AssetLoadFlag flags, int scopes)
    {
        if ((options & AssetLoadOption.InstantiatePrefab) == 0 || AssetLoader.GetFallbackResourcePathHookFunc is not { } findFallback) return null;
        // Overwrites the caller's path even when the hook knows nothing; it is then empty and
        // nothing is loaded.
        path = findFallback(path) ?? "";
        return path.Length > 0 ? AssetLoader.LoadPrefabFromPool(path, pool!, options, flags, scopes).Item2 : null;
    }

    /// <summary>The callback gets the instance, or an empty holder. Without a callback the model is only made ready.</summary>
    public static ResHolder LoadModelFromFileAsync(
        string prefabPath, Action<ResHolder, object?>? asyncCallback, object? asyncContext, AssetLoadOption options = AssetLoadOption.InstantiatePrefab,
        AssetLoadFlag flags = AssetLoadFlag.None, int scopes = 0, EnginePriority? priority = null)
    {
        string path = GetReplacementPath(prefabPath);
        ID64 request = default;
        for (int attempt = 0; attempt < MostFallbacks; attempt++)
        {
            // Each attempt needs its own copy: the callback may run after path has moved on to a
            // fallback, and must report the path it was started with.
            string tried = path;
            AssetLoader.LoadPrefabFromPoolAsync(tried, (instance, context) => Deliver(instance, tried, context), asyncContext, pool!, ref request, options,
                flags, scopes, null, priority);
            // A request number means that loading is under way. Without one the hook is asked for
            // the next path, and a null, empty or unchanged answer ends the search.
            if (request != ID64.Zero) break;
            string? fallback = AssetLoader.GetFallbackResourcePathHookFunc?.Invoke(path);
            if (string.IsNullOrEmpty(fallback) || fallback == path) break;
            path = fallback;
        }
        // This holder never has the instance, which comes only through the callback. It carries
        // the last path tried and the request number, if there is one.
        return new ResHolder(ModelLODLevel.Default, null, path, request != ID64.Zero, request);

        void Deliver(Transform? instance, string tried, object? context)
        {
            if (asyncCallback == null)
            {
                // Nobody would own the instance without a callback, so it goes back to the pool at
                // once.
                Unload(ref instance);
                return;
            }
            // At once: whoever cancels the request could not cancel another one.
            string standIn = tried;
            if (instance == null && (instance = LoadStandIn(ref standIn, options, flags, scopes)) != null) tried = standIn;
            Utils.PCall(asyncCallback,
                new ResHolder(ModelLODLevel.Default, instance != null ? instance.gameObject : null, tried, request != ID64.Zero, request), context);
        }
    }

    public static bool ExistsInPool(string prefabPath) => AssetLoader.IsInPool(GetReplacementPath(prefabPath), pool);
    /// <summary>
    /// The parameter hides the property of the same name, so the search runs in the caller's pool.
    /// </summary>
    public static bool TryGetPrefab(string prefabPath, SpawnPool? pool, out PrefabsDictValue prefab) =>
        AssetLoader.TryGetPrefab(GetReplacementPath(prefabPath), pool, out prefab);

    /// <summary>Gives a model its layer and the components that it shall have until it goes back to its pool.</summary>
    public static void InitCommonWithLayer(GameObject model, int layer, ModelComponent components)
    {
        // Only the model's own object gets the layer here; its children are not visited.
        model.layer = layer;
        bool hasCollider = model.TryGetComponent(out Collider? collider), isTouchable = (components & ModelComponent.Collider) != 0;
        // A box is lent only to a model without a collider. A collider that is already there is
        // switched on or off instead, so leaving out the Collider flag disables it.
        if (!hasCollider && isTouchable) collider = LentComponents.Lend<BoxCollider>(model);
        if (collider != null) collider.enabled = isTouchable;
        if ((components & ModelComponent.AnimEventDispatcher) != 0) EngineUtils.RequireComponent<AnimEventDispatcher>(model);
        if ((components & ModelComponent.SFXPlayer) != 0) EngineUtils.RequireComponent<SFXPlayer>(model);
        if ((components & ModelComponent.Shadow) != 0) LentComponents.Lend<ShadowCaster>(model);
        if ((components & ModelComponent.VFXPlayer) != 0) EngineUtils.RequireComponent<VFXPlayer>(model);
    }

    /// <summary>
    /// Takes the reference by value, so the caller's variable keeps pointing at the returned
    /// instance. Use Unload to have it cleared.
    /// </summary>
    public static void Release(Transform? trans) => Unload(ref trans);

    /// <summary>Gives an instance back and clears the caller's variable.</summary>
    public static void Unload(ref Transform? trans)
    {
        // Uses knownPool so that giving something back does not make a pool. The variable is
        // cleared even when there is none.
        if (trans != null && knownPool is { } models) models.Despawn(trans, true, false);
        trans = null;
    }

    public static void Unload(ref GameObject? obj)
    {
        if (obj != null) Release(obj.transform);
        obj = null;
    }

    /// <summary>Gives the model back. The holder stays as it is.</summary>
    public static void Unload(ref ResHolder holder) => Release(holder);

    /// <summary>
    /// The cleaning calls pass knownPool on as it is, which is null when no pool has been made.
    /// </summary>
    public static void Sweep(bool force, bool includeImmortals) => AssetLoader.SweepPool(knownPool, force, includeImmortals);
    public static void ClearPoolWithAssetUsageScopeMask(int scopes, bool includeImmortals) =>
        AssetLoader.ClearPoolWithAssetUsageScopeMask(knownPool, scopes, includeImmortals);
    public static void ClearPool(bool all) => AssetLoader.ClearPool(knownPool, all);
    public static void ResetPoolGeneration() => AssetLoader.ResetPoolGeneration(knownPool);

    public static void TrimUnusedPrefabPools()
    {
        if (knownPool is { } models) models.TrimUnusedPools(0);
    }

    public static void PreloadPrefab(string prefabPath, bool async, int scopes)
    {
        // Does nothing for an empty path or without a pool. The path is replaced as in a load, so
        // the preloaded model is the one that a later load asks for.
        if (!string.IsNullOrEmpty(prefabPath) && pool is { } models)
            AssetLoader.PreloadPrefab(GetReplacementPath(prefabPath), models, async, AssetLoadFlag.StrongReferences, scopes);
    }

    /// <summary>An empty object out of the pool.</summary>
    public static Transform? AllocGameObject(string? name)
    {
        Transform? made = AssetLoader.AllocGameObjectFromPool(pool!, AssetLoadOption.InstantiatePrefab, 0);
        // Without a name the object keeps the one it came with.
        if (made != null && !string.IsNullOrEmpty(name)) made.name = name;
        return made;
    }
}
