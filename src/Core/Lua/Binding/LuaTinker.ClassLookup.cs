/*
 * Finds defined classes by name or alias. PushClass turns the name into a type, opens the table of
 * its namespace and checks the entry there; TryGetClassMetaTable tidies the stack into a flag and
 * the class or nil. DefineClass and LinkBase use that pair as well as the functions for scripts.
 */
using System.Collections.Generic;
using System.Linq;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>Pushes whether there is a class of that name or alias, and the class or nil.</summary>
    public static int TryGetClassMetaTable(nint L, string className)
    {
        int top = lua_gettop(L);
        bool found = PushClass(L, className);
        // PushClass leaves its working values below the class. With top at 1, a namespace table at
        // 2 and the class at 3, the class moves to 2 and the rest is cut off.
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
        // Only className becomes the real type name; nameInLua stays the alias, because Define
        // stores the class under it.
        if (_CurrentAliasBank.IsAliasName(nameInLua) && (className = ResolveAlias(nameInLua, namespaces)!) == null) return false;
        if (_CurrentTypeHelper.ParseFullTypeName(className)?.type is not { } type) return false;

        string[]? parts = TypeHelper.GetNamespaceList(type);
        // The parts are compared only when their counts match: A.B against A.C ends here, B
        // against A.B goes on to the table.
        if (namespaces != null && (parts == null || parts.Length == namespaces.Count && !namespaces.SequenceEqual(parts))) return false;
        if (!TryPushNamespaceTable(L, parts == null ? null : [.. parts], out int table)) return false;
        RawGetField(L, table, nameInLua);
        if (!lua_istable(L, -1)) return false;
        // The table that stands for a class is empty, so this read must not be raw: the name comes
        // through its metatable.
        lua_getfield(L, -1, "__name");
        bool found = nameInLua != "" && lua_type(L, -1) == LUA_TSTRING && lua_tostring(L, -1) == nameInLua;
        lua_pop(L, 1);
        return found;
    }

    /// <summary>The name of the type with its namespace; null when the alias is not known there.</summary>
    static string? ResolveAlias(string alias, List<string>? namespaces)
    {
        string nameSpace = TypeHelper.LinkNamespace(namespaces);
        string? name = namespaces != null
            ? _CurrentAliasBank.Get(nameSpace, alias)
            : _CurrentAliasBank.Get(alias, out nameSpace, _CurrentTypeHelper.namespaceList);
        return name == null || nameSpace is "" or GlobalNamespace ? name : $"{nameSpace}.{name}";
    }

    static int IsClassDefined(nint L)
    {
        if (lua_type(L, 1) == LUA_TSTRING) return TryGetClassMetaTable(L, lua_tostring(L, 1));
        lua_pushboolean(L, false);
        return 1;
    }

    static int GetClassMetaTable(nint L)
    {
        // Lua takes the topmost value as the single result: the class or nil for a string, false
        // for any other argument.
        IsClassDefined(L);
        return 1;
    }
}
