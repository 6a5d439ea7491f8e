namespace NativeLua;

// Metatables that the registry keeps by name, for userdata of a kind.
partial class LuaDLL
{
    /// <summary>Pushes the metatable of that name; false: it was there already.</summary>
    public static bool luaL_newmetatable(nint L, string tname)
    {
        luaL_getmetatable(L, tname);
        if (!lua_isnil(L, -1)) return false;
        lua_pop(L, 1);
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_setfield(L, LUA_REGISTRYINDEX, tname);
        return true;
    }

    public static void luaL_getmetatable(nint L, string tname) => lua_getfield(L, LUA_REGISTRYINDEX, tname);

    public static void luaL_setmetatable(nint L, string tname)
    {
        luaL_getmetatable(L, tname);
        lua_setmetatable(L, -2);
    }

    /// <summary>The block of a userdata with that metatable, else 0.</summary>
    public static nint luaL_testudata(nint L, int ud, string tname)
    {
        nint block = lua_touserdata(L, ud);
        if (block == 0 || !lua_getmetatable(L, ud)) return 0;
        luaL_getmetatable(L, tname);
        bool same = lua_rawequal(L, -1, -2);
        lua_pop(L, 2);
        return same ? block : 0;
    }

    public static nint luaL_checkudata(nint L, int ud, string tname)
    {
        nint block = luaL_testudata(L, ud, tname);
        if (block == 0) WrongType(L, ud, tname);
        return block;
    }

    /// <summary>Pushes the field of the value's metatable; false: there is none and nothing is pushed.</summary>
    public static bool luaL_getmetafield(nint L, int obj, string e)
    {
        if (!lua_getmetatable(L, obj)) return false;
        lua_pushstring(L, e);
        lua_rawget(L, -2);
        bool found = !lua_isnil(L, -1);
        if (found) lua_remove(L, -2);
        else lua_pop(L, 2);
        return found;
    }

    /// <summary>Calls the metamethod with the value and leaves its result; false: there is none and nothing is pushed.</summary>
    public static bool luaL_callmeta(nint L, int obj, string e)
    {
        obj = lua_absindex(L, obj);
        if (!luaL_getmetafield(L, obj, e)) return false;
        lua_pushvalue(L, obj);
        lua_call(L, 1, 1);
        return true;
    }

    public static int luaL_len(nint L, int idx)
    {
        lua_len(L, idx);
        long length = lua_tointegerx(L, -1, out int isNumber);
        if (isNumber == 0) luaL_error(L, "object length is not a number", []);
        lua_pop(L, 1);
        return (int)length;
    }
}
