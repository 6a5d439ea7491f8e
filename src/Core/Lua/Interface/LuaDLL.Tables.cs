/*
 * Reads and writes Lua tables, metatables and userdata, and builds the registry-based helpers for
 * typed userdata on top. Three kinds of native call are used: short reads that skip the collector
 * transition, ordinary calls for raw writes that may allocate, and host_ functions whose status is
 * checked, because they can raise a Lua error or run metamethods. The composed methods below work
 * only through the stack, so the order of their pushes and pops carries their meaning.
 */
using System;

namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_rawget, s_rawgetp, s_getmetatable, s_getuservalue, s_rawsetp, s_setmetatable, s_setuservalue;

    /// <summary>
    /// Replaces the key on top of the stack with its value and calls no metamethod.
    /// </summary>
    public static void lua_rawget(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_rawget, "lua_rawget"))(L, idx);
    public static void lua_rawgetp(nint L, int idx, nint p) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint, void>)Entry(ref s_rawgetp, "lua_rawgetp"))(L, idx, p);
    /// <summary>
    /// When there is no metatable it returns false and pushes nothing, so callers must pop only
    /// after true.
    /// </summary>
    public static bool lua_getmetatable(nint L, int objindex) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_getmetatable, "lua_getmetatable"))(L, objindex) != 0;
    public static void lua_getuservalue(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_getuservalue, "lua_getuservalue"))(L, idx);

    /// <summary>
    /// Writing may enlarge the table and so allocate, hence the ordinary transition that the reads
    /// above do without.
    /// </summary>
    public static void lua_rawsetp(nint L, int idx, nint p) =>
        ((delegate* unmanaged<nint, int, nint, void>)Entry(ref s_rawsetp, "lua_rawsetp"))(L, idx, p);
    public static int lua_setmetatable(nint L, int objindex) =>
        ((delegate* unmanaged<nint, int, int>)Entry(ref s_setmetatable, "lua_setmetatable"))(L, objindex);
    public static void lua_setuservalue(nint L, int idx) =>
        ((delegate* unmanaged<nint, int, void>)Entry(ref s_setuservalue, "lua_setuservalue"))(L, idx);

    static nint s_rawgeti, s_rawseti, s_getglobal, s_setglobal, s_getfield, s_setfield, s_gettable, s_settable, s_rawset, s_next, s_len;
    static nint s_createtable, s_newuserdata;

    /// <summary>
    /// The native index is 64 bits wide, so the signature says long and n is widened.
    /// </summary>
    public static void lua_rawgeti(nint L, int idx, int n) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, long, void>)Entry(ref s_rawgeti, "lua_rawgeti"))(L, idx, n);

    public static void lua_rawseti(nint L, int idx, int n) =>
        ((delegate* unmanaged<nint, int, long, void>)Entry(ref s_rawseti, "lua_rawseti"))(L, idx, n);

    /// <summary>
    /// Even a raw write can fail, for instance with nil as the key, so the status is checked.
    /// </summary>
    public static void lua_rawset(nint L, int idx) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_rawset, "host_rawset"))(L, idx));

    /// <summary>
    /// May run an __index metamethod, that is, any script code, and with it raise an error.
    /// </summary>
    public static void lua_gettable(nint L, int idx) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_gettable, "host_gettable"))(L, idx));

    public static void lua_settable(nint L, int idx) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_settable, "host_settable"))(L, idx));

    /// <summary>
    /// The name is the address of zero-terminated UTF-8 text, which must stay valid during the
    /// call.
    /// </summary>
    public static void lua_getglobal(nint L, nint name) =>
        Check(L, ((delegate* unmanaged<nint, nint, int>)Entry(ref s_getglobal, "host_getglobal"))(L, name));

    public static void lua_getglobal(nint L, string name)
    {
        ArgumentNullException.ThrowIfNull(name);
        // The encoded name lives until the method ends, also when the call throws.
        using var text = new Utf8Argument(name, stackalloc byte[Utf8Argument.Room(name)]);
        lua_getglobal(L, (nint)text.Pointer);
    }

    /// <summary>
    /// Takes the value from the top of the stack.
    /// </summary>
    public static void lua_setglobal(nint L, string name)
    {
        ArgumentNullException.ThrowIfNull(name);
        using var text = new Utf8Argument(name, stackalloc byte[Utf8Argument.Room(name)]);
        Check(L, ((delegate* unmanaged<nint, byte*, int>)Entry(ref s_setglobal, "host_setglobal"))(L, text.Pointer));
    }

    public static void lua_getfield(nint L, int idx, nint name) =>
        Check(L, ((delegate* unmanaged<nint, int, nint, int>)Entry(ref s_getfield, "host_getfield"))(L, idx, name));

    public static void lua_getfield(nint L, int idx, string name)
    {
        ArgumentNullException.ThrowIfNull(name);
        using var text = new Utf8Argument(name, stackalloc byte[Utf8Argument.Room(name)]);
        lua_getfield(L, idx, (nint)text.Pointer);
    }

    /// <summary>
    /// The value is taken from the top, but idx is resolved while it is still there: a table just
    /// below it is -2.
    /// </summary>
    public static void lua_setfield(nint L, int idx, string name)
    {
        ArgumentNullException.ThrowIfNull(name);
        using var text = new Utf8Argument(name, stackalloc byte[Utf8Argument.Room(name)]);
        Check(L, ((delegate* unmanaged<nint, int, byte*, int>)Entry(ref s_setfield, "host_setfield"))(L, idx, text.Pointer));
    }

    /// <summary>
    /// Takes the key from the top and pushes the next key with its value. At the end it returns
    /// false with nothing pushed. Start with nil as the key, and leave the last key on the stack
    /// for the next step.
    /// </summary>
    public static bool lua_next(nint L, int idx)
    {
        int result = ((delegate* unmanaged<nint, int, int>)Entry(ref s_next, "host_next"))(L, idx);
        // The result has three meanings: negative is an error, 0 is the end, and anything else is
        // another pair.
        return result >= 0 ? result != 0 : throw LuaException.Take(L);
    }

    public static void lua_len(nint L, int idx) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_len, "host_len"))(L, idx));

    /// <summary>
    /// The two counts only reserve room for list items and for other keys; the table can still
    /// grow.
    /// </summary>
    public static void lua_createtable(nint L, int narr, int nrec) =>
        Check(L, ((delegate* unmanaged<nint, int, int, int>)Entry(ref s_createtable, "host_createtable"))(L, narr, nrec));

    public static void lua_newtable(nint L) => lua_createtable(L, 0, 0);

    /// <summary>Its values are collected when nothing else holds them.</summary>
    internal static void PushWeakTable(nint L, string mode = "v")
    {
        lua_newtable(L);
        // The metatable gets room for its one entry, __mode.
        lua_createtable(L, 0, 1);
        lua_pushstring(L, mode);
        // The stack holds table, metatable, mode. At -2 is the metatable, and the call takes the
        // mode away.
        lua_setfield(L, -2, "__mode");
        // Now -2 is the table; the metatable is taken off and the table alone remains.
        lua_setmetatable(L, -2);
    }

    public static nint lua_newuserdata(nint L, nuint sz)
    {
        Check(L, ((delegate* unmanaged<nint, nuint, int>)Entry(ref s_newuserdata, "host_newuserdata"))(L, sz));
        // The new userdata stays on top of the stack. Its block lives only as long as Lua can
        // still reach it, so the caller must keep it somewhere.
        return lua_touserdata(L, -1);
    }

    public static void lua_pushglobaltable(nint L) => lua_rawgeti(L, LUA_REGISTRYINDEX, LUA_RIDX_GLOBALS);

    /// <summary>Without metamethods: what a script has put into the metatable decides nothing.</summary>
    internal static void RawGetField(nint L, int index, string name)
    {
        // Made absolute first, because pushing the name shifts relative indices: with three
        // values, -1 means 3 now but would mean the name afterwards.
        index = lua_absindex(L, index);
        lua_pushstring(L, name);
        lua_rawget(L, index);
    }

    /// <summary>Takes the value from the top of the stack.</summary>
    internal static void RawSetField(nint L, int index, string name)
    {
        index = lua_absindex(L, index);
        lua_pushstring(L, name);
        // A raw write expects the key below the value, so the name just pushed is moved under it.
        lua_insert(L, -2);
        lua_rawset(L, index);
    }

    // Metatables that the registry keeps by name, for userdata of a kind.

    /// <summary>Pushes the metatable of that name; false: it was there already.</summary>
    public static bool luaL_newmetatable(nint L, string tname)
    {
        luaL_getmetatable(L, tname);
        // The metatable found stays on the stack, so one value is left in either case.
        if (!lua_isnil(L, -1)) return false;
        lua_pop(L, 1);
        lua_newtable(L);
        // Storing takes one copy away; the second is left for the caller.
        lua_pushvalue(L, -1);
        lua_setfield(L, LUA_REGISTRYINDEX, tname);
        return true;
    }

    public static void luaL_getmetatable(nint L, string tname) => lua_getfield(L, LUA_REGISTRYINDEX, tname);

    public static void luaL_setmetatable(nint L, string tname)
    {
        luaL_getmetatable(L, tname);
        // The value was on top before the metatable was pushed, so it is now at -2. An unknown
        // name yields nil, which removes the value's metatable.
        lua_setmetatable(L, -2);
    }

    /// <summary>The block of a userdata with that metatable, else 0.</summary>
    public static nint luaL_testudata(nint L, int ud, string tname)
    {
        nint block = lua_touserdata(L, ud);
        // Nothing has been pushed if either test fails, so there is nothing to pop.
        if (block == 0 || !lua_getmetatable(L, ud)) return 0;
        luaL_getmetatable(L, tname);
        // Compares identity, not content. An unknown name pushed nil, which equals no metatable,
        // so the answer is then 0.
        bool same = lua_rawequal(L, -1, -2);
        lua_pop(L, 2);
        return same ? block : 0;
    }

    public static nint luaL_checkudata(nint L, int ud, string tname)
    {
        nint block = luaL_testudata(L, ud, tname);
        // A block address of 0 stands for every kind of mismatch: no userdata, no metatable or a
        // different one.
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
        // The metatable lies under the field and is removed, so just the field remains. Only nil
        // counts as missing; a field holding false is found.
        if (found) lua_remove(L, -2);
        else lua_pop(L, 2);
        return found;
    }

    /// <summary>Calls the metamethod with the value and leaves its result; false: there is none and nothing is pushed.</summary>
    public static bool luaL_callmeta(nint L, int obj, string e)
    {
        // The lookup pushes the metamethod, after which a relative index would point at another
        // value.
        obj = lua_absindex(L, obj);
        if (!luaL_getmetafield(L, obj, e)) return false;
        lua_pushvalue(L, obj);
        // Takes the metamethod and its one argument away and leaves exactly one result.
        lua_call(L, 1, 1);
        return true;
    }

    public static int luaL_len(nint L, int idx)
    {
        lua_len(L, idx);
        // A __len metamethod may return any value, so the flag is needed to tell a length of 0
        // from a result that is no number.
        long length = lua_tointegerx(L, -1, out int isNumber);
        if (isNumber == 0) luaL_error(L, "object length is not a number", []);
        lua_pop(L, 1);
        return (int)length;
    }
}
