using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Gives each managed object one userdata in a Lua state, and keeps the object alive as long as Lua has it. Values, such as vectors, are no
/// objects: each push gives a copy with a userdata of its own, which scripts can change. There is one cache per state, which ends with it.
/// </summary>
public sealed unsafe partial class ObjectCache : IDisposable
{
    static readonly Dictionary<nint, ObjectCache> _luaTranslators = [];
    static ObjectCache? s_last;

    readonly Dictionary<ObjectKey, nint> _obj2lua = [];
    int _objTableRef = LUA_NOREF, _thisRef = LUA_NOREF, _objMetaRef = LUA_NOREF;
    nint _this;
    bool _disposed;

    /// <summary>
    /// Of Lua's collector, in percent of what is allocated. A dead object takes it two rounds, and at its usual 200 the dead ones of a
    /// busy script pile up to many times those that live.
    /// </summary>
    const int CollectorPace = 1000;

    ObjectCache(nint main)
    {
        L = main;
        lua_gc(L, LUA_GCSETSTEPMUL, CollectorPace);
        _luaTranslators[main] = this;
        MemberCalls.ServeObjects();
        PushWeakTable(L);
        _objTableRef = luaL_ref(L, LUA_REGISTRYINDEX);

        // Closing the state collects the cache with everything else.
        _thisRef = MakeLuaRef(L, this, out _this, __gc_this);

        PushCollector(L, null);
        lua_pushcfunction(L, AreEqual);
        lua_setfield(L, -2, "__eq");
        _objMetaRef = luaL_ref(L, LUA_REGISTRYINDEX);
    }

    /// <summary>The state's main thread; 0 when the state is closed.</summary>
    public nint L { get; private set; }

    /// <summary>The cache of the state that the thread belongs to, made at the first call.</summary>
    public static ObjectCache Get(nint L) => TryGet(L) ?? new ObjectCache(MainThreadOf(L));

    public static ObjectCache? TryGet(nint L)
    {
        if (s_last is { } last && last.L == L) return last;
        nint main = MainThreadOf(L);
        if (s_last is { } other && other.L == main) return other;
        return _luaTranslators.TryGetValue(main, out ObjectCache? cache) ? s_last = cache : null;
    }

    /// <summary>
    /// A finaliser of a script can ask for the cache when it is gone already. The one made then must not wait for a later state at
    /// the same address.
    /// </summary>
    internal static void Close(nint L, delegate* unmanaged<nint, void> close)
    {
        nint main = MainThreadOf(L);
        close(L);
        if (!_luaTranslators.TryGetValue(main, out ObjectCache? late)) return;
        late.L = 0;
        late.Forget(main);
    }

    internal static nint MainThreadOf(nint L)
    {
        lua_rawgeti(L, LUA_REGISTRYINDEX, LUA_RIDX_MAINTHREAD);
        nint main = lua_tothread(L, -1);
        lua_pop(L, 1);
        return main;
    }

    /// <summary>The object behind a handle of this cache.</summary>
    public object? GetObject(nint ptr) => HostHandles.Find(ptr, this);

    public nint Add(object o)
    {
        if (o is ValueType) return HostHandles.Add(o, this);
        ref nint handle = ref CollectionsMarshal.GetValueRefOrAddDefault(_obj2lua, new ObjectKey(o), out bool known);
        return known ? handle : handle = HostHandles.Add(o, this);
    }

    public bool Remove(nint ptr)
    {
        if (GetObject(ptr) is not { } o) return false;
        if (o is not ValueType) _obj2lua.Remove(new ObjectKey(o));
        return HostHandles.Remove(ptr, this);
    }

    /// <summary>Userdata that Lua still has read as null from now on.</summary>
    public void Dispose()
    {
        if (_disposed) return;
        Forget(L);
        Release(ref _objTableRef);
        Release(ref _objMetaRef);
        Release(ref _thisRef);
        L = 0;
    }

    void Forget(nint main)
    {
        _disposed = true;
        HostHandles.RemoveAll(this);
        _obj2lua.Clear();
        HostHandles.Remove(_this);
        _luaTranslators.Remove(main);
        if (s_last == this) s_last = null;
    }

    void Release(ref int reference)
    {
        luaL_unref(L, LUA_REGISTRYINDEX, reference);
        reference = LUA_NOREF;
    }
}
