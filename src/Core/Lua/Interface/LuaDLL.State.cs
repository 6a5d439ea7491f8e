/*
 * Creates, closes and looks after Lua states and their threads. Both ways of making a state first
 * hand the library two error callbacks, one that writes to the log and one from LuaTinker. Closing
 * goes through ObjectCache, which receives the native close function.
 */
using System.Runtime.InteropServices;
using Morvek.Base;

namespace NativeLua;

unsafe partial class LuaDLL
{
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
        // The close function is passed as an address and not called here, so ObjectCache decides
        // when it runs.
        ObjectCache.Close(L, (delegate* unmanaged<nint, void>)Entry(ref s_close, "lua_close"));
    }

    public static nint lua_atpanic(nint L, nint panicf) =>
        ((delegate* unmanaged<nint, nint, nint>)Entry(ref s_atpanic, "lua_atpanic"))(L, panicf);

    static nint s_Lnewstate, s_newstate, s_onerror, s_newthread, s_version, s_gc;

    public static nint luaL_newstate()
    {
        // Comes first, so that the callbacks are in place before the new state can report
        // anything.
        ReportErrors();
        return ((delegate* unmanaged<nint>)Entry(ref s_Lnewstate, "host_newstate"))();
    }

    public static nint lua_newstate(nint f, nint ud)
    {
        ReportErrors();
        return ((delegate* unmanaged<nint, nint, nint>)Entry(ref s_newstate, "lua_newstate"))(f, ud);
    }

    /// <summary>
    /// Takes no state: the callbacks are set for the library as a whole, and setting them again for
    /// each new state passes the same two functions.
    /// </summary>
    static void ReportErrors() =>
        ((delegate* unmanaged<delegate* unmanaged<nint, void>, nint, void>)Entry(ref s_onerror, "host_onerror"))(&LogError, Callbacks.Pointer(LuaTinker.ReportRunTimeError));

    /// <summary>
    /// Native code enters here directly, so no exception may leave this method.
    /// </summary>
    [UnmanagedCallersOnly]
    static void LogError(nint text) => ULogFile.sharedInstance.LogError(Marshal.PtrToStringUTF8(text));

    public static nint lua_newthread(nint L)
    {
        nint thread = ((delegate* unmanaged<nint, nint>)Entry(ref s_newthread, "host_newthread"))(L);
        // A null thread means failure, and the error is then taken from L, not from the new
        // thread.
        return thread != 0 ? thread : throw LuaException.Take(L);
    }

    public static nint lua_atpanic(nint L, lua_CFunction panicf) => lua_atpanic(L, Callbacks.Pointer(panicf));

    /// <summary>
    /// The native function returns the address of a number, which is read at once and cut to a
    /// whole one.
    /// </summary>
    public static int lua_version(nint L) =>
        (int)*((delegate* unmanaged[SuppressGCTransition]<nint, double*>)Entry(ref s_version, "lua_version"))(L);

    /// <summary>
    /// A collection may take long and may run finalisers that call managed code, so the shortened
    /// transition would not be allowed here.
    /// </summary>
    public static int lua_gc(nint L, int what, int data) =>
        ((delegate* unmanaged<nint, int, int, int>)Entry(ref s_gc, "host_gc"))(L, what, data);
}
