/*
 * Tells which part of the program answers for a record, and ranks the claims. SetOwner accepts
 * only a strictly higher level: a spawn pool (3) takes a record over from the load queue (2), but
 * an asset cache (3) cannot take it from the pool.
 */
namespace Morvek.Core;

partial class AssetObject
{
    /// <summary>Who unloads a record in the end. An owner of a higher level takes it over from one of a lower level.</summary>
    public readonly record struct Owner(Owner.ScopeId id, int level, object? obj = null)
    {
        public enum ScopeId
        {
            None = 0,
            AssetBundleManager = 1,
            WebRequest = 2,
            EngineResourcesLoader = 3,
            LoadQueue = 4,
            SpawnPool = 5,
            AssetCache = 6,
            AudioManager = 7,
            Custom = 100,
            Reset = 10000,
        }

        /// <summary>
        /// Pairs for SetOwner and IsOwnedBy, which compares both id and level.
        /// </summary>
        public static readonly (ScopeId id, int level)
            Scope_None = (ScopeId.None, 0),
            Scope_AssetBundleManager = (ScopeId.AssetBundleManager, 1),
            Scope_WebRequest = (ScopeId.WebRequest, 1),
            Scope_EngineResourcesLoader = (ScopeId.EngineResourcesLoader, 1),
            Scope_LoadQueue = (ScopeId.LoadQueue, 2),
            Scope_SpawnPool = (ScopeId.SpawnPool, 3),
            Scope_AssetCache = (ScopeId.AssetCache, 3),
            Scope_AudioManager = (ScopeId.AudioManager, 3),
            Scope_Custom = (ScopeId.Custom, 100),
            Scope_Reset = (ScopeId.Reset, 10000);

        /// <summary>
        /// An owner from Scope_SpawnPool without an object reads "SpawnPool,3", and an empty one
        /// "None".
        /// </summary>
        public override string ToString() => id + (level == 0 ? "" : $",{level}") + (obj == null ? "" : $",{obj}");
    }
}
