using System;
using System.IO;
using System.Text;

namespace NativeLua;

// Each gives the status; the chunk, or the message of what went wrong, is pushed.
unsafe partial class LuaDLL
{
    static nint s_Lloadbufferx;

    /// <summary>
    /// Tells whether a compiled chunk is as its maker signed it. Lua does not check them, and a crafted one breaks the process: without
    /// an answer none is loaded.
    /// </summary>
    public static Func<ReadOnlySpan<byte>, bool>? IsTrustedChunk;

    /// <summary>Text and compiled chunks.</summary>
    public static int luaL_loadfile(nint L, string filename) => luaL_loadfilex(L, filename, null);

    /// <summary>The mode names what is accepted: "b" compiled chunks, "t" text; neither means both.</summary>
    public static int luaL_loadfilex(nint L, string filename, string? mode)
    {
        byte[] bytes;
        try
        {
            bytes = File.ReadAllBytes(filename);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            lua_pushstring(L, $"cannot read {filename}: {e.Message}");
            return LUA_ERRFILE;
        }
        fixed (byte* start = bytes)
        {
            int skipped = Preamble(bytes);
            return luaL_loadbufferx(L, start + skipped, (nuint)(bytes.Length - skipped), "@" + filename, mode);
        }
    }

    /// <summary>The mark of UTF-8, and a first line for the system's shell; its end stays, for the numbers of the lines.</summary>
    static int Preamble(ReadOnlySpan<byte> file)
    {
        int start = file.StartsWith(Encoding.UTF8.Preamble) ? Encoding.UTF8.Preamble.Length : 0;
        if (!file[start..].StartsWith("#"u8)) return start;
        int line = file.IndexOf((byte)'\n');
        return line >= 0 ? line : file.Length;
    }

    /// <inheritdoc cref="luaL_loadfilex"/>
    public static int luaL_loadbufferx(nint L, byte* buff, nuint sz, string? name, string? mode)
    {
        if (sz > 0 && *buff == 0x1b && IsTrustedChunk?.Invoke(new ReadOnlySpan<byte>(buff, checked((int)sz))) != true)
        {
            lua_pushstring(L, $"{name}: the compiled chunk is not on the signed list");
            return LUA_ERRSYNTAX;
        }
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
        return luaL_loadbufferx(L, text.Pointer, (nuint)text.Length, s, "t");
    }

    public static int luaL_dofile(nint L, string filename) => Run(L, luaL_loadfile(L, filename));
    public static int luaL_dostring(nint L, string s) => Run(L, luaL_loadstring(L, s));

    static int Run(nint L, int loaded) => loaded != LUA_OK ? loaded : lua_pcall(L, 0, LUA_MULTRET, 0);
}
