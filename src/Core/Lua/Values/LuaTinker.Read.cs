using static NativeLua.LuaDLL;

namespace NativeLua;

// None of them fails or takes the value from the stack.
partial class LuaTinker
{
    public static void Read(nint L, int index, out bool value) => value = lua_toboolean(L, index);
    public static void Read(nint L, int index, out char value) => value = (char)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out byte value) => value = (byte)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out sbyte value) => value = (sbyte)lua_tointeger(L, index);
    public static void Read(nint L, int index, out short value) => value = (short)lua_tointeger(L, index);
    public static void Read(nint L, int index, out ushort value) => value = (ushort)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out int value) => value = lua_tointeger(L, index);
    public static void Read(nint L, int index, out uint value) => value = lua_tounsigned(L, index);
    public static void Read(nint L, int index, out long value) => value = lua_tointeger64(L, index);
    public static void Read(nint L, int index, out ulong value) => value = (ulong)lua_tonumber(L, index);
    public static void Read(nint L, int index, out string value) => value = lua_tostring(L, index);
    public static void Read(nint L, int index, out float value) => value = (float)lua_tonumber(L, index);
    public static void Read(nint L, int index, out double value) => value = lua_tonumber(L, index);
    public static void Read(nint L, int index, out nint value) => value = lua_touserdata(L, index);
    public static void Read(nint L, int index, out Table value) => value = new Table(L, index);
    public static void Read(nint L, int index, out LuaTable value) => value = new LuaTable(L, index, true);
}
