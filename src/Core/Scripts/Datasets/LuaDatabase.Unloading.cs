using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaDatabase
{
    /// <summary>
    /// Scripts no longer find the dataset, nor its neighbours by their path: with "a.b" all of Database.a goes. The neighbours stay
    /// loaded. False: it was not loaded, or its own path was gone already.
    /// </summary>
    public bool Unload(string name) => Unload(L, name);

    /// <inheritdoc cref="Unload(string)"/>
    public static bool Unload(nint L, string name)
    {
        if (!IsLoaded(L, name)) return false;
        int top = lua_gettop(L);
        Hold(L, name, 0);
        PushCache(L);
        lua_pushnil(L);
        lua_setfield(L, -2, name);
        lua_settop(L, top);

        string[] parts = GetDatasetTableList(name);
        bool found = PushPath(L, name, parts);
        for (int i = parts.Length; found && i > 0; i--)
        {
            lua_settop(L, top + i);
            lua_pushnil(L);
            lua_setfield(L, -2, parts[i - 1]);
        }
        lua_settop(L, top);
        if (found) LuaTinker.GC(L, LuaTinker.LUA_GC.Step, 10);
        return found;
    }

    /// <summary>False only when the database is closed.</summary>
    public bool UnloadAll() => _L != 0 && UnloadAll(_L);

    public static bool UnloadAll(nint L)
    {
        if (L == 0) return false;
        foreach (string name in GetAllLoadedDatasetNames(L)) Unload(L, name);
        return true;
    }

    /// <summary>Pushes all tables from the database's down to the dataset. False: there is another one in its place, or none.</summary>
    static bool PushPath(nint L, string name, string[] parts)
    {
        luaL_checkstack(L, parts.Length + 4, name);
        lua_getglobal(L, ROOT_NAME);
        foreach (string part in parts)
        {
            lua_getfield(L, -1, part);
            if (!lua_istable(L, -1)) return false;
        }
        return IsNamed(L, name);
    }

    /// <summary>Whether the table on top of the stack still goes by that name.</summary>
    static bool IsNamed(nint L, string name)
    {
        lua_pushstring(L, DATASET_KEY_NAME);
        lua_rawget(L, -2);
        bool isNamed = lua_type(L, -1) == LUA_TSTRING && lua_tostring(L, -1) == name;
        lua_pop(L, 1);
        return isNamed;
    }
}
