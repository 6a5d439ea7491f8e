using System.Collections.Generic;
using System.Runtime.CompilerServices;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>The functions through which errors of scripts are told.</summary>
static class LuaErrors
{
    const int MostForEach = 20;

    static readonly ConditionalWeakTable<object, HashSet<string>> s_told = [];

    /// <summary>The component that calls its script at the moment, as it does in every frame; null for others.</summary>
    internal static object? Caller;

    /// <summary>Logs an error that is new for its caller: what fails in every frame is told once.</summary>
    internal static void Report(string error)
    {
        if ((Caller ?? LuaTasker.GetCurrentRunningScript()) is { } caller)
        {
            HashSet<string> told = s_told.GetOrCreateValue(caller);
            if (told.Count >= MostForEach || !told.Add(error)) return;
        }
        LogError(error);
    }

    /// <summary>Forgets which errors of the caller were logged: it has a new script.</summary>
    internal static void Forget(object caller) => s_told.Remove(caller);

    /// <summary>
    /// The message handler of calls into Lua: logs the error with its traceback. The caller gets nil for it.
    /// </summary>
    public static readonly lua_CFunction ReportRunTimeError = static L =>
    {
        string error = luaL_tolstring(L, 1, out _);
        if (LuaTasker.LuaThread.IsEnd(error)) return 0;
        if (!IsStopped) luaL_traceback(L, L, error, 1);   // one that was stopped has its traceback
        Report(lua_tostring(L, -1));
        if (IsStopped) (Caller as Morvek.Core.LuaBehaviour)?.Close();   // it would take as long in the next frame
        return 0;
    };

    /// <summary>Logs the message on top of the stack.</summary>
    public static readonly lua_CFunction ReportCompileError = static L =>
    {
        string message = lua_tostring(L, -1);
        if (message != "") LogError("Compile error: {0}\n", message);
        return 0;
    };

    /// <summary>
    /// Reports the error of a script thread that has failed. Its stack still shows where; the report is made on another thread,
    /// as nothing runs on a failed one.
    /// </summary>
    internal static void ReportThreadError(nint reporter, nint failed)
    {
        bool isStopped = IsStopped;
        int top = lua_gettop(reporter);
        lua_checkstack(reporter, 4);
        try
        {
            lua_xmove(failed, reporter, 1);
            string error = luaL_tolstring(reporter, -1, out _);
            if (LuaTasker.LuaThread.IsEnd(error)) return;
            if (!isStopped) luaL_traceback(reporter, failed, error, 0);
            Report(lua_tostring(reporter, -1));
        }
        catch (LuaException e)
        {
            Report(e.Message);   // from the error's own __tostring
        }
        finally
        {
            lua_settop(reporter, top);
        }
    }

    /// <summary>A text stays as it is; another error gets a traceback where Lua can make one.</summary>
    public static readonly lua_CFunction traceback = static L =>
    {
        if (!lua_isstring(L, 1))
        {
            lua_getglobal(L, "debug");
            if (lua_istable(L, -1))
            {
                lua_getfield(L, -1, "traceback");
                if (lua_isfunction(L, -1))
                {
                    lua_pushvalue(L, 1);
                    lua_pushinteger(L, 2);
                    lua_call(L, 2, 1);
                    return 1;
                }
            }
        }
        lua_pushvalue(L, 1);
        return 1;
    };

    /// <summary>Prints the error and where Lua is, in place of logging it.</summary>
    public static readonly lua_CFunction OnError = static L =>
    {
        Print(lua_tostring(L, -1));
        LuaDiagnostics.CallStack(L);
        return 0;
    };

    /// <summary>Lua calls it before it ends the process, for an error that nothing could take.</summary>
    public static readonly lua_CFunction panic = static L =>
    {
        LogError(lua_tostring(L, -1));
        return 0;
    };
}
