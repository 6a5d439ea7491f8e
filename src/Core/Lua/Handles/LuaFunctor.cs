using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// A Lua function that managed code can call. An error in it is logged and never reaches the caller; the stack is after a call what
/// it was before.
/// </summary>
public sealed partial class LuaFunctor : LuaHandle
{
    /// <summary>What a signature declares; null without one.</summary>
    internal Type? m_returnType;
    internal Type[]? m_parametersType;

    /// <summary>Holds nothing when there is no function at the index. With luaGC, the state disposes the handle at its end.</summary>
    public LuaFunctor(nint L, int index, bool luaGC, string? debugName) : base(L)
    {
        if (L != 0 && lua_isfunction(L, index)) Bind(index, luaGC);
    }

    public int functionId => m_ref;

    public static implicit operator bool(LuaFunctor? functor) => functor is { IsBound: true };

    /// <summary>Pushes the function, or nil where there is none; without a state nothing.</summary>
    public bool PushToStack()
    {
        if (L == 0) return false;
        Push(m_L);
        return lua_isfunction(m_L, -1);
    }

    /// <summary>Gives up the function.</summary>
    public void Reset()
    {
        (m_returnType, m_parametersType) = (null, null);
        Release();
    }

    protected override void Dispose(bool disposing) => Reset();
}
