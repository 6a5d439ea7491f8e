using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>Runs the Lua text of a query. A query can have globals of its own, so that it changes none of the scripts'.</summary>
static class QueryScript
{
    /// <summary>What a query does not have among its own globals, it reads from those of all scripts.</summary>
    static readonly lua_CFunction s_getGlobal = static L =>
    {
        lua_settop(L, 2);
        lua_pushglobaltable(L);
        lua_pushvalue(L, 2);
        lua_gettable(L, -2);
        if (!lua_isnil(L, -1)) return 1;
        LuaTinker.LogError("Get _G[\"{0}\"] value failed!", luaL_tolstring(L, 2, out _));
        return 0;
    };

    /// <summary>It writes only its own globals. Numbers among their names and values become texts.</summary>
    static readonly lua_CFunction s_setGlobal = static L =>
    {
        luaL_checktype(L, 1, LUA_TTABLE);   // scripts can call this themselves
        lua_settop(L, 3);
        lua_tostring(L, 2);
        lua_tostring(L, 3);
        lua_rawset(L, 1);
        return 0;
    };

    /// <summary>Pushes the table of globals for one query.</summary>
    public static void PushGlobals(nint L)
    {
        luaL_checkstack(L, 4, null);
        lua_newtable(L);
        lua_createtable(L, 0, 2);
        lua_pushcfunction(L, s_getGlobal);
        lua_setfield(L, -2, "__index");
        lua_pushcfunction(L, s_setGlobal);
        lua_setfield(L, -2, "__newindex");
        lua_setmetatable(L, -2);
    }

    /// <summary>
    /// Runs Lua text and leaves so many results on the stack. False: it failed, which is reported, and the stack is as it was.
    /// </summary>
    /// <param name="L">The Lua thread to run it on.</param>
    /// <param name="text">The script.</param>
    /// <param name="environment">The index of the table that holds the script's globals; 0 for those of all scripts.</param>
    /// <param name="results">How many results are wanted; LUA_MULTRET for all.</param>
    public static bool Run(nint L, string text, int environment, int results)
    {
        int top = lua_gettop(L);
        luaL_checkstack(L, 4, null);
        lua_pushcfunction(L, LuaErrors.ReportRunTimeError);
        if (luaL_loadstring(L, text) != LUA_OK) LuaErrors.ReportCompileError(L);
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
}
