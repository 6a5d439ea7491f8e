using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;

namespace NativeLua;

// Loading of chunks and libraries. The load functions return the status, and push the chunk or a message of what went wrong.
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
            int skipped = ShellLine(bytes);
            return luaL_loadbufferx(L, start + skipped, (nuint)(bytes.Length - skipped), "@" + filename, mode);
        }
    }

    /// <summary>The length of a first line for the system's shell; 0 without one. Its end belongs to the script, for the numbers of the lines.</summary>
    static int ShellLine(ReadOnlySpan<byte> file)
    {
        if (!file[MarkLength(file)..].StartsWith("#"u8)) return 0;
        int end = file.IndexOf((byte)'\n');
        return end >= 0 ? end : file.Length;
    }

    /// <summary>Some editors begin a file with a mark that tells its encoding. Lua would take it for a part of the script.</summary>
    static int MarkLength(ReadOnlySpan<byte> text) => text.StartsWith(Encoding.UTF8.Preamble) ? Encoding.UTF8.Preamble.Length : 0;

    /// <inheritdoc cref="luaL_loadfilex"/>
    public static int luaL_loadbufferx(nint L, byte* buff, nuint sz, string? name, string? mode)
    {
        int mark = MarkLength(new ReadOnlySpan<byte>(buff, checked((int)sz)));
        buff += mark;
        sz -= (nuint)mark;
        if (sz > 0 && *buff == 0x1b && IsTrustedChunk?.Invoke(new ReadOnlySpan<byte>(buff, (int)sz)) != true)
        {
            lua_pushstring(L, $"{name}: the compiled chunk is not on the signed list");
            return LUA_ERRSYNTAX;
        }
        if (mode == "") mode = null;
        using var title = new Utf8Argument(name, stackalloc byte[Utf8Argument.Room(name)]);
        using var kinds = new Utf8Argument(mode, stackalloc byte[Utf8Argument.Room(mode)]);
        return ((delegate* unmanaged<nint, byte*, nuint, byte*, byte*, int>)Entry(ref s_Lloadbufferx, "host_load"))(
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
        using var text = new Utf8Argument(s, stackalloc byte[Utf8Argument.Room(s)]);
        return luaL_loadbufferx(L, text.Pointer, (nuint)text.Length, s, "t");
    }

    public static int luaL_dofile(nint L, string filename) => Run(L, luaL_loadfile(L, filename));
    public static int luaL_dostring(nint L, string s) => Run(L, luaL_loadstring(L, s));

    static int Run(nint L, int loaded) => loaded != LUA_OK ? loaded : lua_pcall(L, 0, LUA_MULTRET, 0);

    // Lua's own libraries one by one; each leaves its table on the stack.

    static nint s_openbase, s_opencoroutine, s_opentable, s_openio, s_openos, s_openstring, s_openbit32, s_openmath, s_opendebug, s_openpackage;

    public static int luaopen_base(nint L) => Open(L, Entry(ref s_openbase, "luaopen_base"));
    public static int luaopen_coroutine(nint L) => Open(L, Entry(ref s_opencoroutine, "luaopen_coroutine"));
    public static int luaopen_table(nint L) => Open(L, Entry(ref s_opentable, "luaopen_table"));
    public static int luaopen_io(nint L) => Open(L, Entry(ref s_openio, "luaopen_io"));
    public static int luaopen_os(nint L) => Open(L, Entry(ref s_openos, "luaopen_os"));
    public static int luaopen_string(nint L) => Open(L, Entry(ref s_openstring, "luaopen_string"));
    public static int luaopen_bit32(nint L) => Open(L, Entry(ref s_openbit32, "luaopen_bit32"));
    public static int luaopen_math(nint L) => Open(L, Entry(ref s_openmath, "luaopen_math"));
    public static int luaopen_debug(nint L) => Open(L, Entry(ref s_opendebug, "luaopen_debug"));
    public static int luaopen_package(nint L) => Open(L, Entry(ref s_openpackage, "luaopen_package"));

    static int Open(nint L, nint function)
    {
        lua_pushcclosure(L, function, 0);
        Check(L, ProtectedCall(L, 0, 1, 0));
        return 1;
    }

    public static void luaL_checkversion(nint L) => luaL_checkversion_(L, LUA_VERSION_NUM);

    public static void luaL_checkversion_(nint L, double ver)
    {
        int version = lua_version(L);
        if (version != ver) luaL_error(L, "version mismatch: app. needs Lua {0}, core provides {1}", ver, version);
    }

    /// <summary>What a script thread wanted in its last step.</summary>
    [StructLayout(LayoutKind.Sequential)]
    internal struct ScriptWait
    {
        public int Frames, Milliseconds;
        /// <summary>Not 0: it waits where managed code can call a function inside it.</summary>
        public int TakesCalls;
    }

    static nint s_pushwaits, s_resumescript, s_showglobals;

    /// <summary>Gives the table on top of the stack a metatable, with which the globals are found where it has no value of its own.</summary>
    internal static void ShowGlobals(nint L) => ((delegate* unmanaged<nint, void>)Entry(ref s_showglobals, "host_showglobals"))(L);

    /// <summary>Pushes the functions that wait for frames and for time.</summary>
    internal static void PushWaits(nint L) => ((delegate* unmanaged<nint, void>)Entry(ref s_pushwaits, "host_pushwaits"))(L);

    /// <summary>Resumes a script. If a function is given, it runs inside the script, which then goes on waiting; it must not throw.</summary>
    internal static int ResumeScript(nint L, nint from, int arguments, out ScriptWait wait, delegate* unmanaged<nint, int> call = null)
    {
        ScriptWait wanted = default;
        int status = ((delegate* unmanaged<nint, nint, int, ScriptWait*, delegate* unmanaged<nint, int>, int>)Entry(ref s_resumescript, "host_resumescript"))(
            L, from, arguments, &wanted, call);
        wait = wanted;
        return status;
    }

    static nint s_stopscript;

    /// <summary>Whether what runs on that thread waits for good as soon as it goes on.</summary>
    internal static void SetStopped(nint L, bool isStopped) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_stopscript, "host_stopscript"))(L, isStopped ? 1 : 0);

    static nint s_Lref, s_Lunref, s_Lopenlibs, s_traceback;

    public static int luaL_ref(nint L, int t) => ((delegate* unmanaged<nint, int, int>)Entry(ref s_Lref, "luaL_ref"))(L, t);
    public static void luaL_unref(nint L, int t, int @ref) =>
        ((delegate* unmanaged<nint, int, int, void>)Entry(ref s_Lunref, "luaL_unref"))(L, t, @ref);

    /// <summary>Lua's own libraries, without what lets a script out of the machine or breaks it.</summary>
    public static void luaL_openlibs(nint L)
    {
        lua_pushcclosure(L, Entry(ref s_Lopenlibs, "host_openlibs"), 0);
        Check(L, ProtectedCall(L, 0, 0, 0));
    }

    public static void luaL_newlibtable(nint L, int size) => lua_createtable(L, 0, size - 1);

    public static void luaL_newlib(nint L, luaL_Reg[] regs)
    {
        luaL_newlibtable(L, regs.Length);
        luaL_setfuncs(L, regs, 0);
    }

    /// <summary>Puts the functions into the table below the upvalues, which they share and which leave the stack.</summary>
    public static void luaL_setfuncs(nint L, luaL_Reg[]? regs, int nup)
    {
        foreach (luaL_Reg entry in regs ?? [])
        {
            if (entry.name == null) break;
            for (int i = 0; i < nup; i++) lua_pushvalue(L, -nup);
            lua_pushcclosure(L, entry.func, nup);
            lua_setfield(L, -nup - 2, entry.name);
        }
        lua_pop(L, nup);
    }

    /// <summary>Opens a module, enters it among the loaded ones, makes it a global if wanted and leaves it on the stack.</summary>
    public static void luaL_requiref(nint L, string modname, lua_CFunction openf, bool glb)
    {
        lua_pushcfunction(L, openf);
        lua_pushstring(L, modname);
        lua_call(L, 1, 1);
        luaL_getsubtable(L, LUA_REGISTRYINDEX, "_LOADED");
        lua_pushvalue(L, -2);
        lua_setfield(L, -2, modname);
        lua_pop(L, 1);
        if (!glb) return;
        lua_pushvalue(L, -1);
        lua_setglobal(L, modname);
    }

    /// <summary>Pushes the table in that field, and makes one where there is none: the result is false then.</summary>
    public static bool luaL_getsubtable(nint L, int idx, string name)
    {
        lua_getfield(L, idx, name);
        if (lua_istable(L, -1)) return true;
        lua_pop(L, 1);
        idx = lua_absindex(L, idx);
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_setfield(L, idx, name);
        return false;
    }

    /// <summary>Pushes the traceback of the thread L1 behind the message.</summary>
    public static void luaL_traceback(nint L, nint L1, string? msg, int level)
    {
        using var text = new Utf8Argument(msg, stackalloc byte[Utf8Argument.Room(msg)]);
        ((delegate* unmanaged<nint, nint, byte*, int, void>)Entry(ref s_traceback, "host_traceback"))(L, L1, text.Pointer, level);
    }
}
