using System;
using System.Diagnostics.CodeAnalysis;

namespace NativeLua;

// What the functions that Lua calls read their arguments with. A wrong argument is a Lua error that names it.
unsafe partial class LuaDLL
{
    static nint s_argumenterror;

    [DoesNotReturn]
    public static int luaL_argerror(nint L, int narg, string? extramsg)
    {
        using (var text = new Utf8Argument(extramsg ?? "", stackalloc byte[Utf8Argument.Room(extramsg ?? "")]))
        {
            ((delegate* unmanaged<nint, int, byte*, void>)Entry(ref s_argumenterror, "host_argumenterror"))(L, narg, text.Pointer);
        }
        return lua_error(L);
    }

    public static bool luaL_argcheck(nint L, bool cond, int numarg, string? extramsg)
    {
        if (!cond) luaL_argerror(L, numarg, extramsg);
        return true;
    }

    [DoesNotReturn]
    static void WrongType(nint L, int narg, string expected) => luaL_argerror(L, narg, $"{expected} expected, got {TypeOf(L, narg)}");

    static string TypeOf(nint L, int narg) => lua_isnone(L, narg) ? "no value" : luaL_typename(L, narg);

    public static void luaL_checktype(nint L, int narg, int t)
    {
        if (lua_type(L, narg) != t) WrongType(L, narg, lua_typename(L, t));
    }

    public static void luaL_checkany(nint L, int narg)
    {
        if (lua_isnone(L, narg)) luaL_argerror(L, narg, "value expected");
    }

    public static void luaL_checkstack(nint L, int sz, string? msg)
    {
        if (!lua_checkstack(L, sz)) luaL_error(L, "{0}", msg == null ? "stack overflow" : $"stack overflow ({msg})");
    }

    public static double luaL_checknumber(nint L, int narg)
    {
        double number = lua_tonumberx(L, narg, out int isNumber);
        if (isNumber == 0) WrongType(L, narg, "number");
        return number;
    }

    public static long luaL_checkinteger64(nint L, int narg)
    {
        long number = lua_tointegerx(L, narg, out int isNumber);
        if (isNumber == 0) WrongType(L, narg, "number");
        return number;
    }

    public static int luaL_checkinteger(nint L, int narg) => (int)luaL_checkinteger64(L, narg);
    public static int luaL_checkint(nint L, int narg) => (int)luaL_checkinteger64(L, narg);
    public static int luaL_checklong(nint L, int narg) => (int)luaL_checkinteger64(L, narg);
    public static uint luaL_checkunsigned(nint L, int narg) => (uint)luaL_checkinteger64(L, narg);

    public static double luaL_optnumber(nint L, int narg, double def) => lua_isnoneornil(L, narg) ? def : luaL_checknumber(L, narg);
    public static int luaL_optinteger(nint L, int narg, int def) => lua_isnoneornil(L, narg) ? def : luaL_checkinteger(L, narg);
    public static int luaL_optint(nint L, int narg, int def) => luaL_optinteger(L, narg, def);
    public static int luaL_optlong(nint L, int narg, int def) => luaL_optinteger(L, narg, def);
    public static uint luaL_optunsigned(nint L, int narg, uint def) => lua_isnoneornil(L, narg) ? def : luaL_checkunsigned(L, narg);
    public static T luaL_opt<T>(nint L, Func<nint, int, T> f, int n, T def) => lua_isnoneornil(L, n) ? def : f(L, n);

    /// <summary>The text where Lua keeps it.</summary>
    public static nint LuaL_checkstringPtr(nint L, int n)
    {
        nint text = lua_tolstring(L, n, out _);
        if (text == 0) WrongType(L, n, "string");
        return text;
    }

    public static string luaL_checklstring(nint L, int numArg, out uint len)
    {
        LuaL_checkstringPtr(L, numArg);
        lua_tolstring(L, numArg, out len);
        return lua_tostring(L, numArg);
    }

    public static string luaL_checkstring(nint L, int n) => luaL_checklstring(L, n, out _);

    [return: NotNullIfNotNull(nameof(def))]
    public static string? luaL_optlstring(nint L, int numArg, string? def, out uint len)
    {
        if (!lua_isnoneornil(L, numArg)) return luaL_checklstring(L, numArg, out len);
        len = (uint)System.Text.Encoding.UTF8.GetByteCount(def ?? "");
        return def;
    }

    [return: NotNullIfNotNull(nameof(def))]
    public static string? luaL_optstring(nint L, int n, string? def) => luaL_optlstring(L, n, def, out _);

    /// <summary>The position of the argument, or of the default, in the list.</summary>
    public static int luaL_checkoption(nint L, int narg, string? def, string[] lst)
    {
        string name = def != null ? luaL_optstring(L, narg, def) : luaL_checkstring(L, narg);
        int option = Array.IndexOf(lst, name);
        if (option < 0) luaL_argerror(L, narg, $"invalid option '{name}'");
        return option;
    }
}
