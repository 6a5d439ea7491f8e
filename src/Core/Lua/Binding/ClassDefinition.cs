using System;
using Morvek.Core;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>
/// How a script defines a class or enumeration that it wants to use. A class in Lua is a metatable with the members that scripts registered. The
/// same table serves its objects, and an empty table that stands for the class itself in the table of its namespace.
/// </summary>
static class ClassDefinition
{
    public static string GetNameInLua(Type type, string? aliasName) =>
        string.IsNullOrEmpty(aliasName) ? TypeHelper.ToGenericTypeString(type) : aliasName;

    internal static int DefineClass(nint L)
    {
        string name = lua_tostring(L, 1);
        string alias = lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : "";
        Type? type = _CurrentTypeHelper.ParseFullTypeName(name)?.type;
        if (type == null || !AllowedTypes.Contains(type))
        {
            LogError(type == null ? "class type not found: {0}" : "Scripts may not use the class {0}", name);
            LogError("Define class failed! {0}", name);
            return 0;
        }
        bool isKnown = ClassTables.PushMeta(L, type);
        int metaTable = isKnown ? lua_gettop(L) : PushClassMetaTable(L, type, alias);
        Enter(L, type, name, alias, metaTable);
        if (isKnown) RawGetField(L, metaTable, "__static_instance");
        else ClassTables.CacheType(L, type, metaTable);
        return 1;
    }

    /// <summary>
    /// Gives the class its name in the namespace. All scripts that define it share its members, whatever each of them calls it: its objects have only one
    /// metatable.
    /// </summary>
    static void Enter(nint L, Type type, string name, string alias, int metaTable)
    {
        int top = lua_gettop(L), space = ScriptNamespaces.PushNamespaceTable(L, type);
        string nameInLua = GetNameInLua(type, alias);
        RawGetField(L, metaTable, "__static_instance");
        RawGetField(L, space, nameInLua);
        if (!lua_rawequal(L, -1, -2))
        {
            if (type.IsGenericType && alias == "") LogError("class: {0} should use alias in lua!", name);
            if (alias != "") _CurrentAliasBank.Add(TypeHelper.ToGenericTypeString(type), alias, type.Namespace);
            lua_pushvalue(L, metaTable);
            RawSetField(L, space, "@" + nameInLua);
            lua_pop(L, 1);
            RawSetField(L, space, nameInLua);
        }
        lua_settop(L, top);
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
        if (type.IsValueType)
        {
            lua_pushcfunction(L, ObjectCache.AreEqual);
            RawSetField(L, table, "__eq");
        }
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
        luaL_setfuncs(L, BindingLibrary.Definer, 0);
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

    internal static string FullName(Type type) => type.FullName ?? type.Name;

    /// <summary>
    /// Puts the metatable in the place of argument 1 when that is the table that stands for the class, as who defines a class again gets it. Objects do not
    /// look there: what the script adds has to go into the metatable.
    /// </summary>
    internal static void ToDefinition(nint L)
    {
        if (!lua_istable(L, 1) || !lua_getmetatable(L, 1)) return;
        RawGetField(L, -1, "__static_instance");
        bool standsForClass = lua_rawequal(L, -1, 1);
        lua_pop(L, 1);
        if (standsForClass) lua_replace(L, 1);
        else lua_pop(L, 1);
    }

    /// <summary>Makes the members of the direct base class members of the class. Gives all arguments back.</summary>
    internal static int LinkBaseClass(nint L)
    {
        int top = lua_gettop(L);
        ToDefinition(L);
        if (lua_istable(L, 1)) LinkBase(L);
        lua_settop(L, top);
        return top;
    }

    static void LinkBase(nint L)
    {
        if (ClassTables.ReadClassType(L, 1) is not { } type)
        {
            LogError("Set base class failed! no class's metatable specified!");
            return;
        }
        if (lua_type(L, 2) == LUA_TSTRING && lua_tostring(L, 2) is { Length: > 0 } name)
        {
            ClassTables.TryGetClassMetaTable(L, name);
            // Other scripts may know it by another name only.
            if (lua_isnil(L, -1) && !(_CurrentTypeHelper.ParseFullTypeName(name)?.type is { } named && ClassTables.PushMeta(L, named)))
            {
                LogError("No script has defined the class '{0}' yet, so it is no base of {1}.", name, type.FullName);
                return;
            }
        }
        else if (lua_istable(L, 2)) lua_pushvalue(L, 2);
        else
        {
            LogError("Invalid Argument: {0} !", lua_tostring(L, 2));
            return;
        }
        if (ClassTables.ReadClassType(L, -1) is not { } baseType) LogError("Set base class failed! no class's metatable specified!");
        else if (!TypeHelper.IsBaseOn(type, baseType)) LogError("\"{0}\" is not base on \"{1}\"!", type.FullName, baseType.FullName);
        else if (ClassTables.PushMeta(L, baseType)) RawSetField(L, 1, "__parent");
    }

    internal static int EndDefine(nint L)
    {
        DebugCheckMetaTable(L, 1);
        if (lua_istable(L, 1))
        {
            lua_getfield(L, 1, "__name");
            bool named = lua_tostring(L, -1) != "";
            lua_pop(L, 1);
            if (!named || ClassTables.ReadClassType(L, 1) == null) LogError("Invalid EndDefine call!");
        }
        return Math.Min(lua_gettop(L), 1);
    }

    /// <summary>Puts a table of the names and their values into the namespace.</summary>
    internal static int DefineEnum(nint L)
    {
        string name = lua_tostring(L, 1);
        string alias = lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : "";
        if (_CurrentTypeHelper.FindType(name) is not { IsEnum: true } type)
        {
            LogError("enum type not found: {0}", name);
            return 0;
        }
        int space = ScriptNamespaces.PushNamespaceTable(L, type);
        lua_newtable(L);
        foreach (string entry in Enum.GetNames(type))
        {
            PushObject(L, Enum.Parse(type, entry));
            RawSetField(L, -2, entry);
        }
        string nameInLua = GetNameInLua(type, alias);
        if (alias != "") TypeHelper.AddAlias(alias, type);
        else if (name != nameInLua)
        {
            // Scripts also find it by the name that they gave, as in Engine['Engine.KeyCode'].
            lua_pushvalue(L, -1);
            RawSetField(L, space, name);
        }
        RawSetField(L, space, nameInLua);
        return 0;
    }
}
