using System.Runtime.InteropServices;
using System.Text;

namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_tolstring, s_numbertotext, s_valuetotext, s_typename, s_concat, s_compare, s_arith;

    /// <summary>The bytes stay where they are while the value is on the stack. Turns a number on the stack into its text.</summary>
    public static nint lua_tolstring(nint L, int idx, out uint len)
    {
        if (lua_type(L, idx) == LUA_TNUMBER)
        {
            Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_numbertotext, "host_numbertotext"))(L, idx));
        }
        nuint length = 0;
        nint text = ((delegate* unmanaged[SuppressGCTransition]<nint, int, nuint*, nint>)Entry(ref s_tolstring, "lua_tolstring"))(L, idx, &length);
        len = (uint)length;
        return text;
    }

    /// <summary>Empty for what is neither text nor a number. Turns a number on the stack into its text.</summary>
    public static string lua_tostring(nint L, int i)
    {
        nint text = lua_tolstring(L, i, out uint length);
        return length == 0 ? "" : Encoding.UTF8.GetString((byte*)text, (int)length);
    }

    /// <summary>Pushes the text of any value, as Lua's own tostring gives it.</summary>
    public static string luaL_tolstring(nint L, int idx, out uint len)
    {
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_valuetotext, "host_valuetotext"))(L, idx));
        nint text = lua_tolstring(L, -1, out len);
        return Encoding.UTF8.GetString((byte*)text, (int)len);
    }

    public static string lua_typename(nint L, int t) =>
        Marshal.PtrToStringUTF8(((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_typename, "lua_typename"))(L, t)) ?? "";

    public static string luaL_typename(nint L, int idx) => lua_typename(L, lua_type(L, idx));

    public static void lua_concat(nint L, int n) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_concat, "host_concat"))(L, n));

    public static bool lua_compare(nint L, int idx1, int idx2, int op)
    {
        int result = ((delegate* unmanaged<nint, int, int, int, int>)Entry(ref s_compare, "host_compare"))(L, idx1, idx2, op);
        return result >= 0 ? result != 0 : throw LuaException.Take(L);
    }

    public static void lua_arith(nint L, int op) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_arith, "host_arith"))(L, op));
}
