using System;
using Morvek.Base;

namespace DBConfig;

public record struct TouchLoader(Func<int>? _get_touched, Action<int>? _set_touched, Func<int>? touch, Func<ILuaDBKeys>? getAllKeys);

/// <param name="type">The class of the records.</param>
/// <param name="cache">The record with the id, or null.</param>
/// <param name="clearCache">Forgets the records that were read.</param>
public record struct CacheAllLoader(Type type, Func<SValue, ILuaDB?>? cache, Action? clearCache);

// Filled by the module that has the tables. The same index means the same table everywhere.
partial class DBCacheAPI
{
    /// <summary>Each reads a whole table.</summary>
    public static Action[]? Loaders_Host;

    /// <summary>For scripts and for the module itself.</summary>
    public static Action[]? Loaders_Lua, cacheActions, cacheUnloaders;

    public static TouchLoader[]? touchLoaders;
    public static CacheAllLoader[]? cacheAllLoaders;

    /// <summary>The tables' names, which are those of their classes, and those of their files.</summary>
    public static string[]? cacheNames, cacheFileNames;
}
