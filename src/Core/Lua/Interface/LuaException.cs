using System;
using System.Globalization;

namespace NativeLua;

/// <summary>A Lua error on its way through managed code, back to the Lua function that called it.</summary>
public sealed class LuaException : Exception
{
    /// <summary>None when the message is the error.</summary>
    readonly Value? _value;

    public LuaException(string message) : base(message) { }

    LuaException(string message, Value value) : base(message) => _value = value;

    /// <summary>Takes the error from the top of the stack.</summary>
    internal static LuaException Take(nint L)
    {
        int type = LuaDLL.lua_type(L, -1);
        string text = type == LuaDLL.LUA_TSTRING ? LuaDLL.lua_tostring(L, -1)
            : type == LuaDLL.LUA_TNUMBER ? LuaDLL.lua_tonumber(L, -1).ToString(CultureInfo.InvariantCulture)
            : LuaDLL.lua_typename(L, type);
        LuaException error = type == LuaDLL.LUA_TSTRING ? new LuaException(text) : new LuaException($"Lua error: {text}", new Value(L));
        LuaDLL.lua_pop(L, 1);
        return error;
    }

    internal void Push(nint L)
    {
        if (_value == null) LuaDLL.lua_pushstring(L, Message);
        else _value.Push(L);
        _value?.Dispose();
    }

    /// <summary>An error that is no text. When managed code catches it, Lua gets it back with the end of the exception.</summary>
    sealed class Value : LuaHandle
    {
        internal Value(nint L) : base(L) => Bind(-1, false);
    }
}
