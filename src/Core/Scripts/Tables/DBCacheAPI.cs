using System;
using System.Collections.Generic;
using Morvek.Base;
using static Morvek.Base.UtilsExtensions;

namespace DBConfig;

/// <summary>
/// The configuration tables of the game by name. They come with the module "DBConfig", which must be there before the first use.
/// Main thread only.
/// </summary>
public static class DBCacheAPI
{
    const string Module = "DBConfig";

    static readonly Dictionary<string, LuaDBTable> s_infoCache = new(StringComparer.OrdinalIgnoreCase);

    // Filled by the module that has the tables. The same index means the same table everywhere.

    /// <summary>Each reads a whole table.</summary>
    public static Action[]? Loaders_Host;

    /// <summary>For scripts and for the module itself.</summary>
    public static Action[]? Loaders_Lua, cacheActions, cacheUnloaders;

    public static TouchLoader[]? touchLoaders;
    public static CacheAllLoader[]? cacheAllLoaders;

    /// <summary>The tables' names, which are those of their classes, and those of their files.</summary>
    public static string[]? cacheNames, cacheFileNames;

    static DBCacheAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Utils.ext.RflxStaticCall(Module + ".DBCache", nameof(ExportAPIs), AssemblyID.DBConfig);

    /// <summary>By the table's name or else by that of its file; -1 when there is none.</summary>
    public static int GetLoaderIndex(string? name)
    {
        if (string.IsNullOrEmpty(name)) return -1;
        int index = Array.IndexOf(cacheNames ?? [], name);
        return index >= 0 ? index : Array.IndexOf(cacheFileNames ?? [], name);
    }

    /// <summary>Has the table read again. False: there is no such table or it cannot be reloaded; the result is what the table says.</summary>
    public static bool TryReload(string? name, out bool result)
    {
        result = false;
        int index = GetLoaderIndex(name);
        if (index < 0) return false;
        cacheAllLoaders![index].clearCache?.Invoke();
        if (Utils.ext.RflxStaticCall($"{Module}.{cacheNames![index]}", "Reload", AssemblyID.DBConfig) is not bool reloaded) return false;
        result = reloaded;
        return true;
    }

    /// <summary>Reads the whole table at once. False: there is none.</summary>
    public static bool TryCacheAll(string? name, out bool result)
    {
        int index = GetLoaderIndex(name);
        result = index >= 0;
        if (result) Loaders_Host![index]();
        return result;
    }

    public static LuaDBTable? Get(string? name)
    {
        if (name != null && s_infoCache.TryGetValue(name, out LuaDBTable? table)) return table;
        int index = GetLoaderIndex(name);
        if (index < 0) return null;
        return s_infoCache[name!] = new LuaDBTable { index = index, getAllKeys = touchLoaders![index].getAllKeys };
    }

    public static ILuaDBKeys? GetKeys(string? name) => Get(name)?.getAllKeys?.Invoke();

    /// <summary>The ids of a table that has numbers for them; null when it is empty or missing.</summary>
    public static List<int>? GetIKeys(string? name, Comparison<int>? comparison = null)
    {
        if (GetKeys(name) is not { } keys) return null;
        using Dataset list = Dataset.FromPool(Dataset.Type.Array);
        keys.GetKeys(list);
        int count = list.GetArrayCount();
        if (count < 1) return null;
        var ids = new List<int>(count);
        for (int i = 0; i < count; i++) ids.Add(list.Get<int>(i));
        if (comparison != null) ids.Sort(comparison);
        return ids;
    }

    internal static string GetFileName(int index) => (uint)index < (uint)(cacheFileNames?.Length ?? 0) ? cacheFileNames![index] : $"table {index}";
}

public record struct TouchLoader(Func<int>? _get_touched, Action<int>? _set_touched, Func<int>? touch, Func<ILuaDBKeys>? getAllKeys);

/// <param name="type">The class of the records.</param>
/// <param name="cache">The record with the id, or null.</param>
/// <param name="clearCache">Forgets the records that were read.</param>
public record struct CacheAllLoader(Type type, Func<SValue, ILuaDB?>? cache, Action? clearCache);
