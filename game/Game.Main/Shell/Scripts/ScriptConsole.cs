/*
 * Compiles one console line on the main Lua thread, runs it there and returns its results, or the
 * error message, as text joined by commas.
 */
using System.Linq;
using Engine;
using NativeLua;
using static NativeLua.LuaDLL;

namespace PlumeLua;

/// <summary>Lets whoever has the console talk to the running scripts.</summary>
public static class ScriptConsole
{
    [ConsoleMethod("lua", "Runs a line of Lua and shows what it gives", TakesLine = true)]
    public static string Run(string line)
    {
        nint L = LuaTasker.GetLuaMainThread();
        if (L == 0) return "The scripts are not running";
        int top = lua_gettop(L);
        try
        {
            // Tried as an expression first, so "1 + 1" shows 2; a statement such as "x = 1" fails
            // here and is compiled as it stands.
            int status = luaL_loadstring(L, "return " + line);
            if (status != LUA_OK) status = luaL_loadstring(L, line);
            // The slot of the chunk or of its compile error; results or a runtime error take the
            // chunk's place, so reading starts here.
            int first = lua_gettop(L);
            if (status == LUA_OK) lua_pcall(L, 0, LUA_MULTRET, 0);
            return string.Join(", ", Enumerable.Range(first, lua_gettop(L) - first + 1).Select(i => luaL_tolstring(L, i, out _)));
        }
        finally
        {
            lua_settop(L, top);
        }
    }
}
