using System;
using System.Collections.Generic;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

// The keys of a dataset, or of the table that a command gives. They come in Lua's order unless they are to be sorted.
partial class LuaDatabase
{
    public List<string> GetTableSKeys(string cmd, bool sort = false, Comparison<string>? pred = null, bool skipMetaKey = true) =>
        Keys(CreateQuery(cmd, nameof(GetTableSKeys)), skipMetaKey ? s_text : s_anyText, sort, pred);

    public List<string> GetDatasetSKeys(string name, bool sort = false, Comparison<string>? pred = null, bool skipMetaKey = true) =>
        DatasetKeys(name, skipMetaKey ? s_text : s_anyText, sort, pred);

    public List<double> GetTableNKeys(string cmd, bool sort = false, Comparison<double>? pred = null) =>
        Keys(CreateQuery(cmd, nameof(GetTableNKeys)), s_number, sort, pred);

    public List<double> GetDatasetNKeys(string name, bool sort = false, Comparison<double>? pred = null) => DatasetKeys(name, s_number, sort, pred);

    public List<int> GetTableIKeys(string cmd, bool sort = false, Comparison<int>? pred = null) =>
        Keys(CreateQuery(cmd, nameof(GetTableIKeys)), s_integer, sort, pred);

    public List<int> GetDatasetIKeys(string name, bool sort = false, Comparison<int>? pred = null) => DatasetKeys(name, s_integer, sort, pred);

    List<T> DatasetKeys<T>(string name, KeyReader<T> read, bool sort, Comparison<T>? pred)
    {
        int top = lua_gettop(L);
        try
        {
            return Keys(CreateQuery(PushDataset(name), name), read, sort, pred);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    /// <summary>The query's table lies on top of the stack.</summary>
    List<T> Keys<T>(Query? query, KeyReader<T> read, bool sort, Comparison<T>? pred)
    {
        using (query)
        {
            using var keys = GlobalBuffer<T>.Get();
            if (query != null && query.Validate()) ForEach(L, read, (_, key) => keys.Add(key));
            if (sort && pred != null) keys.Sort(pred);
            else if (sort) keys.Sort();
            return keys.ToList();
        }
    }
}
