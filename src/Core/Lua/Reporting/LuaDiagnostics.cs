/*
 * Turns the contents of a Lua stack, the position of a script and the chain of calls into text,
 * which is printed or handed back. DumpStack copies one value after another to the top, where
 * Describe and Address read it. Methods that push something to get their text bring the stack back
 * to its former height. GetStackTop and SetStackTop also work without a state, through Given.
 */
using System.Globalization;
using System.Text;
using Morvek.Base;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>Shows people what lies on the stack of a Lua state.</summary>
static class LuaDiagnostics
{
    /// <summary>Without a state, of the scheduler's main thread.</summary>
    public static int GetStackTop(nint L = 0) => Given(L) is var state and not 0 ? lua_gettop(state) : 0;

    /// <inheritdoc cref="GetStackTop"/>
    public static void SetStackTop(int top, nint L = 0)
    {
        // Given can still yield 0; then nothing is set.
        if (Given(L) is var state and not 0) lua_settop(state, top);
    }

    static nint Given(nint L) => L != 0 ? L : LuaTasker.GetLuaMainThread();

    /// <summary>One line for each value, the top one first.</summary>
    public static string DumpStack(nint L, bool print)
    {
        StringBuilder? text = StringBuilderPool.Alloc();
        int top = lua_gettop(L);
        text.Append(CultureInfo.InvariantCulture, $"LuaDumpStack: size = {top}\n\n");
        // One free slot is enough for a stack of any height, as each turn drops its copy before
        // the next.
        lua_checkstack(L, 1);
        for (int i = top; i > 0; i--)
        {
            // On a copy: reading a number as text changes it.
            lua_pushvalue(L, i);
            // With 5 below "a" the lines are "[2] = String, a" and "[1] = Number: 5". A type that
            // Describe does not know gets no line.
            if (Describe(L) is { } value) text.Append(CultureInfo.InvariantCulture, $"[{i}] = {value}\n");
            lua_settop(L, top);
        }
        string dump = text.ToString();
        // The builder goes back to the pool only after its text was taken.
        StringBuilderPool.Free(ref text);
        if (print) Print(dump);
        return dump;
    }

    static string? Describe(nint L) => lua_type(L, -1) switch
    {
        LUA_TNIL => "nil",
        LUA_TBOOLEAN => "Boolean: " + lua_toboolean(L, -1),
        LUA_TNUMBER => "Number: " + lua_tonumber(L, -1).ToString(CultureInfo.InvariantCulture),
        LUA_TSTRING => "String, " + lua_tostring(L, -1),
        LUA_TLIGHTUSERDATA => Address(L, "LightUserData"),
        LUA_TTABLE => Address(L, "Table"),
        LUA_TFUNCTION => Address(L, "Function"),
        LUA_TUSERDATA => Address(L, "UserData"),
        LUA_TTHREAD => Address(L, "Thread"),
        _ => null,
    };

    /// <summary>
    /// At least eight hex digits: 0x1a2b is shown as 0x00001a2b.
    /// </summary>
    static string Address(nint L, string kind) => $"{kind}: 0x{lua_topointer(L, -1):x8}";

    /// <summary>Where the script is that called the function at work: "Butterfly.lua:16: ".</summary>
    internal static string Place(nint L)
    {
        // Level 1 is the function that called the running one; the position is pushed as a string.
        luaL_where(L, 1);
        string place = lua_tostring(L, -1);
        lua_pop(L, 1);
        // "scripts/Butterfly.lua:16: " loses its folders. Without a slash LastIndexOf gives -1, so
        // the text is kept from 0. A place that starts with '[' is no path and may hold slashes of
        // its own.
        return place.StartsWith('[') ? place : place[(place.LastIndexOf('/') + 1)..];
    }

    public static void PrintLuaStackTop(nint L)
    {
        int top = lua_gettop(L);
        Print("Lua current stack size: {0}", top);
        // On an empty stack, index -1 would point at no value.
        if (top == 0) return;
        lua_pushvalue(L, -1);
        Print("Top value: {0} with type {1}", lua_tostring(L, -1), luaL_typename(L, -1));
        lua_settop(L, top);
    }

    public static void CallStack(nint L, int n = 0) => Print(GetCallStackInfo(L, n));

    public static string GetCallStackInfo(nint L, int n = 0)
    {
        int top = lua_gettop(L);
        // Pushes the traceback as one string, from level 0, the running function itself.
        luaL_traceback(L, L, null, 0);
        string text = lua_tostring(L, -1);
        lua_settop(L, top);
        return text;
    }
}
