using System;
using Engine;

namespace DBConfig;

/// <summary>All tables of the game. Its core hears of them here.</summary>
public static class DBCache
{
    internal static readonly ITable[] Tables = [Heroes.Table, Maps.Table, Global.Table, Texts.Table];

    public static void ExportAPIs()
    {
        DBCacheAPI.cacheNames = Array.ConvertAll(Tables, static table => table.RowType.Name);
        DBCacheAPI.cacheFileNames = Array.ConvertAll(Tables, static table => table.File);
        DBCacheAPI.Loaders_Host = DBCacheAPI.Loaders_Lua = DBCacheAPI.cacheActions = Array.ConvertAll(Tables, static Action (table) => () => table.Load());
        DBCacheAPI.cacheUnloaders = Array.ConvertAll(Tables, static Action (table) => table.Clear);
        DBCacheAPI.touchLoaders = Array.ConvertAll(Tables, static table => new TouchLoader { getAllKeys = () => table });
        DBCacheAPI.cacheAllLoaders = Array.ConvertAll(Tables, static table => new CacheAllLoader(table.RowType, table.Find, table.Clear));
    }

    /// <summary>What is wrong with a field of a record, or null. The build asks too, and tells it with its line.</summary>
    public static string? FindFault(string file, string field, JsonNode value) => Array.Find(Tables, table => table.File == file)?.FindFault(field, value);
}
