using static NativeLua.LuaDLL;

namespace NativeLua;

// A member is looked for in the class of the object, then in its base classes, the nearest first.
partial class LuaTinker
{
    static int MetaGet(nint L)
    {
        if (!PushMember(L)) return 0;
        if (lua_type(L, -1) == LUA_TUSERDATA && lua_toobject(L, -1) is MemberBase member) member.Get(L);
        return 1;
    }

    static int MetaSet(nint L)
    {
        if (PushMember(L) && lua_toobject(L, -1) is MemberBase member) member.Set(L);
        return 0;
    }

    /// <summary>Pushes what the class of argument 1 has under the name in argument 2.</summary>
    static bool PushMember(nint L)
    {
        if (lua_getmetatable(L, 1))
        {
            lua_pushvalue(L, 2);
            lua_rawget(L, -2);
            if (!lua_isnil(L, -1) || InvokeParent(L)) return true;
        }
        lua_pushvalue(L, 2);
        LogError("can't find '{0}' class variable. (forgot registering class variable ?)", lua_tostring(L, -1));
        return false;
    }

    /// <summary>Goes on in the base classes of the table below the top.</summary>
    static bool InvokeParent(nint L)
    {
        do
        {
            lua_pop(L, 1);
            RawGetField(L, -1, "__parent");
            lua_remove(L, -2);
            if (!lua_istable(L, -1)) return false;
            lua_pushvalue(L, 2);
            lua_rawget(L, -2);
        }
        while (lua_isnil(L, -1));
        return true;
    }
}
