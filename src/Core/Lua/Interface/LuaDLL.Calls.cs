using System.Diagnostics.CodeAnalysis;

namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_status, s_resume;

    public static int lua_status(nint L) => ((delegate* unmanaged[SuppressGCTransition]<nint, int>)Entry(ref s_status, "lua_status"))(L);

    public static int lua_resume(nint L, nint from, int narg) =>
        ((delegate* unmanaged<nint, nint, int, int>)Entry(ref s_resume, "host_resume"))(L, from, narg);

    static nint s_pcall, s_yield, s_callafter;

    public static int lua_pcall(nint L, int nargs, int nresults, int errfunc)
    {
        APICrossCounter.host2lua_pcall++;
        return ProtectedCall(L, nargs, nresults, errfunc);
    }

    /// <summary>
    /// With a continuation, what is called may yield. The call is then made when the managed function that Lua called has returned,
    /// and the continuation gets its status, with or without a yield: <c>return lua_pcallk(...)</c> at once.
    /// </summary>
    public static int lua_pcallk(nint L, int nargs, int nresults, int errfunc, nint ctx, lua_KFunction? k)
    {
        if (k == null || !CallAfter(L, true, nargs, nresults, errfunc, ctx, k)) return lua_pcall(L, nargs, nresults, errfunc);
        APICrossCounter.host2lua_pcall++;
        return LUA_OK;
    }

    /// <summary>An error goes on to the Lua function that called the managed one.</summary>
    public static void lua_call(nint L, int nargs, int nresults)
    {
        APICrossCounter.host2lua_call++;
        Check(L, ProtectedCall(L, nargs, nresults, 0));
    }

    /// <inheritdoc cref="lua_pcallk"/>
    public static int lua_callk(nint L, int nargs, int nresults, nint ctx, lua_KFunction? k)
    {
        if (k == null || !CallAfter(L, false, nargs, nresults, 0, ctx, k)) lua_call(L, nargs, nresults);
        else APICrossCounter.host2lua_call++;
        return LUA_OK;
    }

    static nint s_begincall, s_endcall, s_callwithnumbers;

    /// <summary>
    /// Pushes a function that the registry holds, above a message handler that reports errors with their stack. Then come the arguments and
    /// <see cref="EndCall"/>, which gets the height of the stack that this gives. Negative: the stack is full, and nothing was pushed.
    /// </summary>
    internal static int BeginCall(nint L, int reference, int arguments) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int, int>)Entry(ref s_begincall, "host_begincall"))(L, reference, arguments);

    /// <summary>Calls the function. When it succeeds and no results are wanted, the stack is what it was before.</summary>
    internal static int EndCall(nint L, int top, int nargs, int nresults)
    {
        APICrossCounter.host2lua_pcall++;
        int status = ((delegate* unmanaged<nint, int, int, int, int>)Entry(ref s_endcall, "host_endcall"))(L, top, nargs, nresults);
        if (status != LUA_OK) ReportUnhandled(L, status);
        return status;
    }

    /// <summary>Both in one step. Errors are reported, and the stack is then what it was before.</summary>
    internal static int CallWithNumbers(nint L, int reference, int nargs, double a, double b)
    {
        APICrossCounter.host2lua_pcall++;
        return ((delegate* unmanaged<nint, int, int, double, double, int>)Entry(ref s_callwithnumbers, "host_callwithnumbers"))(L, reference, nargs, a, b);
    }

    static nint s_isstopped, s_setpatience;

    /// <summary>Whether the script that runs had to be stopped, as it came to no end.</summary>
    internal static bool IsStopped => ((delegate* unmanaged[SuppressGCTransition]<int>)Entry(ref s_isstopped, "host_isstopped"))() != 0;

    /// <summary>How many seconds a script may run at a time.</summary>
    internal static void SetPatience(double seconds) =>
        ((delegate* unmanaged[SuppressGCTransition]<double, void>)Entry(ref s_setpatience, "host_setpatience"))(seconds);

    static bool CallAfter(nint L, bool isProtected, int nargs, int nresults, int errfunc, nint ctx, lua_KFunction k) =>
        ((delegate* unmanaged<nint, int, int, int, int, nint, nint, int>)Entry(ref s_callafter, "host_callafter"))(
            L, isProtected ? 1 : 0, nargs, nresults, errfunc, ctx, LuaCallbacks.Pointer(k)) != 0;

    static int ProtectedCall(nint L, int nargs, int nresults, int errfunc)
    {
        int status = ((delegate* unmanaged<nint, int, int, int, int>)Entry(ref s_pcall, "host_pcall"))(L, nargs, nresults, errfunc);
        if (errfunc != 0) ReportUnhandled(L, status);
        return status;
    }

    /// <summary>
    /// Lua keeps some errors from the message handler: no memory, and those of the handler itself. A script that was stopped is told by whoever called it.
    /// </summary>
    internal static void ReportUnhandled(nint L, int status)
    {
        if (status > LUA_ERRRUN && !IsStopped) LuaTinker.LogError(lua_tostring(L, -1));
    }

    public static int lua_yield(nint L, int nresults) => lua_yieldk(L, nresults, 0, null);

    /// <summary>The thread yields as soon as the managed function that Lua called has returned.</summary>
    public static int lua_yieldk(nint L, int nresults, nint ctx, lua_KFunction? k)
    {
        var yield = (delegate* unmanaged[SuppressGCTransition]<nint, int, nint, nint, int>)Entry(ref s_yield, "host_yield");
        return yield(L, nresults, ctx, LuaCallbacks.Pointer(k)) != 0
            ? nresults
            : throw new LuaException("attempt to yield where no function runs");
    }

    /// <summary>Raises the value on top of the stack.</summary>
    [DoesNotReturn]
    public static int lua_error(nint L) => throw LuaException.Take(L);
}
