/*
 * Lets another assembly take over loading by filling static delegates. The two pool loaders test
 * their hook at each call: when it is set, it gets the whole request and its answer is returned,
 * otherwise the loader's own path runs. LoadPylonixAPIs starts the filling by reflection, and
 * UnloadPylonixAPIs empties the loading hooks again.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// The operations of the bundle library, which replace the loader's own, and those of the cache of global assets.
partial class AssetLoader
{
    /// <summary>
    /// A type of its own, because Action and Func have no ref parameter for the request.
    /// </summary>
    public delegate bool LoadPrefabFromPoolAsyncHook(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags, int scopes,
        PrefabPoolOpArgs? args, EnginePriority? priority);
    public delegate bool CancelAsyncLoadingHook(ref ID64 id);

    /// <summary>Gives the path to try when a template is not there.</summary>
    public static Func<string, string?>? GetFallbackResourcePathHookFunc;

    public static LoadPrefabFromPoolAsyncHook? LoadPrefabFromPoolAsyncHookFunc;
    public static Func<string, SpawnPool, AssetLoadOption, AssetLoadFlag, int, PrefabPoolOpArgs?, (bool, Transform?)>? LoadPrefabFromPoolHookFunc;
    public static Action? TickAsyncLoadingHookFunc, StopAllLoadingHookFunc, DumpFunc;
    public static Func<ID64, bool>? IsAsyncLoadingFinishHookFunc;
    public static CancelAsyncLoadingHook? CancelAsyncLoadingHookFunc;
    public static Func<bool>? IsLoadingHookFunc;

    public static Func<string, Type?, string?, string?, GlobalAssetHandle>? LoadGlobalAssetHookFunc;
    public static Func<GlobalAssetHandle, bool>? ReleaseGlobalAssetHookFunc;
    public static Action? ClearGlobalAssetCacheHookFunc;

    /// <summary>
    /// One hook speaks for the whole set, so they must be filled and emptied together.
    /// </summary>
    public static bool HasPylonixAPIs() => LoadPrefabFromPoolHookFunc != null;

    public static void LoadPylonixAPIs() => Utils.RflxStaticCall("Morvek.Pylonix.AssetLoaderEx", "SetupHooks", null, "Morvek_Pylonix");

    /// <summary>
    /// The hooks for global assets and for the fallback path are not touched, so those stay
    /// installed after an unload.
    /// </summary>
    public static void UnloadPylonixAPIs()
    {
        AssetManager.ImpCtorHookFunc = null;
        (LoadPrefabFromPoolAsyncHookFunc, LoadPrefabFromPoolHookFunc) = (null, null);
        (TickAsyncLoadingHookFunc, StopAllLoadingHookFunc, DumpFunc) = (null, null, null);
        (IsAsyncLoadingFinishHookFunc, CancelAsyncLoadingHookFunc, IsLoadingHookFunc) = (null, null, null);
    }
}
