/*
 * Pushes managed values onto a Lua stack through function pointers that Entry supplies for a slot
 * and an export name. Nil, numbers, booleans, light pointers and threads go over in a shortened
 * native call. Text and closures take the ordinary transition and can fail: all text overloads but
 * the nil case end in the pointer-and-length lua_pushlstring, which throws on a null result, and
 * closures are checked by status.
 */
using System;

namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_pushnil, s_pushnumber, s_pushboolean, s_pushlightuserdata, s_pushthread, s_pushinteger;

    public static void lua_pushnil(nint L) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, void>)Entry(ref s_pushnil, "lua_pushnil"))(L);
    public static void lua_pushnumber(nint L, double n) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, double, void>)Entry(ref s_pushnumber, "lua_pushnumber"))(L, n);
    /// <summary>
    /// The native parameter is a C int, so the flag is sent as 1 or 0.
    /// </summary>
    public static void lua_pushboolean(nint L, bool b) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_pushboolean, "lua_pushboolean"))(L, b ? 1 : 0);
    public static void lua_pushlightuserdata(nint L, nint p) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, nint, void>)Entry(ref s_pushlightuserdata, "lua_pushlightuserdata"))(L, p);
    /// <summary>
    /// True when L is the main thread of its state.
    /// </summary>
    public static bool lua_pushthread(nint L) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int>)Entry(ref s_pushthread, "lua_pushthread"))(L) != 0;
    public static void lua_pushinteger64(nint L, long n) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, long, void>)Entry(ref s_pushinteger, "lua_pushinteger"))(L, n);

    static nint s_pushlstring, s_pushcclosure;

    public static void lua_pushinteger(nint L, int n) => lua_pushinteger64(L, n);
    /// <summary>
    /// Widening to long keeps the value positive: 4294967295 arrives as that number, not as -1.
    /// </summary>
    public static void lua_pushunsigned(nint L, uint n) => lua_pushinteger64(L, n);

    /// <summary>Gives the address of the library's copy, which is good while Lua holds the text.</summary>
    public static nint lua_pushlstring(nint L, byte* s, nuint len)
    {
        nint copy = ((delegate* unmanaged<nint, byte*, nuint, nint>)Entry(ref s_pushlstring, "host_pushlstring"))(L, s, len);
        return copy != 0 ? copy : throw LuaException.Take(L);
    }

    /// <summary>
    /// Pinning a null or empty array gives a null pointer, and the length is then 0 whatever len
    /// says. Otherwise len must lie within the array.
    /// </summary>
    public static nint lua_pushlstring(nint L, byte[]? s, int len)
    {
        fixed (byte* bytes = s) return lua_pushlstring(L, bytes, bytes == null ? 0 : (nuint)len);
    }

    public static nint lua_pushstring(nint L, ReadOnlySpan<byte> utf8)
    {
        fixed (byte* bytes = utf8) return lua_pushlstring(L, bytes, (nuint)utf8.Length);
    }

    /// <summary>Zero-terminated text, or nil where there is none.</summary>
    public static nint lua_pushstring(nint L, byte[]? s)
    {
        if (s is { Length: > 0 })
        {
            // The text ends at the first zero, or at the array's end if there is none: 65, 66, 0,
            // 67 pushes two bytes, and a lone 0 pushes empty text, not nil.
            int end = Array.IndexOf(s, (byte)0);
            return lua_pushlstring(L, s, end >= 0 ? end : s.Length);
        }
        lua_pushnil(L);
        return 0;
    }

    /// <summary>Zeros inside the text are kept; a missing text is an empty one.</summary>
    public static nint lua_pushstring(nint L, string? s)
    {
        // The buffer need only outlive the push, because Lua keeps its own copy.
        using var text = new NativeText(s, stackalloc byte[NativeText.Room(s)]);
        return lua_pushlstring(L, text.Pointer, (nuint)text.Length);
    }

    /// <summary>The address is that of a library function, or of a managed one that never throws; see <see cref="Callbacks"/>.</summary>
    public static void lua_pushcclosure(nint L, nint fn, int n) =>
        Check(L, ((delegate* unmanaged<nint, nint, int, int>)Entry(ref s_pushcclosure, "host_pushcclosure"))(L, fn, n));

    public static void lua_pushcclosure(nint L, lua_CFunction fn, int n) => lua_pushcclosure(L, Callbacks.Pointer(fn), n);
    public static void lua_pushcfunction(nint L, lua_CFunction f) => lua_pushcclosure(L, Callbacks.Pointer(f), 0);

    /// <summary>
    /// The assignment takes the function off the stack again, so the stack ends as high as it
    /// began.
    /// </summary>
    public static void lua_register(nint L, string name, lua_CFunction f)
    {
        lua_pushcfunction(L, f);
        lua_setglobal(L, name);
    }
}
