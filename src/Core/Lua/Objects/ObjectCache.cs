using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Gives each managed object one userdata in a Lua state, and keeps the object alive as long as Lua has it. Values, such as vectors, are no
/// objects: each push gives a copy with a userdata of its own, which scripts can change. There is one cache per state, which ends with it.
/// </summary>
public sealed unsafe class ObjectCache : IDisposable
{
    static readonly Dictionary<nint, ObjectCache> s_caches = [];
    static ObjectCache? s_last;

    readonly Dictionary<ObjectKey, nint> _obj2lua = [];
    int _objTableRef = LUA_NOREF, _thisRef = LUA_NOREF, _objMetaRef = LUA_NOREF;
    nint _this;
    bool _disposed;

    /// <summary>
    /// The speed of Lua's collector, in percent of what is allocated. A dead object takes it two rounds, and at its usual 200 the dead ones of a busy
    /// script pile up to many times those that live.
    /// </summary>
    const int CollectorPace = 1000;

    /// <summary>Compares two userdata for Lua: values are equal by what is in them.</summary>
    internal static readonly lua_CFunction AreEqual = static L =>
    {
        lua_pushboolean(L, LuaTinker.lua_toobject(L, 1) is ValueType value && value.Equals(LuaTinker.lua_toobject(L, 2)));
        return 1;
    };

    const string CallbackKey = "<gc_callback>";

    internal static readonly lua_CFunction __gc_obj = static L =>
    {
        Take(L);
        return 0;
    };

    internal static readonly lua_CFunction __gc_disposable = static L =>
    {
        if (Take(L) is IDisposable disposable) disposable.Dispose();
        return 0;
    };

    internal static readonly lua_CFunction __gc_this = static L =>
    {
        if (Take(L) is ObjectCache cache) cache.Dispose();
        return 0;
    };

    internal static readonly lua_CFunction __gc_action = static L =>
    {
        if (Take(L) is not Action<nint> action) return 0;
        try
        {
            action(((nint*)lua_touserdata(L, 1))[1]);
        }
        catch (Exception e)
        {
            LuaTinker.LogError(e.ToString());
        }
        return 0;
    };

    ObjectCache(nint main)
    {
        L = main;
        lua_gc(L, LUA_GCSETSTEPMUL, CollectorPace);
        s_caches[main] = this;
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
        return s_caches.TryGetValue(main, out ObjectCache? cache) ? s_last = cache : null;
    }

    /// <summary>
    /// A finaliser of a script can ask for the cache when it is gone already. The one made then must not wait for a later state at
    /// the same address.
    /// </summary>
    internal static void Close(nint L, delegate* unmanaged<nint, void> close)
    {
        nint main = MainThreadOf(L);
        close(L);
        if (!s_caches.TryGetValue(main, out ObjectCache? late)) return;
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
        s_caches.Remove(main);
        if (s_last == this) s_last = null;
    }

    void Release(ref int reference)
    {
        luaL_unref(L, LUA_REGISTRYINDEX, reference);
        reference = LUA_NOREF;
    }

    /// <summary>
    /// Pushes the object's userdata, or nil for null and destroyed objects. A new userdata gets the metatable that the setter pushes
    /// for its type or the nearest base class. False: the state is closing and nil was pushed.
    /// </summary>
    public bool PushObject(nint L, object? o, Func<nint, Type, bool>? metaSetter) => PushObject(L, o, metaSetter, LUA_NOREF);

    /// <summary>
    /// The same, with a reference to a table that has metatables by the addresses of types: the setter is only asked for types that are not in it.
    /// </summary>
    internal bool PushObject(nint L, object? o, Func<nint, Type, bool>? metaSetter, int classes)
    {
        if (o == null || o.Equals(null))
        {
            lua_pushnil(L);
            return true;
        }
        if (o is ValueType) return PushValue(L, RuntimeHelpers.GetObjectValue(o)!, metaSetter, classes);
        if (_disposed)
        {
            lua_pushnil(L);
            return false;
        }
        var key = new ObjectKey(o);
        ref nint entry = ref CollectionsMarshal.GetValueRefOrAddDefault(_obj2lua, key, out bool known);
        if (known)
        {
            if (PushKnown(L, _objTableRef, entry)) return true;
            // The old userdata is dead but not yet collected. Its collector must not take the new one's object away.
            Remove(entry);
            entry = ref CollectionsMarshal.GetValueRefOrAddDefault(_obj2lua, key, out _);
        }
        PushUserdata(L, o, entry = HostHandles.Add(o, this), _objTableRef, metaSetter, classes);
        return true;
    }

    /// <summary>Pushes a structure as a userdata of its own. Nobody else may have the box.</summary>
    internal bool PushValue(nint L, object box, Func<nint, Type, bool>? metaSetter, int classes)
    {
        if (_disposed) lua_pushnil(L);
        else PushUserdata(L, box, HostHandles.Add(box, this), LUA_NOREF, metaSetter, classes);
        return !_disposed;
    }

    void PushUserdata(nint L, object o, nint handle, int objects, Func<nint, Type, bool>? metaSetter, int classes)
    {
        Type type = o.GetType();
        if (!PushNew(L, objects, classes, type.TypeHandle.Value, handle)) SetMetatable(L, type, metaSetter);
    }

    void SetMetatable(nint L, Type? type, Func<nint, Type, bool>? metaSetter)
    {
        for (; metaSetter != null && type != null && type != typeof(object); type = type.IsClass ? type.BaseType : null)
        {
            if (!metaSetter(L, type)) continue;
            if (lua_istable(L, -1)) lua_setmetatable(L, -2);
            else lua_pop(L, 1);
            return;
        }
        lua_rawgeti(L, LUA_REGISTRYINDEX, _objMetaRef);
        lua_setmetatable(L, -2);
    }

    /// <summary>The object of the userdata; null for every other value.</summary>
    public object? ToObject(nint L, int index) => GetObject(ToHandle(L, index));

    // What runs when Lua collects a userdata or a table. Scripts can reach these functions and call them with any value.

    /// <summary>Forgets the object of a userdata.</summary>
    [UnmanagedCallersOnly]
    internal static void __gc(nint handle)
    {
        try
        {
            HostHandles.FindOwned(handle, out object? owner);
            (owner as ObjectCache)?.Remove(handle);
        }
        catch (Exception e)
        {
            LuaTinker.LogError(e.ToString());
        }
    }

    /// <summary>The object of a handle userdata, which is released with this.</summary>
    static object? Take(nint L)
    {
        if (lua_type(L, 1) != LUA_TUSERDATA || lua_rawlen(L, 1) < (nuint)sizeof(nint)) return null;
        nint handle = *(nint*)lua_touserdata(L, 1);
        object? target = HostHandles.Find(handle);
        HostHandles.Remove(handle);
        return target;
    }

    /// <summary>
    /// Keeps the object alive until the state closes or the reference into the registry is given back; then the collector runs.
    /// </summary>
    public static int MakeLuaRef(nint L, object o, out nint ptr, lua_CFunction? gcfunc)
    {
        ptr = HostHandles.Add(o);
        *(nint*)lua_newuserdata(L, (nuint)sizeof(nint)) = ptr;
        PushCollector(L, gcfunc ?? __gc_obj);
        lua_setmetatable(L, -2);
        return luaL_ref(L, LUA_REGISTRYINDEX);
    }

    /// <summary>
    /// Calls the action with the table's address when Lua has collected the table, or its metatable when that is to hold the callback.
    /// False: it is no table or has a callback already.
    /// </summary>
    public static bool AddGCCallback(nint L, int t, Action<nint> action, bool toMeta)
    {
        int top = lua_gettop(L);
        t = lua_absindex(L, t);
        try
        {
            if (!lua_istable(L, t) || HasCallback(L, t)) return false;
            lua_pushvalue(L, t);
            if (toMeta && lua_getmetatable(L, t) && HasCallback(L, -1)) lua_pop(L, 1);

            lua_pushstring(L, CallbackKey);
            PushGCCallback(L, t, action);
            lua_rawset(L, -3);
            return true;
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    /// <summary>Pushes a userdata that calls the action with the address of the table at the index when Lua collects the userdata.</summary>
    internal static void PushGCCallback(nint L, int t, Action<nint> action)
    {
        nint table = lua_topointer(L, t);
        nint* block = (nint*)lua_newuserdata(L, 2 * (nuint)sizeof(nint));
        (block[0], block[1]) = (HostHandles.Add(action), table);
        PushCollector(L, __gc_action);
        lua_setmetatable(L, -2);
    }

    static bool HasCallback(nint L, int t)
    {
        t = lua_absindex(L, t);
        lua_pushstring(L, CallbackKey);
        lua_rawget(L, t);
        bool found = lua_type(L, -1) == LUA_TUSERDATA;
        lua_pop(L, 1);
        return found;
    }

    /// <summary>A metatable with that function, or the one that forgets objects.</summary>
    static void PushCollector(nint L, lua_CFunction? collector)
    {
        lua_createtable(L, 0, 1);
        if (collector != null) lua_pushcfunction(L, collector);
        else LuaDLL.PushCollector(L);
        lua_setfield(L, -2, "__gc");
    }
}
