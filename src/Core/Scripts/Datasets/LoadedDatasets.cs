using System;
using System.Collections.Generic;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// The datasets of a Lua state: loads them from their files, keeps them until they are unloaded, and finds them by name. They lie in tables of Lua,
/// where scripts see them too. Main thread only.
/// </summary>
static class LoadedDatasets
{
    /// <summary>
    /// A table in the registry with every loaded dataset. The cache that scripts see is weak, and a dataset can lose the link by which they find it:
    /// without this it would be collected.
    /// </summary>
    const string HeldName = "NativeLua.LuaDatabase";

    /// <summary>
    /// A table in the registry with a userdata for each dataset, which is collected with it. It can't lie in the dataset's metatable:
    /// that may be shared by many, and is theirs.
    /// </summary>
    const string EndsName = "NativeLua.LuaDatabase.Ends";

    /// <summary>A file can be locked for a moment by whoever writes it. There is no waiting between the tries: this is the main thread.</summary>
    const int ReadingTries = 5;

    /// <summary>Gets the state, the table's address, the name, and whether a script has loaded it.</summary>
    public static Action<nint, long, string, bool>? OnLoaded;

    /// <summary>Called when Lua collects the table, which can be long after it was unloaded. The address is no table any more.</summary>
    public static Action<nint, long, string>? OnCollected;

    /// <summary>Makes the global table of a new database, and those that keep its datasets.</summary>
    public static void MakeTables(nint L)
    {
        lua_createtable(L, 0, 2);
        lua_pushstring(L, LuaDatabase.ROOT_NAME);
        lua_setfield(L, -2, LuaDatabase.DATASET_KEY_NAME);
        PushWeakTable(L);
        lua_setfield(L, -2, LuaDatabase.CACHE_NAME);
        lua_setglobal(L, LuaDatabase.ROOT_NAME);
        lua_newtable(L);
        lua_setfield(L, LUA_REGISTRYINDEX, HeldName);
        PushWeakTable(L, "k");
        lua_setfield(L, LUA_REGISTRYINDEX, EndsName);
    }

    /// <summary>
    /// Pushes the compiled chunk of the dataset's file, or the message of what is wrong with it, which is logged. Without a file the
    /// status is LUA_ERRFILE and nothing is pushed.
    /// </summary>
    public static int LoadFile(nint L, string filename)
    {
        if (!LuaDatabase.FindFile(filename.Replace('.', '/'), out ScriptFile file)) return LUA_ERRFILE;
        int status = file.Load(L);
        for (int tries = 1; status == LUA_ERRFILE && tries < ReadingTries; tries++)
        {
            lua_pop(L, 1);
            status = file.Load(L);
        }
        if (status != LUA_OK)
        {
            LuaTinker.LogError(file.InPackage ? "error loading module '{0}' from buffer {1} :\n\t{2}" : "error loading module '{0}' from file {1} :\n\t{2}",
                filename, file.Path, lua_tostring(L, -1));
        }
        return status;
    }

    /// <summary>Loads the dataset and leaves it on top of the stack. False: there is none, and the caller has to restore the stack.</summary>
    public static bool PushNew(nint L, string name, bool callFromLua)
    {
        try
        {
            string[] parts = name.Split('.');
            if (parts[0] is LuaDatabase.CACHE_NAME or LuaDatabase.DATASET_KEY_NAME)
            {
                LuaTinker.LogError("Dataset '{0}' is refused: {1}.{2} belongs to the database itself.", name, LuaDatabase.ROOT_NAME, parts[0]);
                return false;
            }
            luaL_checkstack(L, 4, name);
            lua_pushcfunction(L, LuaErrors.ReportRunTimeError);
            int handler = lua_gettop(L), dataset = handler + 1;
            if (LoadFile(L, name) != LUA_OK || lua_pcall(L, 0, 1, handler) != LUA_OK) return false;
            if (!lua_istable(L, dataset))
            {
                LuaTinker.LogError("The file of the dataset '{0}' must return a table, not {1}.", name, luaL_typename(L, dataset));
                return false;
            }

            int parent = PushNamespaceTable(L, parts, parts.Length - 1);
            if (parent != 0)
            {
                lua_getfield(L, parent, parts[^1]);
                bool takesPlace = lua_istable(L, -1);
                lua_pushvalue(L, dataset);
                lua_setfield(L, parent, parts[^1]);
                if (takesPlace) LinkBelow(L, name);
            }
            Keep(L, name, dataset, callFromLua);
            lua_settop(L, dataset);
            return true;
        }
        catch (Exception e)
        {
            LuaTinker.LogError(callFromLua ? "Database: load dataset failed: \"{0}\", exception: {1}" : "Database: load dataset failed: \"{0}:{1}\"", name, e);
            return false;
        }
    }

    public static bool IsLoaded(nint L, string name)
    {
        if (!Push(L, name)) return false;
        lua_pop(L, 1);
        return true;
    }

    public static List<string> GetNames(nint L)
    {
        var names = new List<string>();
        int top = lua_gettop(L);
        if (PushCache(L))
        {
            TableWalk.ForEachText(L, (L, name) =>
            {
                if (lua_istable(L, -1)) names.Add(name);
            });
        }
        lua_settop(L, top);
        return names;
    }

    /// <summary>Enters the table at the index under its name. False: it is no table, or there is no database.</summary>
    public static bool Keep(nint L, string name, int datasetIndex, bool callFromLua)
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
            OnLoaded?.Invoke(L, lua_topointer(L, datasetIndex), name, callFromLua);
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
        lua_pushstring(L, LuaDatabase.DATASET_KEY_NAME);
        lua_pushstring(L, name);
        lua_rawset(L, dataset);
    }

    /// <summary>Has the callback called when Lua collects the dataset.</summary>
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
            ObjectCache.PushGCCallback(L, dataset, table => OnCollected?.Invoke(main, table, name));
            lua_rawset(L, top + 1);
        }
        lua_settop(L, top);
    }

    /// <summary>Keeps Lua's collector from the table at the index; with 0 no longer.</summary>
    static void Hold(nint L, string name, int dataset)
    {
        lua_getfield(L, LUA_REGISTRYINDEX, HeldName);
        if (dataset != 0) lua_pushvalue(L, dataset);
        else lua_pushnil(L);
        lua_setfield(L, -2, name);
        lua_pop(L, 1);
    }

    /// <summary>Pushes the database's table and the cache. False: there is no cache, and the caller has to restore the stack.</summary>
    static bool PushCache(nint L)
    {
        luaL_checkstack(L, 8, LuaDatabase.ROOT_NAME);
        lua_getglobal(L, LuaDatabase.ROOT_NAME);
        if (!lua_istable(L, -1)) return false;
        lua_getfield(L, -1, LuaDatabase.CACHE_NAME);
        return lua_istable(L, -1);
    }

    /// <summary>Pushes a loaded dataset. False: it is not loaded, and nothing was pushed.</summary>
    public static bool Push(nint L, string name)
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
    /// Scripts no longer find the dataset, but its neighbours and those below it. False: it was not loaded, or its own path was gone already.
    /// </summary>
    public static bool Unload(nint L, string name)
    {
        if (!IsLoaded(L, name)) return false;
        int top = lua_gettop(L);
        Hold(L, name, 0);
        PushCache(L);
        lua_pushnil(L);
        lua_setfield(L, -2, name);
        lua_settop(L, top);

        string[] parts = name.Split('.');
        bool found = PushPath(L, name, parts);
        // Tables that only led there go with it.
        for (int i = parts.Length; found && i > 0 && (i == parts.Length || IsEmpty(L, top + i + 1)); i--)
        {
            lua_settop(L, top + i);
            lua_pushnil(L);
            lua_setfield(L, -2, parts[i - 1]);
        }
        lua_settop(L, top);
        if (!found) return false;
        LinkBelow(L, name);
        lua_gc(L, LUA_GCSTEP, 10);
        return true;
    }

    static bool IsEmpty(nint L, int table)
    {
        lua_settop(L, table);
        lua_pushnil(L);
        return !lua_next(L, table);
    }

    /// <summary>
    /// Scripts find "a.b" in the table of "a". When another table comes to the place of "a", or that dataset goes, the loaded ones below it get their links
    /// anew, unless the table has fields of its own by their names.
    /// </summary>
    static void LinkBelow(nint L, string name)
    {
        List<string> below = GetNames(L).FindAll(other => other.StartsWith(name, StringComparison.Ordinal) && other[name.Length..].StartsWith('.'));
        below.Sort(static (a, b) => a.Length - b.Length);
        int top = lua_gettop(L);
        foreach (string other in below)
        {
            string[] parts = other.Split('.');
            int parent = PushNamespaceTable(L, parts, parts.Length - 1);
            lua_getfield(L, parent, parts[^1]);
            if (lua_isnil(L, -1) && Push(L, other)) lua_setfield(L, parent, parts[^1]);
            lua_settop(L, top);
        }
    }

    /// <summary>Pushes all tables from the database's down to the dataset. False: there is another one in its place, or none.</summary>
    static bool PushPath(nint L, string name, string[] parts)
    {
        luaL_checkstack(L, parts.Length + 4, name);
        lua_getglobal(L, LuaDatabase.ROOT_NAME);
        foreach (string part in parts)
        {
            lua_getfield(L, -1, part);
            if (!lua_istable(L, -1)) return false;
        }
        return IsNamed(L, name);
    }

    /// <summary>Whether the table on top of the stack still goes by that name.</summary>
    public static bool IsNamed(nint L, string name)
    {
        lua_pushstring(L, LuaDatabase.DATASET_KEY_NAME);
        lua_rawget(L, -2);
        bool isNamed = lua_type(L, -1) == LUA_TSTRING && lua_tostring(L, -1) == name;
        lua_pop(L, 1);
        return isNamed;
    }

    /// <summary>
    /// Pushes the database's table and so many below it, which are made where there are none. The result is the index of the last; 0
    /// without a database, when nothing is pushed.
    /// </summary>
    public static int PushNamespaceTable(nint L, string[] namespaces, int count)
    {
        luaL_checkstack(L, count + 4, LuaDatabase.ROOT_NAME);
        lua_getglobal(L, LuaDatabase.ROOT_NAME);
        if (!lua_istable(L, -1))
        {
            lua_pop(L, 1);
            return 0;
        }
        for (int i = 0; i < count; i++) luaL_getsubtable(L, -1, namespaces[i]);
        return lua_gettop(L);
    }

    /// <summary>The first name stands for the database itself. False: a table is missing and nothing was pushed.</summary>
    public static bool TryPushNamespaceTable(nint L, string[] namespaces, out int tableIndex)
    {
        int top = lua_gettop(L);
        luaL_checkstack(L, namespaces.Length + 4, LuaDatabase.ROOT_NAME);
        lua_getglobal(L, LuaDatabase.ROOT_NAME);
        for (int i = 1; i < namespaces.Length && lua_istable(L, -1); i++) lua_getfield(L, -1, namespaces[i]);
        bool found = lua_istable(L, -1);
        tableIndex = found ? lua_gettop(L) : 0;
        if (!found) lua_settop(L, top);
        return found;
    }
}
