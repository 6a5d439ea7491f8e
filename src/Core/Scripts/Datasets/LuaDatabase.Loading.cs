using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaDatabase
{
    /// <summary>A file can be locked for a moment by whoever writes it. There is no waiting between the tries: this is the main thread.</summary>
    const int ReadingTries = 5;

    public bool Load(string name) => Load(name, out _);

    public bool Load(string name, out bool alreadyLoaded)
    {
        alreadyLoaded = IsLoaded(name);
        if (alreadyLoaded) return true;
        int top = lua_gettop(L);
        bool loaded = PushNew(L, name, false);
        lua_settop(L, top);
        return loaded;
    }

    public bool Reload(string name)
    {
        Unload(name);
        return Load(name);
    }

    /// <summary>
    /// Pushes the compiled chunk of the dataset's file, or the message of what is wrong with it, which is logged. Without a file the
    /// status is LUA_ERRFILE and nothing is pushed.
    /// </summary>
    public static int LoadDataset(nint L, string filename, bool callFromLua)
    {
        if (!ScriptFile.Find(filename.Replace('.', '/'), out ScriptFile file, ROOT, LOCAL_ROOT, INSTALLED_ROOT)) return LUA_ERRFILE;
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

    /// <summary>Leaves the dataset on top of the stack. False: there is none; the stack is the caller's to restore.</summary>
    static bool PushNew(nint L, string name, bool callFromLua)
    {
        try
        {
            string[] parts = GetDatasetTableList(name);
            if (parts[0] is CACHE_NAME or DATASET_KEY_NAME)
            {
                LuaTinker.LogError("Dataset '{0}' is refused: {1}.{2} belongs to the database itself.", name, ROOT_NAME, parts[0]);
                return false;
            }
            luaL_checkstack(L, 4, name);
            lua_pushcfunction(L, LuaTinker.ReportRunTimeError);
            int handler = lua_gettop(L), dataset = handler + 1;
            if (LoadDataset(L, name, callFromLua) != LUA_OK || lua_pcall(L, 0, 1, handler) != LUA_OK || !lua_istable(L, dataset)) return false;

            int parent = PushNamespaceTable(L, parts, parts.Length - 1);
            if (parent != 0)
            {
                lua_pushvalue(L, dataset);
                lua_setfield(L, parent, parts[^1]);
            }
            CacheLoadedDataset(L, name, dataset, callFromLua);
            lua_settop(L, dataset);
            return true;
        }
        catch (Exception e)
        {
            LuaTinker.LogError(callFromLua ? "Database: load dataset failed: \"{0}\", exception: {1}" : "Database: load dataset failed: \"{0}:{1}\"", name, e);
            return false;
        }
    }

    /// <summary>A query reads its own globals, then those of all scripts.</summary>
    static readonly lua_CFunction MetaGet = static L =>
    {
        lua_settop(L, 2);
        lua_pushvalue(L, 2);
        lua_rawget(L, 1);
        if (!lua_isnil(L, -1)) return 1;
        lua_pushglobaltable(L);
        lua_pushvalue(L, 2);
        lua_gettable(L, -2);
        if (lua_isnil(L, -1)) LuaTinker.LogError("Get _G[\"{0}\"] value failed!", luaL_tolstring(L, 2, out _));
        lua_settop(L, 5);
        return 1;
    };

    /// <summary>It writes only its own ones, where numbers become texts.</summary>
    static readonly lua_CFunction MetaSet = static L =>
    {
        lua_settop(L, 3);
        lua_tostring(L, 2);
        lua_tostring(L, 3);
        lua_rawset(L, 1);
        return 0;
    };

    /// <summary>Pushes the table of globals for one query.</summary>
    public static void CreateEnvTable(nint L)
    {
        luaL_checkstack(L, 4, null);
        lua_newtable(L);
        lua_createtable(L, 0, 2);
        lua_pushcfunction(L, MetaGet);
        lua_setfield(L, -2, "__index");
        lua_pushcfunction(L, MetaSet);
        lua_setfield(L, -2, "__newindex");
        lua_setmetatable(L, -2);
    }

    /// <summary>
    /// Runs Lua text and leaves all its results on the stack, whatever number is asked for; the result is how many. 0 also when it
    /// fails, which is reported.
    /// </summary>
    public int DoString(string cmd, int rvalNum = LUA_MULTRET, bool newEnv = false)
    {
        int top = lua_gettop(L);
        if (newEnv) CreateEnvTable(L);
        bool succeeded = Run(L, cmd, newEnv ? top + 1 : 0, LUA_MULTRET);
        if (newEnv) lua_remove(L, top + 1);
        return succeeded ? lua_gettop(L) - top : 0;
    }

    /// <summary>With the table at an index for its globals, or 0. False: it failed, which is reported, and the stack is as it was.</summary>
    static bool Run(nint L, string text, int environment, int results)
    {
        int top = lua_gettop(L);
        luaL_checkstack(L, 4, null);
        lua_pushcfunction(L, LuaTinker.ReportRunTimeError);
        if (luaL_loadstring(L, text) != LUA_OK) LuaTinker.ReportCompileError(L);
        else
        {
            if (environment != 0)
            {
                lua_pushvalue(L, environment);
                lua_setupvalue(L, -2, 1);
            }
            if (lua_pcall(L, 0, results, top + 1) == LUA_OK)
            {
                lua_remove(L, top + 1);
                return true;
            }
        }
        lua_settop(L, top);
        return false;
    }

    // The part of a name before its last "." leads through tables below the database's.

    public static string[] GetDatasetTableList(string name) => name.Split('.');

    /// <summary>
    /// Pushes the database's table and so many below it, which are made where there are none. The result is the index of the last; 0
    /// without a database, when nothing is pushed.
    /// </summary>
    public static int PushNamespaceTable(nint L, string[] namespaces, int count)
    {
        luaL_checkstack(L, count + 4, ROOT_NAME);
        lua_getglobal(L, ROOT_NAME);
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
        luaL_checkstack(L, namespaces.Length + 4, ROOT_NAME);
        lua_getglobal(L, ROOT_NAME);
        for (int i = 1; i < namespaces.Length && lua_istable(L, -1); i++) lua_getfield(L, -1, namespaces[i]);
        bool found = lua_istable(L, -1);
        tableIndex = found ? lua_gettop(L) : 0;
        if (!found) lua_settop(L, top);
        return found;
    }
}
