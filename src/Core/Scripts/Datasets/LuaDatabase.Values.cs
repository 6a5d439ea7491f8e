using static NativeLua.LuaDLL;

namespace NativeLua;

// Each pushes one value, nil where there is none, and gives its index.
partial class LuaDatabase
{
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
