using System;
using System.Collections.Generic;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaDatabase
{
    /// <summary>
    /// A table in the registry with every loaded dataset. The cache that scripts see is weak, and to unload one dataset cuts the links
    /// to its neighbours: without this they would be collected.
    /// </summary>
    const string HeldName = "NativeLua.LuaDatabase";

    /// <summary>
    /// A table in the registry with a userdata for each dataset, which is collected with it. It can't lie in the dataset's metatable:
    /// that may be shared by many, and is theirs.
    /// </summary>
    const string EndsName = "NativeLua.LuaDatabase.Ends";

    static Action<nint, long, string, bool>? __datasetLoadedCallback;
    static Action<nint, long, string>? __datasetUnloadCallback;

    /// <summary>Gets the state, the table's address, the name, and whether a script has loaded it.</summary>
    public static event Action<nint, long, string, bool> datasetLoadedCallback
    {
        add => __datasetLoadedCallback += value;
        remove => __datasetLoadedCallback -= value;
    }

    /// <summary>Comes when Lua collects the table, which can be long after it was unloaded. The address is no table any more.</summary>
    public static event Action<nint, long, string> datasetUnloadEvent
    {
        add => __datasetUnloadCallback += value;
        remove => __datasetUnloadCallback -= value;
    }

    public bool IsLoaded(string name) => IsLoaded(L, name);

    public static bool IsLoaded(nint L, string name)
    {
        if (!PushLoaded(L, name)) return false;
        lua_pop(L, 1);
        return true;
    }

    public List<string> GetAllLoadedDatasetNames() => GetAllLoadedDatasetNames(L);

    public static List<string> GetAllLoadedDatasetNames(nint L)
    {
        var names = new List<string>();
        int top = lua_gettop(L);
        if (PushCache(L))
        {
            LuaTable_sForEach(L, (L, name) =>
            {
                if (lua_istable(L, -1)) names.Add(name);
            });
        }
        lua_settop(L, top);
        return names;
    }

    /// <summary>Enters the table at the index under its name. False: it is no table, or there is no database.</summary>
    public static bool CacheLoadedDataset(nint L, string name, int datasetIndex, bool callFromLua)
    {
        if (!lua_istable(L, datasetIndex)) return false;
        int top = lua_gettop(L);
        datasetIndex = lua_absindex(L, datasetIndex);
        try
        {
            AnnounceEnd(L, name, datasetIndex);
            if (!PushCache(L)) return false;
            lua_getfield(L, -1, name);
            if (lua_isnil(L, -1)) Enter(L, name, datasetIndex, top + 2);
        }
        finally
        {
            lua_settop(L, top);
        }
        try
        {
            __datasetLoadedCallback?.Invoke(L, lua_topointer(L, datasetIndex), name, callFromLua);
        }
        catch (Exception e)
        {
            LuaTinker.LogError(e.ToString());
        }
        return true;
    }

    static void Enter(nint L, string name, int dataset, int cache)
    {
        lua_pushvalue(L, dataset);
        lua_setfield(L, cache, name);
        Hold(L, name, dataset);
        // Raw: the dataset may be locked against writing.
        lua_pushstring(L, DATASET_KEY_NAME);
        lua_pushstring(L, name);
        lua_rawset(L, dataset);
    }

    static void AnnounceEnd(nint L, string name, int dataset)
    {
        int top = lua_gettop(L);
        luaL_checkstack(L, 8, name);
        lua_getfield(L, LUA_REGISTRYINDEX, EndsName);
        lua_pushvalue(L, dataset);
        lua_rawget(L, -2);
        if (lua_isnil(L, -1))
        {
            // The thread that loads it can be gone by then.
            nint main = ObjectCache.Get(L).L;
            lua_pushvalue(L, dataset);
            ObjectCache.PushGCCallback(L, dataset, table => __datasetUnloadCallback?.Invoke(main, table, name));
            lua_rawset(L, top + 1);
        }
        lua_settop(L, top);
    }

    /// <summary>0 in place of the dataset's index lets go of it.</summary>
    static void Hold(nint L, string name, int dataset)
    {
        lua_getfield(L, LUA_REGISTRYINDEX, HeldName);
        if (dataset != 0) lua_pushvalue(L, dataset);
        else lua_pushnil(L);
        lua_setfield(L, -2, name);
        lua_pop(L, 1);
    }

    /// <summary>Pushes the database's table and the cache. False: there is no cache; the stack is the caller's to restore.</summary>
    static bool PushCache(nint L)
    {
        luaL_checkstack(L, 8, ROOT_NAME);
        lua_getglobal(L, ROOT_NAME);
        if (!lua_istable(L, -1)) return false;
        lua_getfield(L, -1, CACHE_NAME);
        return lua_istable(L, -1);
    }

    /// <summary>False: it is not loaded and nothing was pushed.</summary>
    static bool PushLoaded(nint L, string name)
    {
        int place = lua_gettop(L) + 1;
        if (PushCache(L))
        {
            lua_getfield(L, -1, name);
            if (lua_istable(L, -1))
            {
                lua_replace(L, place);
                lua_settop(L, place);
                return true;
            }
        }
        lua_settop(L, place - 1);
        return false;
    }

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
