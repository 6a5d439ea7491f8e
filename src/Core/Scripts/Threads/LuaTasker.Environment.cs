using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    static readonly lua_CFunction EnvMetaSet_WriteDisable = static L =>
    {
        LuaTinker.LogError("EnvMetaSet_Disable: {0}[\"{1}\"] = {2}",
            luaL_tolstring(L, 1, out _), luaL_tolstring(L, 2, out _), luaL_tolstring(L, 3, out _));
        return 0;
    };

    /// <summary>
    /// Gives the chunk on top of the stack an environment: the table at the index, or a new one for 0. The result is the name of the
    /// upvalue that holds it, "" when the chunk runs on the globals.
    /// </summary>
    public static string PushEnvTable(nint L, EnvType envType, int envTable)
    {
        if (envType == EnvType.None || !lua_isfunction(L, -1)) return "";
        int chunk = lua_gettop(L);
        if (envTable != 0 && lua_istable(L, envTable)) lua_pushvalue(L, envTable);
        else lua_newtable(L);

        bool showsGlobals = (envType & (EnvType.DisableRead | EnvType.Read)) == 0;
        if (showsGlobals && (envType & EnvType.DisableWrite) == 0) ShowGlobals(L);
        else
        {
            lua_createtable(L, 0, 2);
            if (showsGlobals)
            {
                lua_pushglobaltable(L);
                lua_setfield(L, -2, "__index");
            }
            if ((envType & EnvType.DisableWrite) != 0)
            {
                lua_pushcfunction(L, EnvMetaSet_WriteDisable);
                lua_setfield(L, -2, "__newindex");
            }
            lua_setmetatable(L, -2);
        }
        string name = lua_setupvalue(L, chunk, 1);
        // A compiled chunk may come without names; its environment is the first upvalue all the same.
        if (name == "" && lua_gettop(L) == chunk) name = LUA_ENV;
        lua_settop(L, chunk);
        return name;
    }

    /// <summary>The same, and a reference to the environment in the registry; LUA_NOREF when there is none.</summary>
    static int MakeEnvironment(nint L, EnvType envType, int envTable)
    {
        if (PushEnvTable(L, envType, envTable) != LUA_ENV || lua_getupvalue(L, -1, 1) == null) return LUA_NOREF;
        return luaL_ref(L, LUA_REGISTRYINDEX);
    }
}
