using System;

namespace NativeLua;

// Each gives the status; the chunk, or the message of what went wrong, is pushed.
unsafe partial class LuaDLL
{
    static nint s_Lloadbufferx, s_loadfilex;

    /// <summary>Text and compiled chunks.</summary>
    public static int luaL_loadfile(nint L, string filename) => luaL_loadfilex(L, filename, null);

    /// <summary>The mode names what is accepted: "b" compiled chunks, "t" text; neither means both.</summary>
    public static int luaL_loadfilex(nint L, string filename, string? mode)
    {
        if (mode == "") mode = null;
        using var path = new NativeText(filename, stackalloc byte[NativeText.Room(filename)]);
        using var kinds = new NativeText(mode, stackalloc byte[NativeText.Room(mode)]);
        return ((delegate* unmanaged<nint, byte*, byte*, int>)Entry(ref s_loadfilex, "host_loadfilex"))(L, path.Pointer, kinds.Pointer);
    }

    /// <inheritdoc cref="luaL_loadfilex"/>
    public static int luaL_loadbufferx(nint L, byte* buff, nuint sz, string? name, string? mode)
    {
        if (mode == "") mode = null;
        using var title = new NativeText(name, stackalloc byte[NativeText.Room(name)]);
        using var kinds = new NativeText(mode, stackalloc byte[NativeText.Room(mode)]);
        return ((delegate* unmanaged<nint, byte*, nuint, byte*, byte*, int>)Entry(ref s_Lloadbufferx, "luaL_loadbufferx"))(
            L, buff, sz, title.Pointer, kinds.Pointer);
    }

    /// <inheritdoc cref="luaL_loadfilex"/>
    public static int luaL_loadbufferx(nint L, byte[] buff, int sz, string? name, string? mode)
    {
        fixed (byte* bytes = buff) return luaL_loadbufferx(L, bytes, (nuint)sz, name, mode);
    }

    public static int luaL_loadbuffer(nint L, byte[] buff, int sz, string? name, string? mode = null) =>
        luaL_loadbufferx(L, buff, sz, name, mode);

    /// <summary>The text itself names the chunk.</summary>
    public static int luaL_loadstring(nint L, string s)
    {
        ArgumentNullException.ThrowIfNull(s);
        using var text = new NativeText(s, stackalloc byte[NativeText.Room(s)]);
        return ((delegate* unmanaged<nint, byte*, nuint, byte*, byte*, int>)Entry(ref s_Lloadbufferx, "luaL_loadbufferx"))(
            L, text.Pointer, (nuint)text.Length, text.Pointer, null);
    }

    public static int luaL_dofile(nint L, string filename) => Run(L, luaL_loadfile(L, filename));
    public static int luaL_dostring(nint L, string s) => Run(L, luaL_loadstring(L, s));

    static int Run(nint L, int loaded) => loaded != LUA_OK ? loaded : lua_pcall(L, 0, LUA_MULTRET, 0);
}
