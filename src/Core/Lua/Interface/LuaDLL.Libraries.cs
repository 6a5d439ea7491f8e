namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_Lref, s_Lunref, s_Lopenlibs, s_traceback;

    public static int luaL_ref(nint L, int t) => ((delegate* unmanaged<nint, int, int>)Entry(ref s_Lref, "luaL_ref"))(L, t);
    public static void luaL_unref(nint L, int t, int @ref) =>
        ((delegate* unmanaged<nint, int, int, void>)Entry(ref s_Lunref, "luaL_unref"))(L, t, @ref);

    /// <summary>Lua's own libraries, without what lets a script out of the machine or breaks it.</summary>
    public static void luaL_openlibs(nint L)
    {
        lua_pushcclosure(L, Entry(ref s_Lopenlibs, "host_openlibs"), 0);
        Check(L, ProtectedCall(L, 0, 0, 0));
    }

    public static void luaL_newlibtable(nint L, int size) => lua_createtable(L, 0, size - 1);

    public static void luaL_newlib(nint L, luaL_Reg[] regs)
    {
        luaL_newlibtable(L, regs.Length);
        luaL_setfuncs(L, regs, 0);
    }

    /// <summary>Puts the functions into the table below the upvalues, which they share and which leave the stack.</summary>
    public static void luaL_setfuncs(nint L, luaL_Reg[]? regs, int nup)
    {
        foreach (luaL_Reg entry in regs ?? [])
        {
            if (entry.name == null) break;
            for (int i = 0; i < nup; i++) lua_pushvalue(L, -nup);
            lua_pushcclosure(L, entry.func, nup);
            lua_setfield(L, -nup - 2, entry.name);
        }
        lua_pop(L, nup);
    }

    /// <summary>Opens a module, enters it among the loaded ones, makes it a global if wanted and leaves it on the stack.</summary>
    public static void luaL_requiref(nint L, string modname, lua_CFunction openf, bool glb)
    {
        lua_pushcfunction(L, openf);
        lua_pushstring(L, modname);
        lua_call(L, 1, 1);
        luaL_getsubtable(L, LUA_REGISTRYINDEX, "_LOADED");
        lua_pushvalue(L, -2);
        lua_setfield(L, -2, modname);
        lua_pop(L, 1);
        if (!glb) return;
        lua_pushvalue(L, -1);
        lua_setglobal(L, modname);
    }

    /// <summary>Pushes the table in that field, and makes one where there is none: the result is false then.</summary>
    public static bool luaL_getsubtable(nint L, int idx, string name)
    {
        lua_getfield(L, idx, name);
        if (lua_istable(L, -1)) return true;
        lua_pop(L, 1);
        idx = lua_absindex(L, idx);
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_setfield(L, idx, name);
        return false;
    }

    /// <summary>Pushes the traceback of the thread L1 behind the message.</summary>
    public static void luaL_traceback(nint L, nint L1, string? msg, int level)
    {
        using var text = new NativeText(msg, stackalloc byte[NativeText.Room(msg)]);
        ((delegate* unmanaged<nint, nint, byte*, int, void>)Entry(ref s_traceback, "host_traceback"))(L, L1, text.Pointer, level);
    }
}
