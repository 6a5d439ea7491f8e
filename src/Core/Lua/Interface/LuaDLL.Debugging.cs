using System;
using System.Buffers;
using System.Runtime.InteropServices;
using Morvek.Base;

namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_getstack, s_getinfo, s_getlocal, s_setlocal, s_getupvalue, s_setupvalue, s_upvalueid, s_upvaluejoin, s_sethook, s_gethook;

    public static bool lua_getstack(nint L, int level, ref lua_Debug ar)
    {
        fixed (lua_Debug* record = &ar)
        {
            return ((delegate* unmanaged<nint, int, lua_Debug*, int>)Entry(ref s_getstack, "lua_getstack"))(L, level, record) != 0;
        }
    }

    public static int lua_getinfo(nint L, string what, ref lua_Debug ar)
    {
        using var text = new Utf8Argument(what, stackalloc byte[Utf8Argument.Room(what)]);
        fixed (lua_Debug* record = &ar)
        {
            return ((delegate* unmanaged<nint, byte*, lua_Debug*, int>)Entry(ref s_getinfo, "lua_getinfo"))(L, text.Pointer, record);
        }
    }

    public static string? lua_getlocal(nint L, ref lua_Debug ar, int n)
    {
        fixed (lua_Debug* record = &ar)
        {
            return Name(((delegate* unmanaged<nint, lua_Debug*, int, nint>)Entry(ref s_getlocal, "lua_getlocal"))(L, record, n));
        }
    }

    public static string? lua_setlocal(nint L, ref lua_Debug ar, int n)
    {
        fixed (lua_Debug* record = &ar)
        {
            return Name(((delegate* unmanaged<nint, lua_Debug*, int, nint>)Entry(ref s_setlocal, "lua_setlocal"))(L, record, n));
        }
    }

    /// <summary>Pushes the value and gives its name, "" in a native function; null: there is none and nothing is pushed.</summary>
    public static string? lua_getupvalue(nint L, int funcindex, int n) =>
        Name(((delegate* unmanaged<nint, int, int, nint>)Entry(ref s_getupvalue, "lua_getupvalue"))(L, funcindex, n));

    /// <summary>Takes the value from the stack; "": there is no such upvalue and the value stays.</summary>
    public static string lua_setupvalue(nint L, int funcindex, int n) =>
        Name(((delegate* unmanaged<nint, int, int, nint>)Entry(ref s_setupvalue, "lua_setupvalue"))(L, funcindex, n)) ?? "";

    public static nint lua_upvalueid(nint L, int fidx, int n) =>
        ((delegate* unmanaged<nint, int, int, nint>)Entry(ref s_upvalueid, "lua_upvalueid"))(L, fidx, n);

    public static void lua_upvaluejoin(nint L, int fidx1, int n1, int fidx2, int n2) =>
        ((delegate* unmanaged<nint, int, int, int, int, void>)Entry(ref s_upvaluejoin, "lua_upvaluejoin"))(L, fidx1, n1, fidx2, n2);

    public static int lua_sethook(nint L, lua_Hook? func, int mask, int count) =>
        ((delegate* unmanaged<nint, nint, int, int, int>)Entry(ref s_sethook, "lua_sethook"))(L, LuaCallbacks.Pointer(func), mask, count);

    public static lua_Hook? lua_gethook(nint L) =>
        LuaCallbacks.Hook(((delegate* unmanaged<nint, nint>)Entry(ref s_gethook, "lua_gethook"))(L));

    static string? Name(nint text) => Marshal.PtrToStringUTF8(text);

    // For modules that bring their own readers, writers, allocators and files.

    static nint s_dump, s_getallocf, s_setallocf;

    /// <summary>Compiles what the reader gives, up to its first empty block.</summary>
    public static int lua_load(nint L, lua_Reader reader, nint dt, string? chunkname, string? mode)
    {
        var chunk = new ArrayBufferWriter<byte>();
        while (reader(L, dt, out nuint size) is var block and not 0 && size > 0) chunk.Write(new ReadOnlySpan<byte>((void*)block, checked((int)size)));
        fixed (byte* bytes = chunk.WrittenSpan) return luaL_loadbufferx(L, bytes, (nuint)chunk.WrittenCount, chunkname ?? "?", mode);
    }

    /// <summary>Hands the compiled form of the function on top to the writer, until that gives something else than 0.</summary>
    public static int lua_dump(nint L, lua_Writer writer, nint data)
    {
        lua_Writer guarded = (L, p, size, ud) =>
        {
            try
            {
                return writer(L, p, size, ud);
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
                return 1;
            }
        };
        int result = ((delegate* unmanaged<nint, nint, nint, int>)Entry(ref s_dump, "lua_dump"))(
            L, Marshal.GetFunctionPointerForDelegate(guarded), data);
        GC.KeepAlive(guarded);
        return result;
    }

    public static lua_Alloc lua_getallocf(nint L, out nint ud)
    {
        fixed (nint* data = &ud)
        {
            return Marshal.GetDelegateForFunctionPointer<lua_Alloc>(
                ((delegate* unmanaged<nint, nint*, nint>)Entry(ref s_getallocf, "lua_getallocf"))(L, data));
        }
    }

    /// <summary>The function must live as long as the state.</summary>
    public static void lua_setallocf(nint L, lua_Alloc f, nint ud) =>
        ((delegate* unmanaged<nint, nint, nint, void>)Entry(ref s_setallocf, "lua_setallocf"))(L, Marshal.GetFunctionPointerForDelegate(f), ud);

    /// <summary>Pushes the text with every part replaced.</summary>
    public static string luaL_gsub(nint L, string s, string p, string r)
    {
        string text = s.Replace(p, r, StringComparison.Ordinal);
        lua_pushstring(L, text);
        return text;
    }

    /// <summary>What a function on files returns: true, or nil with the system's last error.</summary>
    public static int luaL_fileresult(nint L, bool stat, string? fname)
    {
        int error = Marshal.GetLastSystemError();
        if (stat)
        {
            lua_pushboolean(L, true);
            return 1;
        }
        string message = Marshal.GetPInvokeErrorMessage(error);
        lua_pushnil(L);
        lua_pushstring(L, fname == null ? message : $"{fname}: {message}");
        lua_pushinteger(L, error);
        return 3;
    }

    /// <summary>What a function that ran a process returns, from the status that the system gave.</summary>
    public static int luaL_execresult(nint L, int stat)
    {
        if (stat == -1) return luaL_fileresult(L, false, null);
        int signal = stat & 0x7f;
        if (stat == 0) lua_pushboolean(L, true);
        else lua_pushnil(L);
        lua_pushstring(L, signal == 0 ? "exit" : "signal");
        lua_pushinteger(L, signal == 0 ? stat >> 8 & 0xff : signal);
        return 3;
    }
}
