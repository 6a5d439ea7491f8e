using System.Runtime.InteropServices;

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
        using var text = new NativeText(what, stackalloc byte[NativeText.Room(what)]);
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
        ((delegate* unmanaged<nint, nint, int, int, int>)Entry(ref s_sethook, "lua_sethook"))(L, Callbacks.Pointer(func), mask, count);

    public static lua_Hook? lua_gethook(nint L) =>
        Callbacks.Hook(((delegate* unmanaged<nint, nint>)Entry(ref s_gethook, "lua_gethook"))(L));

    static string? Name(nint text) => Marshal.PtrToStringUTF8(text);
}
