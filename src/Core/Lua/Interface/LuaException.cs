using System;
using System.Globalization;

namespace NativeLua;

/// <summary>A Lua error on its way through managed code, back to the Lua function that called it.</summary>
public sealed class LuaException : Exception
{
    /// <summary>An error that is no text waits in the registry.</summary>
    readonly int _value = LuaDLL.LUA_NOREF;

    public LuaException(string message) : base(message) { }

    LuaException(string message, int value) : base(message) => _value = value;

    /// <summary>Takes the error from the top of the stack.</summary>
    internal static LuaException Take(nint L)
    {
        int type = LuaDLL.lua_type(L, -1);
        if (type == LuaDLL.LUA_TSTRING)
        {
            string text = LuaDLL.lua_tostring(L, -1);
            LuaDLL.lua_pop(L, 1);
            return new LuaException(text);
        }
        string value = type == LuaDLL.LUA_TNUMBER ? LuaDLL.lua_tonumber(L, -1).ToString(CultureInfo.InvariantCulture) : LuaDLL.lua_typename(L, type);
        return new LuaException($"Lua error: {value}", LuaDLL.luaL_ref(L, LuaDLL.LUA_REGISTRYINDEX));
    }

    internal void Push(nint L)
    {
        if (_value == LuaDLL.LUA_NOREF)
        {
            LuaDLL.lua_pushstring(L, Message);
            return;
        }
        LuaDLL.lua_rawgeti(L, LuaDLL.LUA_REGISTRYINDEX, _value);
        LuaDLL.luaL_unref(L, LuaDLL.LUA_REGISTRYINDEX, _value);
    }
}
