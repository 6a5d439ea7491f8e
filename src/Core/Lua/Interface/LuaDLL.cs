using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;

namespace NativeLua;

/// <summary>
/// The interface of Lua. Main thread only. An operation that raises a Lua error throws a <see cref="LuaException"/>, which becomes
/// the Lua error when the managed function that Lua called has ended: no jump of Lua's ever crosses a managed frame.
/// </summary>
public static unsafe partial class LuaDLL
{
    /// <summary>Counts of calls across the border; they only grow.</summary>
    public static class APICrossCounter
    {
        public static int lua2host_call;
        public static int host2lua_call;
        public static int host2lua_pcall;
    }

    /// <summary>Each function of the library has a slot, filled at its first successful call.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static nint Entry(ref nint slot, string name) => slot != 0 ? slot : Find(ref slot, name);

    [MethodImpl(MethodImplOptions.NoInlining)]
    static nint Find(ref nint slot, string name) => slot = NativeModules.Find(LUADLL, name);

    /// <summary>For operations that leave a status, with the error on top of the stack.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static void Check(nint L, int status)
    {
        if (status != LUA_OK) throw LuaException.Take(L);
    }

    public const string LUADLL = "Morvek_NativeLua";

    /// <summary>Shorter text goes to the library without an allocation.</summary>
    public const int MAX_STACKALLOC_SIZE = 10240;

    public const string LUA_VERSION_MAJOR = "5", LUA_VERSION_MINOR = "2", LUA_VERSION_RELEASE = "4";
    public const int LUA_VERSION_NUM = 502;
    public const string LUA_VERSION = "Lua 5.2", LUA_RELEASE = "Lua 5.2.4";
    public const string LUA_ENV = "_ENV";

    public const int LUA_MULTRET = -1;
    public const int LUAI_MAXSTACK = 1000000;
    public const int LUAI_FIRSTPSEUDOIDX = -LUAI_MAXSTACK - 1000, LUA_REGISTRYINDEX = LUAI_FIRSTPSEUDOIDX;
    public const int LUA_RIDX_MAINTHREAD = 1, LUA_RIDX_GLOBALS = 2, LUA_RIDX_LAST = LUA_RIDX_GLOBALS;
    public const int LUA_MINSTACK = 20;
    public const int LUA_NOREF = -2, LUA_REFNIL = -1;
    public const int LUA_IDSIZE = 60;

    public const int LUA_OK = 0, LUA_YIELD = 1, LUA_ERRRUN = 2, LUA_ERRSYNTAX = 3, LUA_ERRMEM = 4, LUA_ERRGCMM = 5, LUA_ERRERR = 6,
        LUA_ERRFILE = 7;

    public const int LUA_TNONE = -1, LUA_TNIL = 0, LUA_TBOOLEAN = 1, LUA_TLIGHTUSERDATA = 2, LUA_TNUMBER = 3, LUA_TSTRING = 4,
        LUA_TTABLE = 5, LUA_TFUNCTION = 6, LUA_TUSERDATA = 7, LUA_TTHREAD = 8, LUA_NUMTAGS = 9;

    public const int LUA_OPADD = 0, LUA_OPSUB = 1, LUA_OPMUL = 2, LUA_OPDIV = 3, LUA_OPMOD = 4, LUA_OPPOW = 5, LUA_OPUNM = 6;
    public const int LUA_OPEQ = 0, LUA_OPLT = 1, LUA_OPLE = 2;

    public const int LUA_GCSTOP = 0, LUA_GCRESTART = 1, LUA_GCCOLLECT = 2, LUA_GCCOUNT = 3, LUA_GCCOUNTB = 4, LUA_GCSTEP = 5,
        LUA_GCSETPAUSE = 6, LUA_GCSETSTEPMUL = 7, LUA_GCSETMAJORINC = 8, LUA_GCISRUNNING = 9, LUA_GCGEN = 10, LUA_GCINC = 11;

    static nint s_gethookmask, s_gethookcount, s_close, s_atpanic, s_iscalled;

    public static int lua_gethookmask(nint L) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int>)Entry(ref s_gethookmask, "lua_gethookmask"))(L);
    public static int lua_gethookcount(nint L) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int>)Entry(ref s_gethookcount, "lua_gethookcount"))(L);

    /// <summary>Whether a function that Lua called is at work, on any thread of any state: closing that state would pull Lua's memory away.</summary>
    internal static bool IsCalledByLua => ((delegate* unmanaged[SuppressGCTransition]<int>)Entry(ref s_iscalled, "host_iscalled"))() != 0;

    /// <summary>Runs the finalisers of everything that Lua still has.</summary>
    public static void lua_close(nint L)
    {
        ObjectCache.Close(L, (delegate* unmanaged<nint, void>)Entry(ref s_close, "host_close"));
    }

    public static nint lua_atpanic(nint L, nint panicf) =>
        ((delegate* unmanaged<nint, nint, nint>)Entry(ref s_atpanic, "lua_atpanic"))(L, panicf);

    static nint s_Lnewstate, s_newstate, s_onerror, s_newthread, s_version, s_gc;

    public static nint luaL_newstate()
    {
        ReportErrors();
        return ((delegate* unmanaged<nint>)Entry(ref s_Lnewstate, "host_newstate"))();
    }

    public static nint lua_newstate(nint f, nint ud)
    {
        ReportErrors();
        return ((delegate* unmanaged<nint, nint, nint>)Entry(ref s_newstate, "lua_newstate"))(f, ud);
    }

    static void ReportErrors() =>
        ((delegate* unmanaged<delegate* unmanaged<nint, void>, nint, void>)Entry(ref s_onerror, "host_onerror"))(
            &LogError, LuaCallbacks.Pointer(LuaErrors.ReportRunTimeError));

    [UnmanagedCallersOnly]
    static void LogError(nint text) => ULogFile.Shared.instance.LogError(Marshal.PtrToStringUTF8(text));

    public static nint lua_newthread(nint L)
    {
        nint thread = ((delegate* unmanaged<nint, nint>)Entry(ref s_newthread, "host_newthread"))(L);
        return thread != 0 ? thread : throw LuaException.Take(L);
    }

    public static nint lua_atpanic(nint L, lua_CFunction panicf) => lua_atpanic(L, LuaCallbacks.Pointer(panicf));

    public static int lua_version(nint L) =>
        (int)*((delegate* unmanaged[SuppressGCTransition]<nint, double*>)Entry(ref s_version, "lua_version"))(L);

    public static int lua_gc(nint L, int what, int data) =>
        ((delegate* unmanaged<nint, int, int, int>)Entry(ref s_gc, "host_gc"))(L, what, data);

    static nint s_absindex, s_gettop, s_settop, s_pushvalue, s_remove, s_insert, s_replace, s_copy, s_xmove, s_checkstack;

    public static int lua_absindex(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_absindex, "lua_absindex"))(L, idx);
    public static int lua_gettop(nint L) => ((delegate* unmanaged[SuppressGCTransition]<nint, int>)Entry(ref s_gettop, "lua_gettop"))(L);
    public static void lua_settop(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_settop, "lua_settop"))(L, idx);
    public static void lua_pushvalue(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_pushvalue, "lua_pushvalue"))(L, idx);
    public static void lua_remove(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_remove, "lua_remove"))(L, idx);
    public static void lua_insert(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_insert, "lua_insert"))(L, idx);
    public static void lua_replace(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_replace, "lua_replace"))(L, idx);
    public static void lua_copy(nint L, int fromidx, int toidx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int, void>)Entry(ref s_copy, "lua_copy"))(L, fromidx, toidx);
    public static void lua_xmove(nint from, nint to, int n) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, nint, int, void>)Entry(ref s_xmove, "lua_xmove"))(from, to, n);

    public static bool lua_checkstack(nint L, int sz) =>
        ((delegate* unmanaged<nint, int, int>)Entry(ref s_checkstack, "lua_checkstack"))(L, sz) != 0;

    public static void lua_pop(nint L, int n) => lua_settop(L, -n - 1);
    public static int lua_upvalueindex(int i) => LUA_REGISTRYINDEX - i;

    static nint s_where;

    /// <summary>Pushes the place in the script where the function at that level is: "file:line: ".</summary>
    public static void luaL_where(nint L, int lvl) => ((delegate* unmanaged<nint, int, void>)Entry(ref s_where, "host_where"))(L, lvl);

    /// <summary>Only logs: the function that calls this goes on, and has no results when it returns that of this one.</summary>
    public static int luaL_error(nint L, string? msg)
    {
        ULogFile.Shared.instance.Log("[Host] luaL_error: {0}", msg);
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
