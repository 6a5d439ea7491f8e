using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Core;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>
/// The metatables of the classes that scripts have defined, by the full names of their types. Each is entered by the address of its type too, since
/// every object that is new to Lua looks for its class.
/// </summary>
static class ClassTables
{
    /// <summary>Pushes the metatable of the class; false: there is none and nothing is pushed.</summary>
    internal static bool PushMeta(nint L, Type type)
    {
        if (!PushClassTypes(L)) return false;
        lua_rawgetp(L, -1, type.TypeHandle.Value);
        lua_remove(L, -2);
        if (lua_istable(L, -1)) return true;
        lua_pop(L, 1);
        return false;
    }

    public static void CacheType(nint L, Type type, int metaTable)
    {
        metaTable = lua_absindex(L, metaTable);
        if (!PushClassTypes(L)) return;
        lua_pushvalue(L, metaTable);
        lua_rawsetp(L, -2, type.TypeHandle.Value);
        lua_pushvalue(L, metaTable);
        RawSetField(L, -2, ClassDefinition.FullName(type));
        lua_pop(L, 1);
    }

    public static List<Type> ListAllCachedType(nint L)
    {
        var types = new List<Type>();
        if (!PushClassTypes(L)) return types;
        lua_pushnil(L);
        while (lua_next(L, -2))
        {
            if (lua_type(L, -2) == LUA_TSTRING && ReadClassType(L, -1) is { } type) types.Add(type);
            lua_pop(L, 1);
        }
        lua_pop(L, 1);
        return types;
    }

    static bool PushClassTypes(nint L)
    {
        int reference = _ClassTypeLuaTableRef;
        if (reference == LUA_NOREF) return false;
        lua_rawgeti(L, LUA_REGISTRYINDEX, reference);
        if (lua_istable(L, -1)) return true;
        lua_pop(L, 1);
        return false;
    }

    /// <summary>What the table has as the type of its class. Scripts can write there: a type that they may not bind counts as none.</summary>
    internal static Type? ReadClassType(nint L, int table)
    {
        if (!lua_istable(L, table)) return null;
        lua_getfield(L, table, "__ctype");
        var type = lua_toobject(L, -1) as Type;
        lua_pop(L, 1);
        return type != null && AllowedTypes.Contains(type) ? type : null;
    }

    /// <summary>A table of the full names by assembly.</summary>
    internal static int ListAllCachedTypes(nint L)
    {
        List<Type> types = ListAllCachedType(L);
        if (types.Count == 0) return 0;
        lua_newtable(L);
        foreach (var group in types.GroupBy(static type => type.Assembly.FullName!).OrderBy(static group => group.Key, StringComparer.Ordinal))
        {
            lua_newtable(L);
            int i = 0;
            foreach (Type type in group)
            {
                lua_pushstring(L, ClassDefinition.FullName(type));
                lua_rawseti(L, -2, ++i);
            }
            RawSetField(L, -2, group.Key);
        }
        return 1;
    }

    internal static int CacheHostType(nint L)
    {
        int found = 0;
        for (int i = 1, count = lua_gettop(L); i <= count; i++)
        {
            if (TypeHelper.CacheType(lua_tostring(L, i))) found++;
        }
        lua_pushinteger(L, found);
        return 1;
    }

    internal static int ClearHostTypeCache(nint L)
    {
        CurrentContext?.InitClassTypeLuaTable(L);
        return 0;
    }

    /// <summary>Pushes whether there is a class of that name or alias, and the class or nil.</summary>
    public static int TryGetClassMetaTable(nint L, string className)
    {
        int top = lua_gettop(L);
        bool found = PushClass(L, className);
        if (found) lua_replace(L, top + 1);
        lua_settop(L, found ? top + 1 : top);
        if (!found) lua_pushnil(L);
        lua_pushboolean(L, found);
        lua_insert(L, -2);
        return 2;
    }

    static bool PushClass(nint L, string className)
    {
        string nameInLua = TypeHelper.RemoveNamespace(className, out List<string>? namespaces);
        // One class's alias can be another one's own name.
        return (_CurrentAliasBank.IsAliasName(nameInLua) && ResolveAlias(nameInLua, namespaces) is { } aliased
                && PushClass(L, aliased, nameInLua, namespaces))
            || PushClass(L, className, nameInLua, namespaces);
    }

    static bool PushClass(nint L, string className, string nameInLua, List<string>? namespaces)
    {
        if (_CurrentTypeHelper.ParseFullTypeName(className)?.type is not { } type) return false;

        string[]? parts = TypeHelper.GetNamespaceList(type);
        if (namespaces != null && (parts == null || parts.Length == namespaces.Count && !namespaces.SequenceEqual(parts))) return false;
        if (!ScriptNamespaces.TryPushNamespaceTable(L, parts == null ? null : [.. parts], out int table)) return false;
        RawGetField(L, table, nameInLua);
        return ReadClassType(L, -1) == type;
    }

    /// <summary>The name of the type with its namespace; null when the alias is not known there.</summary>
    static string? ResolveAlias(string alias, List<string>? namespaces)
    {
        string nameSpace = TypeHelper.LinkNamespace(namespaces);
        string? name = namespaces != null
            ? _CurrentAliasBank.Get(nameSpace, alias)
            : _CurrentAliasBank.Get(alias, out nameSpace, _CurrentTypeHelper.namespaceList);
        return name == null || nameSpace is "" or ScriptNamespaces.GlobalNamespace ? name : $"{nameSpace}.{name}";
    }

    internal static int IsClassDefined(nint L)
    {
        if (lua_type(L, 1) == LUA_TSTRING) return TryGetClassMetaTable(L, lua_tostring(L, 1));
        lua_pushboolean(L, false);
        return 1;
    }

    internal static int GetClassMetaTable(nint L)
    {
        IsClassDefined(L);
        return 1;
    }
}
