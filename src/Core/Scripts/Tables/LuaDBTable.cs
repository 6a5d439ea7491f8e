using System;
using Morvek.Base;

namespace DBConfig;

/// <summary>One configuration table.</summary>
public sealed class LuaDBTable
{
    public int index;
    public Dataset? dataset;
    public Func<ILuaDBKeys>? getAllKeys;

    public ILuaDB? TryGet(int id, bool ignoreError = false) => TryGet(SValue.Writer<int>.invoke(id), ignoreError);
    public ILuaDB? TryGet(string id, bool ignoreError = false) => TryGet(SValue.Writer<string>.invoke(id), ignoreError);

    /// <summary>Null when there is no such record, which is logged unless the caller expects it.</summary>
    public ILuaDB? TryGet(SValue id, bool ignoreError = false)
    {
        CacheAllLoader[] loaders = DBCacheAPI.cacheAllLoaders ?? [];
        if ((uint)index < (uint)loaders.Length && loaders[index].cache?.Invoke(id) is { } record) return record;
        if (!ignoreError) ULogFile.Shared.instance.LogError("{0}[{1}] is nil", DBCacheAPI.GetFileName(index), id.ToString());
        return null;
    }
}
