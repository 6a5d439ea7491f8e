using System;
using System.Collections.Generic;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

// A class in Lua is a metatable with the members that scripts registered. The same table serves its objects, and an empty table
// that stands for the class itself in the table of its namespace.
partial class LuaTinker
{
    public static string GetNameInLua(Type type, string? aliasName) =>
        string.IsNullOrEmpty(aliasName) ? TypeHelper.ToGenericTypeString(type) : aliasName;

    static int DefineClass(nint L)
    {
        string name = lua_tostring(L, 1);
        string alias = lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : "";
        if (_CurrentTypeHelper.ParseFullTypeName(name)?.type is not { } type || !IsAllowed(type))
        {
            LogError("class type not found: {0}", name);
            LogError("Define class failed! {0}", name);
            return 0;
        }
        if (IsTypeCached(L, type) != null)
        {
            TryGetClassMetaTable(L, name);
            if (lua_toboolean(L, -2)) return 1;
            lua_pop(L, 2);
        }
        Define(L, type, name, alias);
        return 1;
    }

    /// <summary>Leaves the metatable on top of the stack.</summary>
    static void Define(nint L, Type type, string name, string alias)
    {
        int space = PushNamespaceTable(L, type);
        int metaTable = PushClassMetaTable(L, type, alias);
        if (type.IsGenericType && alias == "") LogError("class: {0} should use alias in lua!", name);
        if (alias != "") _CurrentAliasBank.Add(TypeHelper.ToGenericTypeString(type), alias, type.Namespace);

        string nameInLua = GetNameInLua(type, alias);
        lua_pushvalue(L, metaTable);
        RawSetField(L, space, "@" + nameInLua);
        RawGetField(L, metaTable, "__static_instance");
        RawSetField(L, space, nameInLua);
        CacheType(L, type, metaTable);
    }

    /// <summary>Gives the index of the new metatable.</summary>
    public static int PushClassMetaTable(nint L, Type type, string? aliasName)
    {
        lua_createtable(L, 0, 64);
        int table = lua_gettop(L);
        PushAccess(L);   // what enters a table first is found fastest
        RawSetField(L, table, "__newindex");
        RawSetField(L, table, "__index");
        AddRegisterHelper(L, table);
        lua_pushstring(L, FullName(type));
        RawSetField(L, table, "__fullname");
        lua_pushstring(L, GetNameInLua(type, aliasName));
        RawSetField(L, table, "__name");
        lua_pushobject(L, type);
        RawSetField(L, table, "__ctype");
        PushCollector(L);
        RawSetField(L, table, "__gc");
        lua_newtable(L);
        lua_pushvalue(L, table);
        lua_setmetatable(L, -2);
        RawSetField(L, table, "__static_instance");
        return table;
    }

    /// <summary>Puts the functions that register members into the table.</summary>
    public static void AddRegisterHelper(nint L, int table)
    {
        if (!lua_istable(L, table)) return;
        lua_pushvalue(L, table);
        luaL_setfuncs(L, Functions.Definer, 0);
        lua_pop(L, 1);
    }

    public static void DebugCheckMetaTable(nint L, int index)
    {
        bool valid = false;
        if (lua_istable(L, index))
        {
            RawGetField(L, index, "__name");
            valid = lua_type(L, -1) == LUA_TSTRING;
            lua_pop(L, 1);
        }
        if (!valid) LogError("Invalid metatable");
    }

    static string FullName(Type type) => type.FullName ?? type.Name;
}
