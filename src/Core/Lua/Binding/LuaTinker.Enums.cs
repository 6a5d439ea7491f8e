/*
 * Defines an enumeration for scripts as a plain Lua table from entry names to enum values, stored
 * in the table of its namespace.
 */
using System;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>Puts a table of the names and their values into the namespace.</summary>
    static int DefineEnum(nint L)
    {
        string name = lua_tostring(L, 1);
        string alias = lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : "";
        // The pattern rejects both an unknown name and a type that is no enumeration.
        if (_CurrentTypeHelper.FindType(name) is not { IsEnum: true } type)
        {
            LogError("enum type not found: {0}", name);
            return 0;
        }
        int space = PushNamespaceTable(L, type);
        lua_newtable(L);
        foreach (string entry in Enum.GetNames(type))
        {
            PushObject(L, Enum.Parse(type, entry));
            RawSetField(L, -2, entry);
        }
        // Without an alias the key is the name just as the script wrote it.
        RawSetField(L, space, alias == "" ? name : alias);
        if (alias != "") TypeHelper.AddAlias(alias, type);
        return 0;
    }
}
