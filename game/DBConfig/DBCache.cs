namespace DBConfig;

/// <summary>Tells the game's core which tables there are.</summary>
public static class DBCache
{
    public static void ExportAPIs()
    {
        DBCacheAPI.cacheNames = [nameof(Heroes)];
        DBCacheAPI.cacheFileNames = [Heroes.File];
        DBCacheAPI.Loaders_Host = DBCacheAPI.Loaders_Lua = DBCacheAPI.cacheActions = [static () => Heroes.Table.Load()];
        DBCacheAPI.cacheUnloaders = [Heroes.Table.Clear];
        DBCacheAPI.touchLoaders = [new TouchLoader { getAllKeys = static () => Heroes.Table }];
        DBCacheAPI.cacheAllLoaders = [new CacheAllLoader(typeof(Heroes), static id => Heroes.Table.Find(id), Heroes.Table.Clear)];
    }
}
