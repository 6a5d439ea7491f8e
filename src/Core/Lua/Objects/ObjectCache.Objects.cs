using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

unsafe partial class ObjectCache
{
    /// <summary>
    /// Pushes the object's userdata, or nil for null and destroyed objects. A new userdata gets the metatable that the setter pushes
    /// for its type or the nearest base class. False: the state is closing and nil was pushed.
    /// </summary>
    public bool PushObject(nint L, object? o, Func<nint, Type, bool>? metaSetter)
    {
        if (o == null || o.Equals(null))
        {
            lua_pushnil(L);
            return true;
        }
        if (_disposed)
        {
            lua_pushnil(L);
            return false;
        }
        lua_rawgeti(L, LUA_REGISTRYINDEX, _objTableRef);
        if (_obj2lua.TryGetValue(new ObjectKey(o), out nint handle))
        {
            lua_rawgetp(L, -1, handle);
            if (lua_type(L, -1) == LUA_TUSERDATA)
            {
                lua_remove(L, -2);
                return true;
            }
            // The old userdata is dead but not yet collected. Its collector must not take the new one's object away.
            lua_pop(L, 1);
            Remove(handle);
        }
        handle = Add(o);
        *(nint*)lua_newuserdata(L, (nuint)sizeof(nint)) = handle;
        lua_pushvalue(L, -1);
        lua_rawsetp(L, -3, handle);
        lua_remove(L, -2);
        SetMetatable(L, o.GetType(), metaSetter);
        return true;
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
    public object? ToObject(nint L, int index) =>
        lua_type(L, index) == LUA_TUSERDATA && lua_rawlen(L, index) >= (nuint)sizeof(nint) ? GetObject(*(nint*)lua_touserdata(L, index)) : null;
}
