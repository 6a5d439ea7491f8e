using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>Values of loaded datasets. Each function pushes one value, nil where there is none, and returns its index.</summary>
static class DatasetValues
{
    /// <summary>nil also for a dataset that a script has renamed.</summary>
    public static int Push(nint L, string name)
    {
        if (LoadedDatasets.Push(L, name))
        {
            if (LoadedDatasets.IsNamed(L, name)) return lua_gettop(L);
            lua_pop(L, 1);
        }
        lua_pushnil(L);
        return lua_gettop(L);
    }

    public static int Push(nint L, string name, int key)
    {
        Push(L, name);
        lua_pushinteger(L, key);
        return Index(L, name, key);
    }

    /// <summary>Without a key nothing is pushed and the index is 0.</summary>
    public static int Push(nint L, string name, string key)
    {
        if (string.IsNullOrEmpty(key)) return 0;
        Push(L, name);
        lua_pushstring(L, key);
        return Index(L, name, key);
    }

    /// <summary>
    /// The value behind a path of texts and integers. Null ends the path, an empty text stands for 0, and a key of another type is
    /// logged and left out. A path without a first key leads to nil.
    /// </summary>
    public static int Push(nint L, string name, object?[]? path)
    {
        if (path is not [string or int, ..])
        {
            if (path is [{ } first, ..]) ReportKey(name, first);
            lua_pushnil(L);
            return lua_gettop(L);
        }
        int index = Push(L, name);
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
            Index(L, name, key);
        }
        return index;
    }

    static void ReportKey(string name, object key) =>
        LuaTinker.LogError("A path in dataset '{0}' has the key '{1}' of type {2}; only texts and integers lead on.", name, key, key.GetType());

    /// <summary>Takes the key from the top of the stack and puts its value in the place of the table below it.</summary>
    static int Index<T>(nint L, string name, T key)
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
            LuaTinker.LogError("Dataset '{0}' has no value for the key '{1}': {2}", name, key, e.Message);
            lua_settop(L, table);
            lua_pushnil(L);
        }
        lua_replace(L, table);
        return table;
    }
}
