using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class ObjectCache
{
    /// <summary>
    /// Pushes the object's userdata, or nil for null and destroyed objects. A new userdata gets the metatable that the setter pushes
    /// for its type or the nearest base class. False: the state is closing and nil was pushed.
    /// </summary>
    public bool PushObject(nint L, object? o, Func<nint, Type, bool>? metaSetter) => PushObject(L, o, metaSetter, LUA_NOREF);

    /// <summary>The table of classes has metatables by the addresses of types: what the setter would find first, without the way there.</summary>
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

    /// <summary>The same for a value in a box that nobody else has.</summary>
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

    /// <summary>Compares two userdata for Lua: values are equal by what is in them.</summary>
    internal static readonly lua_CFunction AreEqual = static L =>
    {
        lua_pushboolean(L, LuaTinker.lua_toobject(L, 1) is ValueType value && value.Equals(LuaTinker.lua_toobject(L, 2)));
        return 1;
    };
}
