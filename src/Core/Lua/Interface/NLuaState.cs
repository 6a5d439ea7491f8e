using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>A Lua state, or one thread of it. The default is no state.</summary>
public partial struct NLuaState(nint l) : IEquatable<NLuaState>, IEquatable<nint>
{
    public nint L = l;

    public static NLuaState NewState() => luaL_newstate();

    /// <summary>Copies of this value still hold the closed state.</summary>
    public void Close()
    {
        if (L != 0) lua_close(L);
        L = 0;
    }

    public readonly bool Equals(NLuaState other) => L == other.L;
    public readonly bool Equals(nint other) => L == other;
    public override readonly bool Equals(object? obj) => obj is NLuaState state ? L == state.L : obj is nint pointer && L == pointer;
    public override readonly int GetHashCode() => L.GetHashCode();
    public static bool operator ==(NLuaState a, NLuaState b) => a.L == b.L;
    public static bool operator !=(NLuaState a, NLuaState b) => a.L != b.L;
    public static implicit operator NLuaState(nint L) => new(L);
    public static implicit operator nint(NLuaState state) => state.L;

    public readonly ThreadStatus Status => (ThreadStatus)lua_status(L);
    public readonly NLuaState NewThread() => lua_newthread(L);
    public readonly void XMove(NLuaState to, int n) => lua_xmove(L, to, n);
    public readonly ThreadStatus Resume(NLuaState from, int numArgs) => (ThreadStatus)lua_resume(L, from, numArgs);
    public readonly int Yield(int n) => lua_yield(L, n);

    /// <summary>The context is not handed on.</summary>
    public readonly int YieldK(int n, int context, lua_KFunction? k) => lua_yieldk(L, n, 0, k);

    public readonly ThreadStatus PCall(int nargs, int nresults, int errfunc) => (ThreadStatus)lua_pcall(L, nargs, nresults, errfunc);
    public readonly int L_Ref(int t) => luaL_ref(L, t);
    public readonly void L_Unref(int t, int @ref) => luaL_unref(L, t, @ref);

    public readonly void L_OpenLibs() => luaL_openlibs(L);
    public readonly void L_NewLib(luaL_Reg[] regs) => luaL_newlib(L, regs);
    public readonly void L_RequireF(string modname, lua_CFunction openf, bool glb) => luaL_requiref(L, modname, openf, glb);
    public readonly ThreadStatus L_LoadString(string text) => (ThreadStatus)luaL_loadstring(L, text);
    public readonly string L_CheckString(int n) => luaL_checkstring(L, n);

    /// <summary>Raises the text, behind the place in the script.</summary>
    public readonly int L_Error(string fmt, params object?[] args) => luaL_error(L, fmt, args);
}
