/*
 * Forwards stack, table, test, conversion and push operations to the LuaDLL functions, passing on
 * the pointer L held by this value. The methods are readonly because they change the Lua stack
 * behind L and not the struct, so copies of the value act on the same stack. Errors thrown by
 * LuaDLL pass through unchanged.
 */
using static NativeLua.LuaDLL;

namespace NativeLua;

partial struct NLuaState
{
    public readonly int GetTop() => lua_gettop(L);
    public readonly void SetTop(int idx) => lua_settop(L, idx);
    /// <summary>
    /// Becomes lua_settop with -n - 1, so Pop(1) sets the top to -2 and Pop(0) changes nothing.
    /// </summary>
    public readonly void Pop(int n) => lua_pop(L, n);
    public readonly void Remove(int idx) => lua_remove(L, idx);
    public readonly void PushValue(int idx) => lua_pushvalue(L, idx);
    /// <summary>
    /// Subtracts i from LUA_REGISTRYINDEX, which is -1001000, so upvalue 1 has index -1001001.
    /// Count from 1; 0 would name the registry.
    /// </summary>
    public readonly int UpvalueIndex(int i) => lua_upvalueindex(i);

    public readonly void GetGlobal(string name) => lua_getglobal(L, name);
    public readonly void GetField(int idx, string k) => lua_getfield(L, idx, k);
    public readonly void SetField(int idx, string k) => lua_setfield(L, idx, k);
    public readonly void RawGet(int idx) => lua_rawget(L, idx);
    public readonly void RawGetI(int idx, int n) => lua_rawgeti(L, idx, n);
    public readonly void RawSetI(int idx, int n) => lua_rawseti(L, idx, n);
    public readonly void SetTable(int idx) => lua_settable(L, idx);
    public readonly void NewTable() => lua_newtable(L);
    public readonly int RawLen(int idx) => (int)lua_rawlen(L, idx);
    /// <summary>
    /// Pops a key and pushes the next key and its value, or pushes nothing at the end. Start with
    /// nil, and pop only the value between rounds.
    /// </summary>
    public readonly bool Next(int idx) => lua_next(L, idx);
    public readonly void GetMetaTable(int objIndex) => lua_getmetatable(L, objIndex);
    public readonly void SetMetaTable(int objIndex) => lua_setmetatable(L, objIndex);
    public readonly string? GetUpvalue(int f, int n) => lua_getupvalue(L, f, n);
    public readonly string SetUpvalue(int f, int n) => lua_setupvalue(L, f, n);

    public readonly int Type(int idx) => lua_type(L, idx);
    public readonly bool IsTable(int idx) => lua_istable(L, idx);
    public readonly bool IsString(int idx) => lua_isstring(L, idx);
    public readonly bool IsNil(int idx) => lua_isnil(L, idx);
    public readonly bool IsFunction(int n) => lua_isfunction(L, n);

    public readonly int ToInteger(int idx) => lua_tointeger(L, idx);
    public readonly long ToInteger64(int idx) => lua_tointeger64(L, idx);
    public readonly double ToNumber(int idx) => lua_tonumber(L, idx);
    /// <summary>
    /// Changes a number on the stack into text; during Next, call it on a copy of the key made with
    /// PushValue.
    /// </summary>
    public readonly string ToString(int idx) => lua_tostring(L, idx);
    public readonly bool ToBoolean(int idx) => lua_toboolean(L, idx);
    public readonly NLuaState ToThread(int idx) => lua_tothread(L, idx);
    public readonly nint ToObject(int idx) => lua_topointer(L, idx);

    public readonly double ToNumberX(int idx, out bool isnum)
    {
        // The library reports success as an int, turned into a bool below.
        double number = lua_tonumberx(L, idx, out int isNumber);
        isnum = isNumber != 0;
        return number;
    }

    public readonly void PushInteger(int n) => lua_pushinteger(L, n);
    public readonly void PushInteger64(long n) => lua_pushinteger64(L, n);
    public readonly void PushNumber(double n) => lua_pushnumber(L, n);
    public readonly void PushBoolean(bool b) => lua_pushboolean(L, b);
    public readonly void PushString(string? s) => lua_pushstring(L, s);
    /// <summary>
    /// Stops at the first zero byte, and pushes nil for a null or empty array.
    /// </summary>
    public readonly void PushString(byte[]? s) => lua_pushstring(L, s);
    public readonly nint PushCString(byte[]? s, int len) => lua_pushlstring(L, s, len);
    public readonly nint PushCString(byte[]? s) => lua_pushstring(L, s);
    public readonly void PushNil() => lua_pushnil(L);
    public readonly void PushHostClosure(lua_CFunction f, int n) => lua_pushcclosure(L, f, n);
    public readonly void PushHostFunction(lua_CFunction f) => lua_pushcfunction(L, f);
}
