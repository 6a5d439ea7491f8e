/*
 * Registers constructors on a class metatable and links it to the metatable of its base class.
 * Both take the table as argument 1 and learn the type from it through ReadClassType. A
 * constructor is looked up by its parsed argument types, wrapped in a BoundMethod and stored as a
 * function; a base class is checked against the type and stored as "__parent".
 */
using System;
using System.Reflection;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>The constructor without arguments is "new", one with two "new_2". An optional text lists the types.</summary>
    static int RegisterConstructor(nint L)
    {
        string list = lua_tostring(L, 2);
        // An unknown type name, or a list that fits no public constructor, gives the script false.
        if (ReadClassType(L, 1) is not { } type || !TryParseTypes(list, out Type[] types) || type.GetConstructor(types) is not { } constructor)
        {
            lua_pushboolean(L, false);
            return 1;
        }
        lua_pushobject(L, new BoundMethod(constructor));
        MakeMethod(L);
        if (types.Length == 0)
        {
            // Makes the class table itself callable. lua_setmetatable pops the helper table, which
            // leaves the function on top for the store below.
            lua_createtable(L, 0, 1);
            lua_pushvalue(L, -2);
            RawSetField(L, -2, "__call");
            lua_setmetatable(L, 1);
        }
        // The name carries only the count, so a second constructor with two arguments replaces the
        // first "new_2".
        RawSetField(L, 1, types.Length == 0 ? "new" : $"new_{types.Length}");
        lua_pushvalue(L, 1);
        return 1;
    }

    /// <summary>
    /// An empty list gives an empty array, which selects the constructor without arguments. After
    /// false the array is only partly filled.
    /// </summary>
    static bool TryParseTypes(string list, out Type[] types)
    {
        string[] names = string.IsNullOrWhiteSpace(list) ? [] : list.Split(',');
        types = new Type[names.Length];
        for (int i = 0; i < names.Length; i++)
        {
            if (_CurrentTypeHelper.ParseFullTypeName(names[i].Trim())?.type is not { } type) return false;
            types[i] = type;
        }
        return true;
    }

    /// <summary>Makes the members of the direct base class members of the class. Gives all arguments back.</summary>
    static int LinkBaseClass(nint L)
    {
        int top = lua_gettop(L);
        if (lua_istable(L, 1)) LinkBase(L);
        lua_settop(L, top);
        return top;
    }

    static void LinkBase(nint L)
    {
        if (ReadClassType(L, 1) is not { } type)
        {
            LogError("Set base class failed! no class's metatable specified!");
            return;
        }
        // An empty string fails this test and ends as an invalid argument.
        if (lua_type(L, 2) == LUA_TSTRING && lua_tostring(L, 2) is { Length: > 0 } name)
        {
            TryGetClassMetaTable(L, name);
            if (lua_isnil(L, -1)) return;
        }
        else if (lua_istable(L, 2)) lua_pushvalue(L, 2);
        else
        {
            LogError("Invalid Argument: {0} !", lua_tostring(L, 2));
            return;
        }
        // Argument 2 may be the table that stands for the class, so the metatable is fetched anew
        // by type.
        if (ReadClassType(L, -1) is not { } baseType) LogError("Set base class failed! no class's metatable specified!");
        else if (!Morvek.Core.TypeHelper.IsBaseOn(type, baseType)) LogError("\"{0}\" is not base on \"{1}\"!", type.FullName, baseType.FullName);
        else if (PushMeta(L, baseType)) RawSetField(L, 1, "__parent");
    }
}
