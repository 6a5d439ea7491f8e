using System;
using System.Collections.Generic;
using Morvek.Core;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>
/// The tables in which scripts find classes: named and nested like the namespaces. Fields are read and written raw: what a script has put there
/// decides nothing.
/// </summary>
static class ScriptNamespaces
{
    internal const string GlobalNamespace = "_G", NamespaceName = "__NAMESPACE_FULLNAME__";

    /// <summary>Pushes the table of each level, made where there is none, and gives the index of the innermost.</summary>
    public static int PushNamespaceTable(nint L, string[]? parts)
    {
        parts ??= [];
        lua_checkstack(L, parts.Length + 4);
        lua_pushglobaltable(L);
        foreach (string part in parts)
        {
            RawGetField(L, -1, part);
            if (lua_istable(L, -1)) continue;
            lua_pop(L, 1);
            lua_newtable(L);
            lua_pushvalue(L, -1);
            RawSetField(L, -3, part);
        }
        lua_pushstring(L, parts.Length == 0 ? GlobalNamespace : TypeHelper.LinkNamespace(parts));
        RawSetField(L, -2, NamespaceName);
        return lua_gettop(L);
    }

    public static int PushNamespaceTable(nint L, Type type) => PushNamespaceTable(L, TypeHelper.GetNamespaceList(type));

    /// <summary>Makes nothing. False: a level is missing and nothing is pushed.</summary>
    public static bool TryPushNamespaceTable(nint L, List<string>? namespaces, out int tableIndex)
    {
        int top = tableIndex = lua_gettop(L);
        lua_checkstack(L, (namespaces?.Count ?? 0) + 4);
        lua_pushglobaltable(L);
        foreach (string part in namespaces ?? [])
        {
            RawGetField(L, -1, part);
            if (lua_istable(L, -1)) continue;
            lua_settop(L, top);
            tableIndex = 0;
            return false;
        }
        tableIndex = lua_gettop(L);
        return true;
    }

    internal static int Using(nint L)
    {
        string name = lua_type(L, 1) == LUA_TSTRING ? lua_tostring(L, 1) : "";
        if (name == "" || !TypeHelper.IsNamespaceExists(name)) return 0;
        PushNamespaceTable(L, name.Split('.'));
        _CurrentTypeHelper.AddNamespace(name);
        return 1;
    }

    internal static int ClearUsing(nint L)
    {
        _CurrentTypeHelper.ClearNamespace();
        return 0;
    }
}
