using DBConfig;
using Morvek.Base;

namespace Plugins.AOT.ProjectAPIBridge.DBConfig;

/// <summary>A row of a configuration table, for layers that cannot name the table's class.</summary>
public class DBProxy
{
    public LuaDBTable? root;
    public ILuaDB? raw;

    /// <summary>One object for each row, made at its first use. Another class that stands for the same table gets one of its own.</summary>
    protected static T? Get<T>(LuaDBTable? table, string tableName, SValue id, bool ignoreError) where T : DBProxy, new()
    {
        table ??= DBCacheAPI.Get(tableName);
        if (table?.TryGet(id, ignoreError) is not { } row) return null;
        if (row.userdata is not T proxy) row.userdata = proxy = new T { root = table, raw = row };
        return proxy;
    }
}
