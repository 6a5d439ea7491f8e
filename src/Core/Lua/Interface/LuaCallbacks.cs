using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Native addresses of managed functions. They stay good for the life of the process, as Lua may keep a function anywhere: hand
/// over delegates that are made once, not at every call.
/// </summary>
static class LuaCallbacks
{
    /// <summary>Tells the library that the error lies on top of the stack.</summary>
    const int Error = -1;

    static readonly Dictionary<Delegate, nint> s_pointers = new(ReferenceEqualityComparer.Instance);
    static readonly Dictionary<nint, Delegate> s_functions = [];
    static readonly List<Delegate> s_guards = [];

    internal static nint Pointer(lua_CFunction function) =>
        s_pointers.TryGetValue(function, out nint pointer) ? pointer : Add(function, Guard(function));

    internal static nint Pointer(lua_KFunction? function) =>
        function == null ? 0 : s_pointers.TryGetValue(function, out nint pointer) ? pointer : Add(function, Guard(function));

    internal static nint Pointer(lua_Hook? function) =>
        function == null ? 0 : s_pointers.TryGetValue(function, out nint pointer) ? pointer : Add(function, Guard(function));

    static lua_CFunction Guard(lua_CFunction function) => L =>
    {
        APICrossCounter.lua2host_call++;
        try
        {
            return function(L);
        }
        catch (Exception e)
        {
            return Raise(L, e);
        }
    };

    static lua_KFunction Guard(lua_KFunction function) => (L, status, ctx) =>
    {
        try
        {
            return function(L, status, ctx);
        }
        catch (Exception e)
        {
            return Raise(L, e);
        }
    };

    static lua_Hook Guard(lua_Hook function) => (L, ar) =>
    {
        try
        {
            function(L, ar);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    };

    /// <summary>A function of the library itself is called through Lua, which catches its errors.</summary>
    internal static lua_CFunction Function(nint pointer)
    {
        if (s_functions.TryGetValue(pointer, out Delegate? known)) return (lua_CFunction)known;
        lua_CFunction function = L =>
        {
            int arguments = lua_gettop(L);
            lua_pushcclosure(L, pointer, 0);
            lua_insert(L, 1);
            lua_call(L, arguments, LUA_MULTRET);
            return lua_gettop(L);
        };
        s_functions[pointer] = function;
        s_pointers[function] = pointer;
        return function;
    }

    internal static lua_Hook? Hook(nint pointer) =>
        pointer == 0 ? null
        : s_functions.TryGetValue(pointer, out Delegate? known) ? (lua_Hook)known
        : Marshal.GetDelegateForFunctionPointer<lua_Hook>(pointer);

    static nint Add(Delegate function, Delegate guard)
    {
        nint pointer = Marshal.GetFunctionPointerForDelegate(guard);
        s_guards.Add(guard);
        s_functions[pointer] = function;
        return s_pointers[function] = pointer;
    }

    /// <summary>What a function that Lua called gives back after an exception. One that is no Lua error is logged, with its stack.</summary>
    internal static int Raise(nint L, Exception e)
    {
        try
        {
            if (e is LuaException error)
            {
                error.Push(L);
                return Error;
            }
            ULogFile.Shared.instance.LogException(e);
            lua_pushstring(L, $"{e.GetType().Name}: {e.Message}");
        }
        catch (LuaException)
        {
            lua_pushnil(L);   // Lua has no room left for a text
        }
        return Error;
    }
}
