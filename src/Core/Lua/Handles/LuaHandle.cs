using System;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Holds a value of Lua beyond the stack. It keeps the Lua thread on which it was made alive too; when the state is closed, it holds
/// nothing any more. Main thread only; one that nobody disposed is released there.
/// </summary>
public abstract class LuaHandle : IDisposable
{
    /// <summary>Lives as long as the state.</summary>
    ObjectCache? _state;
    int _threadRef = LUA_NOREF;
    int _runningCalls;

    internal nint _L;
    internal int _ref = LUA_NOREF;

    /// <summary>The record by which the state itself keeps this handle, and disposes it at its end.</summary>
    internal int _thisRef = LUA_NOREF;

    private protected LuaHandle(nint L)
    {
        if (L == 0) return;
        (_L, _state) = (L, ObjectCache.Get(L));
    }

    ~LuaHandle()
    {
        if (_state is { L: not 0 } && _ref != LUA_NOREF && MainDispatcher.Exists) MainDispatcher.Queue(Release);
    }

    /// <summary>The thread that the handle was made on; 0 when it is released or the state is closed.</summary>
    public nint L => _state is { L: not 0 } ? _L : 0;

    internal bool IsBound => _ref != LUA_NOREF && L != 0;

    /// <summary>Whether it was made on another thread than the state's main one.</summary>
    private protected bool IsOnOwnThread => _threadRef != LUA_NOREF;

    private protected nint MainThread => _state!.L;

    private protected void Bind(int index, bool luaGC)
    {
        lua_pushvalue(_L, index);
        _ref = luaL_ref(_L, LUA_REGISTRYINDEX);
        if (lua_pushthread(_L)) lua_pop(_L, 1);
        else _threadRef = luaL_ref(_L, LUA_REGISTRYINDEX);
        if (luaGC) _thisRef = ObjectCache.MakeLuaRef(_L, this, out _, ObjectCache.__gc_disposable);
    }

    /// <summary>Pushes one value onto any thread of the state: what the handle holds, or nil.</summary>
    internal void Push(nint L)
    {
        if (IsBound && ObjectCache.TryGet(L) == _state) lua_rawgeti(L, LUA_REGISTRYINDEX, _ref);
        else lua_pushnil(L);
    }

    private protected void Release()
    {
        if (L != 0)
        {
            Release(ref _ref);
            Release(ref _thisRef);
            // A function may dispose its own handle: Lua would collect the thread under it.
            if (_runningCalls == 0) Release(ref _threadRef);
        }
        (_L, _state) = (0, null);
    }

    private protected void BeginUse() => _runningCalls++;

    /// <param name="L">The thread that was used. It may be gone afterwards.</param>
    private protected void EndUse(nint L)
    {
        if (--_runningCalls > 0 || _L != 0 || _threadRef == LUA_NOREF) return;
        luaL_unref(L, LUA_REGISTRYINDEX, _threadRef);
        _threadRef = LUA_NOREF;
    }

    void Release(ref int reference)
    {
        luaL_unref(MainThread, LUA_REGISTRYINDEX, reference);
        reference = LUA_NOREF;
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) => Release();
}
