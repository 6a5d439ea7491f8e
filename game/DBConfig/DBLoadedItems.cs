using System;
using System.Collections.Generic;

namespace DBConfig;

/// <summary>The tables that the game holds in memory.</summary>
public static class DBLoadedItems
{
    public static void Reload()
    {
        foreach (ITable table in DBCache.Tables)
        {
            if (!table.IsLoaded) continue;
            table.Clear();
            table.Load();
        }
    }

    public static void CacheAll()
    {
        foreach (ITable table in DBCache.Tables) table.Load();
    }

    /// <summary>What is not read yet: the name of each table, and a function that reads it.</summary>
    public static IEnumerable<(string Name, Func<bool> Load)> GetRemaining()
    {
        foreach (ITable table in DBCache.Tables)
        {
            if (!table.IsLoaded) yield return (table.RowType.Name, table.Load);
        }
    }

    /// <summary>Whether the class is that of a table's records.</summary>
    public static bool CheckStaticMembers(Type t) => Array.Exists(DBCache.Tables, table => table.RowType == t);
}

/// <summary>Whether the game reads all tables while it starts, or each when it is first asked for.</summary>
public static class DBAutoLoadList
{
    public static bool enabled { get; set; } = true;
}
