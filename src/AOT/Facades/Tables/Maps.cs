/*
 * Looks up places by number through DBProxy, which prefers _root to the cached "Maps" table.
 * Reload, CacheAll and GetKeys go to DBCacheAPI by table name instead, so they do not look at
 * _root.
 */
using System;
using System.Collections.Generic;
using DBConfig;
using Morvek.Base;

namespace Plugins.AOT.ProjectAPIBridge.DBConfig;

/// <summary>The table of places.</summary>
public class Maps<T> : DBProxy where T : Maps<T>, new()
{
    const string Table = "Maps";

    /// <summary>Takes the place of the game's table.</summary>
    protected static LuaDBTable? _root;

    /// <summary>The name of the place's scene.</summary>
    public string? Mapres => raw?.GetValue(nameof(Mapres)).Read<string>();

    public bool IsBuildTargetAsset() => true;

    public static T? Get(int id, bool ignoreError) => Get<T>(_root, Table, SValue.Writer<int>.invoke(id), ignoreError);

    /// <summary>
    /// True only if the call went through and its own result was true as well.
    /// </summary>
    public static bool Reload() => DBCacheAPI.TryReload(Table, out bool result) && result;
    public static bool CacheAll() => DBCacheAPI.TryCacheAll(Table, out bool result) && result;
    public static List<int>? GetKeys(Comparison<int>? comparison) => DBCacheAPI.GetIKeys(Table, comparison);
}
