using System;
using System.Collections.Generic;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

// Values of datasets and of Lua text by the type that is wanted. The stack stays as it is, also when a value is of another kind.
partial class LuaDatabase
{
    /// <summary>The elements of the array that an expression like "items.weapons" gives; none when there is no table.</summary>
    public List<T> GetTableIValues<T>(string cmd)
    {
        using Query? query = CreateQuery(cmd, nameof(GetTableIValues));
        using var values = GlobalBuffer<T>.Get();
        if (query == null || !query.Validate()) return [];
        for (int i = 1, count = (int)lua_rawlen(L, -1); i <= count; i++)
        {
            lua_rawgeti(L, -1, i);
            values.Add(LuaTinker.Pop<T>(L)!);
        }
        return values.ToList();
    }

    /// <summary>Runs Lua text and gives the last of its results.</summary>
    public T? QueryStringValue<T>(string code)
    {
        Run(code, out T? value);
        return value;
    }

    /// <summary>The value of an expression, the last one if it has more.</summary>
    public T? QueryValue<T>(string cmd) => QueryStringValue<T>("return " + cmd);

    /// <summary>The value behind a path of keys in a loaded dataset.</summary>
    public T? QueryValue<T>(string dataset, object?[]? xpath)
    {
        _PushDatasetValueXPath(dataset, xpath);
        return LuaTinker.Pop<T>(L);
    }

    /// <summary>False: the expression failed, or has no value that can be read as that type.</summary>
    public bool TryGetValue<T>(string cmd, out T? value)
    {
        value = default;
        try
        {
            return Run("return " + cmd, out value);
        }
        catch (Exception)
        {
            return false;
        }
    }

    bool Run<T>(string code, out T? value)
    {
        int top = lua_gettop(L);
        try
        {
            bool found = DoString(code, 1, true) > 0;
            value = found ? LuaTinker.Pop<T>(L) : default;
            return found;
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    // Each pushes one value, nil where there is none, and gives its index.

    /// <summary>nil also for a dataset that a script has renamed.</summary>
    public int PushDataset(string name)
    {
        if (PushLoaded(L, name))
        {
            if (IsNamed(L, name)) return lua_gettop(L);
            lua_pop(L, 1);
        }
        lua_pushnil(L);
        return lua_gettop(L);
    }

    public int PushDatasetValue(string name, int key)
    {
        PushDataset(name);
        lua_pushinteger(L, key);
        return Index();
    }

    /// <summary>Without a key nothing is pushed and the index is 0.</summary>
    public int PushDatasetValue(string name, string key)
    {
        if (string.IsNullOrEmpty(key)) return 0;
        PushDataset(name);
        lua_pushstring(L, key);
        return Index();
    }

    /// <summary>
    /// The value behind a path of texts and integers. Null ends the path, an empty text stands for 0, and a key of another type is
    /// logged and left out. A path without a first key leads to nil.
    /// </summary>
    public int _PushDatasetValueXPath(string name, object?[]? path)
    {
        if (path is not [string or int, ..])
        {
            if (path is [{ } first, ..]) ReportKey(name, first);
            lua_pushnil(L);
            return lua_gettop(L);
        }
        int index = PushDataset(name);
        foreach (object? key in path)
        {
            if (key == null || lua_isnil(L, index)) break;
            if (key is string { Length: > 0 } text) lua_pushstring(L, text);
            else if (key is string or int) lua_pushinteger(L, key as int? ?? 0);
            else
            {
                ReportKey(name, key);
                continue;
            }
            Index();
        }
        return index;
    }

    static void ReportKey(string name, object key) =>
        LuaTinker.LogError("A path in dataset '{0}' has the key '{1}' of type {2}; only texts and integers lead on.", name, key, key.GetType());

    /// <summary>Takes the key from the top of the stack and puts its value in the place of the table below it.</summary>
    int Index()
    {
        int table = lua_gettop(L) - 1;
        if (lua_isnil(L, table))
        {
            lua_pop(L, 1);
            return table;
        }
        try
        {
            lua_gettable(L, table);
        }
        catch (LuaException e)
        {
            LuaTinker.LogError(e.Message);
            lua_settop(L, table);
            lua_pushnil(L);
        }
        lua_replace(L, table);
        return table;
    }
}
