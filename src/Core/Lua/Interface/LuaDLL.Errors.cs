using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Morvek.Base;

namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_where;

    /// <summary>Pushes the place in the script where the function at that level is: "file:line: ".</summary>
    public static void luaL_where(nint L, int lvl) => ((delegate* unmanaged<nint, int, void>)Entry(ref s_where, "host_where"))(L, lvl);

    /// <summary>Only logs: the function that calls this goes on, and has no results when it returns that of this one.</summary>
    public static int luaL_error(nint L, string? msg)
    {
        ULogFile.sharedInstance.Log("[Host] luaL_error: {0}", msg);
        return 0;
    }

    /// <summary>Raises the text, behind the place in the script.</summary>
    [DoesNotReturn]
    public static int luaL_error(nint L, string fmt, params object?[] args) =>
        LuaDLLInternal.luaL_error(L, string.Format(CultureInfo.InvariantCulture, fmt, args));

    [DoesNotReturn]
    public static int luaL_error<T>(nint L, string fmt, T p) => luaL_error(L, fmt, [p]);

    [DoesNotReturn]
    public static int luaL_error<T1, T2>(nint L, string fmt, T1 p1, T2 p2) => luaL_error(L, fmt, [p1, p2]);

    [DoesNotReturn]
    public static int luaL_error<T1, T2, T3>(nint L, string fmt, T1 p1, T2 p2, T3 p3) => luaL_error(L, fmt, [p1, p2, p3]);

    public static class LuaDLLInternal
    {
        [DoesNotReturn]
        public static int luaL_error(nint L, string message)
        {
            luaL_where(L, 1);
            lua_pushstring(L, message);
            lua_concat(L, 2);
            return lua_error(L);
        }
    }
}
