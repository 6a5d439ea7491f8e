/*
 * Moves values between the Lua stack and a static type T, with short ways for the commonest types.
 * ReadArgument takes the short way only if the Lua type matches T exactly, and leaves the rest to
 * ReadObjectAsType and Cast. PushResult does the same in the other direction, with PushObject for
 * the rest. Registered hooks keep their precedence in both.
 */
using System;
using System.Globalization;
using System.Runtime.CompilerServices;
using static NativeLua.LuaDLL;

namespace NativeLua;

// The rules are those of ReadObjectAsType and PushObject. What scripts pass most needs no box here.
partial class LuaTinker
{
    internal static T? ReadArgument<T>(nint L, int index)
    {
        int luaType = ToValue(L, index, out double number);
        if (luaType == LUA_TNUMBER && (typeof(T) == typeof(int) || typeof(T) == typeof(float) || typeof(T) == typeof(double))
            || luaType == LUA_TBOOLEAN && typeof(T) == typeof(bool)
            || luaType == LUA_TSTRING && typeof(T) == typeof(string))
        {
            // Asked here because the short way does not reach ReadObjectAsType, which asks the
            // hooks itself.
            if (Hooks.FP_ReadObject.Count > 0 && Hooks.Read(L, index, luaType, typeof(T)) is { } read) return Cast<T>(read);
            // The fraction is cut off: 3.9 becomes 3.
            if (typeof(T) == typeof(int)) return (T)(object)(int)number;
            if (typeof(T) == typeof(float)) return (T)(object)(float)number;
            if (typeof(T) == typeof(double)) return (T)(object)number;
            if (typeof(T) == typeof(bool)) return (T)(object)(number != 0);
            return (T)(object)lua_tostring(L, index);
        }
        // A string "12" for an int comes here and is converted to 12. What gives null becomes the
        // default of T, such as 0.
        return ReadObjectAsType(L, typeof(T), index) is { } value ? Cast<T>(value) : default;
    }

    /// <summary>Numbers of the smaller types are objects in Lua, and fit members of the greater ones.</summary>
    static T Cast<T>(object value) =>
        value is T || !typeof(T).IsPrimitive ? (T)value : (T)Convert.ChangeType(value, typeof(T), CultureInfo.InvariantCulture);

    internal static void PushResult<T>(nint L, T value)
    {
        // Any hook may claim any type, so with one registered even an int must go through
        // PushObject.
        if (Hooks.FP_PushObject.Count > 0) PushObject(L, value);
        else if (typeof(T) == typeof(int)) lua_pushinteger(L, Unsafe.As<T, int>(ref value));
        else if (typeof(T) == typeof(bool)) lua_pushboolean(L, Unsafe.As<T, bool>(ref value));
        else if (typeof(T) == typeof(float)) lua_pushnumber(L, Unsafe.As<T, float>(ref value));
        else if (typeof(T) == typeof(double)) lua_pushnumber(L, Unsafe.As<T, double>(ref value));
        else PushObject(L, value);
    }
}
