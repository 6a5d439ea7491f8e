using System;
using System.Text;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

// What scripts print and how their errors are reported.
partial class LuaTinker
{
    /// <summary>Takes the place of Lua's print, whose output nobody would see.</summary>
    public static readonly lua_CFunction luaB_print = static L =>
    {
        int count = lua_gettop(L);
        StringBuilder? text = StringBuilderPool.Alloc();
        try
        {
            lua_getglobal(L, "tostring");
            for (int i = 1; i <= count; i++)
            {
                lua_pushvalue(L, -1);
                lua_pushvalue(L, i);
                lua_call(L, 1, 1);
                if (!lua_isstring(L, -1)) return luaL_error(L, "'tostring' must return a string to 'print'", []);
                if (i > 1) text.Append('\t');
                text.Append(lua_tostring(L, -1));
                lua_pop(L, 1);
            }
            Print(text.ToString());
            return 0;
        }
        catch (Exception e) when (e is not LuaException)
        {
            return luaL_error(L, "host exception: {0},stack:{1}", e.Message, e.StackTrace);
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    };

    /// <summary>A table with room for so many elements and fields.</summary>
    public static readonly lua_CFunction luaB_createtable = static L =>
    {
        lua_createtable(L, Math.Max(0, luaL_optinteger(L, 1, 0)), Math.Max(0, luaL_optinteger(L, 2, 0)));
        return 1;
    };

    public static readonly lua_CFunction panic = static L =>
    {
        LogError(lua_tostring(L, -1));
        return 0;
    };

    /// <summary>Logs the message on top of the stack.</summary>
    public static readonly lua_CFunction ReportCompileError = static L =>
    {
        string message = lua_tostring(L, -1);
        if (message != "") LogError("Compile error: {0}\n", message);
        return 0;
    };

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

    public static readonly lua_CFunction OnError = static L =>
    {
        Print(lua_tostring(L, -1));
        CallStack(L);
        return 0;
    };

    public static void CallStack(nint L, int n = 0) => Print(GetCallStackInfo(L, n));

    public static string GetCallStackInfo(nint L, int n = 0)
    {
        int top = lua_gettop(L);
        luaL_traceback(L, L, null, 0);
        string text = lua_tostring(L, -1);
        lua_settop(L, top);
        return text;
    }

    /// <summary>
    /// Reports the error of a script thread that has failed. Its stack still shows where; the report is made on another thread,
    /// as nothing runs on a failed one.
    /// </summary>
    internal static void ReportThreadError(nint reporter, nint failed)
    {
        int top = lua_gettop(reporter);
        lua_checkstack(reporter, 4);
        try
        {
            lua_xmove(failed, reporter, 1);
            string error = luaL_tolstring(reporter, -1, out _);
            luaL_traceback(reporter, failed, error, 0);
            LogError(lua_tostring(reporter, -1));
        }
        catch (LuaException e)
        {
            LogError(e.Message);   // from the error's own __tostring
        }
        finally
        {
            lua_settop(reporter, top);
        }
    }

    public static void Print(string? s) => UDebug.Print(s);
    public static void Print(string? format, params object?[]? args) => UDebug.Print(format, args);

    // Kept for callers; they have no effect.
    public static void Log(string? format, params object?[]? args) { }
    public static void Assert(bool cond, string? msg = null) { }
}
