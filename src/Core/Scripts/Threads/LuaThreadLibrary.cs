/*
 * Gives Lua scripts their functions for waiting, thread-local values, named callbacks, exit and
 * starting further scripts. Open builds the library table, and RegisterGlobals sets the waits and
 * exit functions as globals too. Most functions first ask ThreadOf which script is calling, then
 * work on that LuaThread through the Lua stack. Arguments start at index 1, and the number
 * returned tells Lua how many results lie on top.
 */
using Engine;
using Morvek.Base;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTasker;

namespace NativeLua;

/// <summary>
/// The library "LuaThread" of the scripts. Its functions belong to the script thread that calls them. Without one they do nothing, but waits still
/// yield, and other scripts can be asked for.
/// </summary>
static class LuaThreadLibrary
{
    /// <summary>
    /// The test of wantExit keeps a second call from ending the script again, for example from an
    /// exit function, which runs on a Lua thread registered for the same script. Such a call
    /// returns without yielding.
    /// </summary>
    static readonly lua_CFunction
        s_terminate = static L => (LuaContext.Lookup(L) ?? LuaThread.Running) is { wantExit: false } thread ? thread.Terminate(L) : 0,
        s_atExit = static L =>
        {
            ThreadOf(L)?.AtExit(L);
            return 0;
        };

    static readonly luaL_Reg[] s_library =
    [
        new("GetElapsedTime", static L => Push(L, (int)(Time.deltaTime * 1000))),
        new("TlsGetValue", GetTls),
        new("TlsSetValue", SetTls),
        new("GetRunTime", static L => ThreadOf(L) is { } thread ? Push(L, thread.RunTime) : 0),
        new("GetSourceFile", GetSourceFile),
        new("GetTime", static L => Push(L, (int)(Time.realtimeSinceStartupAsDouble * 1000))),
        new("InvokeCallback", InvokeCallback),
        new("RegisterCallback", RegisterCallback),
        new("PostRunFile", static L => PostRun(L, true)),
        new("PostRunSource", static L => PostRun(L, false)),
        new("Terminate", s_terminate),
        new("AtExit", s_atExit),
    ];

    /// <summary>
    /// Lua calls this when the callback had to wait. A status of LUA_YIELD then means that it was
    /// resumed and finished normally, so it counts as success like LUA_OK.
    /// </summary>
    static readonly lua_KFunction s_callbackDone = static (L, status, _) =>
    {
        ReportUnhandled(L, status);
        lua_pushboolean(L, status is LUA_OK or LUA_YIELD);
        return 1;
    };

    public static readonly lua_CFunction Open = static L =>
    {
        // PushWaits leaves two functions above the table, the wait by time on top. The table is
        // therefore at -3 for the first setfield, which pops one value, and at -2 for the second.
        luaL_newlib(L, s_library);
        PushWaits(L);
        lua_setfield(L, -3, "WaitTime");
        lua_setfield(L, -2, "WaitFrame");
        return 1;
    };

    /// <summary>The functions that scripts find without the library's name.</summary>
    public static void RegisterGlobals(nint L)
    {
        ULogFile.Shared.instance.Log("RegisterGlobalApi");
        // The same pair as in Open: the top one, the wait by time, is popped first.
        PushWaits(L);
        lua_setglobal(L, API_SLEEP);
        lua_setglobal(L, API_YIELD);
        lua_register(L, API_ATEXIT, s_atExit);
        lua_register(L, API_EXIT, s_terminate);
    }

    /// <summary>The script that calls, also from one of its coroutines, which are Lua threads of their own.</summary>
    static LuaThread? ThreadOf(nint L) => LuaContext.Lookup(L) ?? (L == GetLuaMainThread() ? null : LuaThread.Running);

    static int Push(nint L, int value)
    {
        lua_pushinteger(L, value);
        return 1;
    }

    static int GetSourceFile(nint L)
    {
        if (ThreadOf(L) is not { } thread) return 0;
        lua_pushstring(L, thread.GetSourceFileName());
        return 1;
    }

    static int GetTls(nint L)
    {
        object? value = lua_isstring(L, 1) ? ThreadOf(L)?.TlsGetValue(lua_tostring(L, 1)) : null;
        if (value is LuaFunctor function) LuaTinker.Push(L, function);
        else LuaTinker.PushObject(L, value);
        return 1;
    }

    static int SetTls(nint L)
    {
        if (ThreadOf(L) is not { } thread || !lua_isstring(L, 1)) return 0;
        int luaType = lua_type(L, 2);
        object? value = luaType == LUA_TTABLE ? new LuaTable(L, 2, false) : LuaTinker.ReadObjectAsLuaType(L, 2);
        // Nil and a missing argument have types 0 and -1 and store null. Another value that could
        // not be read leaves the old entry in place.
        if (value != null || luaType <= LUA_TNIL) thread.Store(lua_tostring(L, 1), value, isOwn: luaType is LUA_TTABLE or LUA_TFUNCTION);
        return 0;
    }

    static int RegisterCallback(nint L)
    {
        if (ThreadOf(L) is not { } thread || !lua_isstring(L, 1)) return 0;
        // Pads a missing function with nil, which removes the callback of that name. The stack
        // goes from name, function, table to table, name, function, as rawset takes the key and
        // value from the top.
        lua_settop(L, 2);
        thread.PushLocalTable(L);
        lua_insert(L, 1);
        lua_rawset(L, 1);
        return 0;
    }

    /// <summary>The callback may wait; the caller then waits with it.</summary>
    static int InvokeCallback(nint L)
    {
        if (ThreadOf(L) is { HasLocalTable: true } thread && lua_isstring(L, 1))
        {
            thread.PushLocalTable(L);
            lua_pushvalue(L, 1);
            lua_rawget(L, -2);
            if (lua_isfunction(L, -1))
            {
                // Turns name, arguments, table, function into function, arguments. With the error
                // handler put below, a call with two arguments has four values on the stack, hence
                // the top less 2 as the argument count.
                lua_replace(L, 1);
                lua_pop(L, 1);
                lua_pushcfunction(L, LuaErrors.ReportRunTimeError);
                lua_insert(L, 1);
                return lua_pcallk(L, lua_gettop(L) - 2, 0, 1, 0, s_callbackDone);
            }
        }
        lua_pushboolean(L, false);
        return 1;
    }

    static int PostRun(nint L, bool isFile)
    {
        LuaThread? thread = ThreadOf(L);
        if ((thread?.ctx ?? GetContext()) is not { } ctx || !lua_isstring(L, 1)) return 0;
        string text = lua_tostring(L, 1);
        // Only queued here. The new script inherits the bank and environment of the caller, or has
        // no bank and the default environment without one.
        ctx.postRunInfo.Add(new PostRunInfo
        {
            fileName = isFile ? text : "",
            sourceCode = isFile ? "" : text,
            bank = thread?.bank,
            envType = thread?.envType ?? EnvType.Default,
        });
        return 0;
    }
}
