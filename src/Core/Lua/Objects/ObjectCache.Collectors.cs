using System;
using System.Runtime.InteropServices;
using static NativeLua.LuaDLL;

namespace NativeLua;

// What runs when Lua collects a userdata or a table. Scripts can reach these functions and call them with any value.
unsafe partial class ObjectCache
{
    const string CallbackKey = "<gc_callback>";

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

    static readonly lua_CFunction __gc_this = static L =>
    {
        if (Take(L) is ObjectCache cache) cache.Dispose();
        return 0;
    };

    static readonly lua_CFunction __gc_action = static L =>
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
