/*
 * Wraps the pointer to a Lua state or thread in a small value, so that callers can use methods
 * where LuaDLL takes the pointer as an argument. Implicit conversions to and from nint let results
 * of LuaDLL become states and let states be passed back to it. The value owns nothing by itself:
 * copies share one native state, which lives until Close is called on one of them. Apart from
 * Close the methods are readonly and forward to LuaDLL, while L_LoadFile also chooses where a
 * script comes from.
 */
using System;
using System.IO;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>A Lua state, or one thread of it. The default is no state.</summary>
public struct NLuaState(nint l) : IEquatable<NLuaState>, IEquatable<nint>
{
    public nint L = l;

    public static NLuaState NewState() => luaL_newstate();

    /// <summary>Copies of this value still hold the closed state.</summary>
    public void Close()
    {
        // The default value has no state to close, so it is passed over, as is a second Close on
        // the same variable.
        if (L != 0) lua_close(L);
        // Clears this variable alone. Called through a readonly field, Close works on a temporary
        // copy and the field keeps the old pointer.
        L = 0;
    }

    public readonly bool Equals(NLuaState other) => L == other.L;
    public readonly bool Equals(nint other) => L == other;
    /// <summary>
    /// Accepts a boxed pointer as well as a boxed state, which fits GetHashCode, where both give
    /// the hash of the same nint.
    /// </summary>
    public override readonly bool Equals(object? obj) => obj is NLuaState state ? L == state.L : obj is nint pointer && L == pointer;
    public override readonly int GetHashCode() => L.GetHashCode();
    public static bool operator ==(NLuaState a, NLuaState b) => a.L == b.L;
    public static bool operator !=(NLuaState a, NLuaState b) => a.L != b.L;
    public static implicit operator NLuaState(nint L) => new(L);
    public static implicit operator nint(NLuaState state) => state.L;

    public readonly ThreadStatus Status => (ThreadStatus)lua_status(L);
    /// <summary>
    /// The new thread is also pushed on this stack, and that reference keeps it from being
    /// collected; store it elsewhere before popping it.
    /// </summary>
    public readonly NLuaState NewThread() => lua_newthread(L);
    /// <summary>
    /// Pops n values here and pushes them on the other thread in the same order; both must belong
    /// to the same Lua state.
    /// </summary>
    public readonly void XMove(NLuaState to, int n) => lua_xmove(L, to, n);
    /// <summary>
    /// The default value stands for no resuming thread, since it converts to pointer 0.
    /// </summary>
    public readonly ThreadStatus Resume(NLuaState from, int numArgs) => (ThreadStatus)lua_resume(L, from, numArgs);
    public readonly int Yield(int n) => lua_yield(L, n);
    public readonly int YieldK(int n, int context, lua_KFunction? k) => lua_yieldk(L, n, context, k);

    /// <summary>
    /// Expects the function below its nargs arguments. An errfunc of 0 means no message handler;
    /// otherwise it is the handler's stack index.
    /// </summary>
    public readonly ThreadStatus PCall(int nargs, int nresults, int errfunc) => (ThreadStatus)lua_pcall(L, nargs, nresults, errfunc);
    /// <summary>
    /// Pops the value and stores it in table t. Give the number to L_Unref once; nil yields
    /// LUA_REFNIL and takes no slot.
    /// </summary>
    public readonly int L_Ref(int t) => luaL_ref(L, t);
    public readonly void L_Unref(int t, int @ref) => luaL_unref(L, t, @ref);

    public readonly void L_OpenLibs() => luaL_openlibs(L);
    public readonly void L_NewLib(luaL_Reg[] regs) => luaL_newlib(L, regs);
    public readonly void L_RequireF(string modname, lua_CFunction openf, bool glb) => luaL_requiref(L, modname, openf, glb);
    /// <summary>
    /// Only compiles: the chunk, or the error message, is left on the stack, and PCall runs it.
    /// </summary>
    public readonly ThreadStatus L_LoadString(string text) => (ThreadStatus)luaL_loadstring(L, text);
    public readonly string L_CheckString(int n) => luaL_checkstring(L, n);

    /// <summary>Raises the text, behind the place in the script.</summary>
    public readonly int L_Error(string fmt, params object?[] args) => luaL_error(L, fmt, args);

    /// <summary>
    /// Compiles a loose script, or else that of the installed package or the data package. LUA_ERRFILE with nothing pushed: there is none, or it is empty.
    /// </summary>
    public readonly ThreadStatus L_LoadFile(string file)
    {
        string full = ScriptPaths.GetFullPath(file);
        // A loose file wins over a packaged one, and its status goes back as it is.
        if (File.Exists(full)) return (ThreadStatus)luaL_loadfile(L, full);
        // An empty path also ends here, because File.Exists is false for it.
        if (full == "" || !ScriptPaths.PackageFileReadable(file)) return ThreadStatus.LUA_ERRFILE;

        int top = lua_gettop(L);
        var status = (ThreadStatus)new ScriptFile(file, ScriptPaths.GetLocalPath(file), InPackage: true).Load(L);
        // Drops whatever the load left: from a top of 3, a message at 4 is removed. With other
        // errors the message stays for the caller to read and pop.
        if (status == ThreadStatus.LUA_ERRFILE) lua_settop(L, top);
        return status;
    }

    public readonly int GetTop() => lua_gettop(L);
    /// <summary>
    /// Raising the top fills the new slots with nil; SetTop(0) empties the stack.
    /// </summary>
    public readonly void SetTop(int idx) => lua_settop(L, idx);
    public readonly void Pop(int n) => lua_pop(L, n);
    public readonly void Remove(int idx) => lua_remove(L, idx);
    public readonly void PushValue(int idx) => lua_pushvalue(L, idx);
    public readonly int UpvalueIndex(int i) => lua_upvalueindex(i);

    public readonly void GetGlobal(string name) => lua_getglobal(L, name);
    public readonly void GetField(int idx, string k) => lua_getfield(L, idx, k);
    public readonly void SetField(int idx, string k) => lua_setfield(L, idx, k);
    public readonly void RawGet(int idx) => lua_rawget(L, idx);
    public readonly void RawGetI(int idx, int n) => lua_rawgeti(L, idx, n);
    public readonly void RawSetI(int idx, int n) => lua_rawseti(L, idx, n);
    /// <summary>
    /// Takes the value from the top and the key just below it, and pops both; unlike RawSetI it may
    /// run __newindex.
    /// </summary>
    public readonly void SetTable(int idx) => lua_settable(L, idx);
    public readonly void NewTable() => lua_newtable(L);
    public readonly int RawLen(int idx) => (int)lua_rawlen(L, idx);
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
    public readonly string ToString(int idx) => lua_tostring(L, idx);
    public readonly bool ToBoolean(int idx) => lua_toboolean(L, idx);
    /// <summary>
    /// A value that is no thread gives the default state.
    /// </summary>
    public readonly NLuaState ToThread(int idx) => lua_tothread(L, idx);
    /// <summary>
    /// Gives an address that serves to tell objects apart, and 0 for values without one, such as
    /// numbers.
    /// </summary>
    public readonly nint ToObject(int idx) => lua_topointer(L, idx);

    public readonly double ToNumberX(int idx, out bool isnum)
    {
        double number = lua_tonumberx(L, idx, out int isNumber);
        isnum = isNumber != 0;
        return number;
    }

    public readonly void PushInteger(int n) => lua_pushinteger(L, n);
    public readonly void PushInteger64(long n) => lua_pushinteger64(L, n);
    public readonly void PushNumber(double n) => lua_pushnumber(L, n);
    public readonly void PushBoolean(bool b) => lua_pushboolean(L, b);
    /// <summary>
    /// A null string pushes empty text, whereas the byte array overload pushes nil for null.
    /// </summary>
    public readonly void PushString(string? s) => lua_pushstring(L, s);
    public readonly void PushString(byte[]? s) => lua_pushstring(L, s);
    /// <summary>
    /// Keeps zero bytes inside the first len bytes, while the overload without len stops at the
    /// first one.
    /// </summary>
    public readonly nint PushCString(byte[]? s, int len) => lua_pushlstring(L, s, len);
    public readonly nint PushCString(byte[]? s) => lua_pushstring(L, s);
    public readonly void PushNil() => lua_pushnil(L);
    /// <summary>
    /// Push the n upvalues first: the closure takes them off the stack and reaches them through
    /// UpvalueIndex.
    /// </summary>
    public readonly void PushHostClosure(lua_CFunction f, int n) => lua_pushcclosure(L, f, n);
    public readonly void PushHostFunction(lua_CFunction f) => lua_pushcfunction(L, f);
}
