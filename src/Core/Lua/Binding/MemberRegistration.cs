/*
 * Binds constructors, fields, properties and methods that a script names by text to the class at
 * stack index 1. Each entry point reads its text first, then calls ClassDefinition.ToDefinition,
 * and only then asks ClassTables for the class. The member found is wrapped in a MemberBase or
 * BoundMethod, pushed, and stored raw in the table. Fields, properties and methods finish in
 * Enter; constructors store their own names. On failure a constructor gives false, while the
 * others give no result, so a chained call would meet nil.
 */
using System;
using System.Collections.Generic;
using System.Reflection;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>Scripts name the members that they want to use. Each function gives its first argument back, so that the calls can be chained.</summary>
static class MemberRegistration
{
    /// <summary>The constructor without arguments is "new", one with two "new_2". An optional text lists the types.</summary>
    internal static int RegisterConstructor(nint L)
    {
        string list = lua_tostring(L, 2);
        ClassDefinition.ToDefinition(L);
        // The steps stop at the first that fails, so GetConstructor sees only a completely filled
        // array. It finds public constructors only; a structure that declares none without
        // arguments has none to find, and an empty list then gives false.
        if (ClassTables.ReadClassType(L, 1) is not { } type || !TryParseTypes(list, out Type[] types) || type.GetConstructor(types) is not { } constructor)
        {
            lua_pushboolean(L, false);
            return 1;
        }
        lua_pushobject(L, new BoundMethod(constructor));
        MakeMethod(L);
        if (types.Length == 0)
        {
            // Makes the class table itself callable. The copy of the method goes into the new
            // table and lua_setmetatable pops that table, so the method is on top again for the
            // store below.
            lua_createtable(L, 0, 1);
            lua_pushvalue(L, -2);
            RawSetField(L, -2, "__call");
            lua_setmetatable(L, 1);
        }
        // The name holds only the number of arguments: constructors for "int" and for "string" are
        // both "new_1", and the later one replaces the earlier.
        RawSetField(L, 1, types.Length == 0 ? "new" : $"new_{types.Length}");
        lua_pushvalue(L, 1);
        return 1;
    }

    static bool TryParseTypes(string list, out Type[] types)
    {
        // A blank list gives no names, so the loop is skipped and the constructor without
        // arguments is meant. "int, string" gives two names, the second trimmed below.
        string[] names = string.IsNullOrWhiteSpace(list) ? [] : list.Split(',');
        types = new Type[names.Length];
        for (int i = 0; i < names.Length; i++)
        {
            // The array may be partly filled when this gives false, so callers must not use it
            // then.
            if (_CurrentTypeHelper.ParseFullTypeName(names[i].Trim())?.type is not { } type) return false;
            types[i] = type;
        }
        return true;
    }

    internal static int RegisterField(nint L, bool isStatic) => Register<FieldInfo>(
        L, isStatic, "field", static (type, name, flags) => type.GetMember(name, MemberTypes.Field, flags), static field => field.FieldType,
        field => isStatic ? new StaticField(field) : new InstanceField(field));

    internal static int RegisterProperty(nint L, bool isStatic) => Register<PropertyInfo>(
        L, isStatic, "property", static (type, name, flags) => type.GetMember(name, MemberTypes.Property, flags),
        static property => property.PropertyType, property => isStatic ? new StaticProperty(property) : new InstanceProperty(property));

    /// <summary>
    /// The casts to T hold because find asks reflection for one kind of member only.
    /// </summary>
    static int Register<T>(
        nint L, bool isStatic, string kind, Func<Type, string, BindingFlags, MemberInfo[]> find, Func<T, Type> typeOf, Func<T, MemberBase> bind)
        where T : MemberInfo
    {
        string signature = lua_tostring(L, 2);
        ClassDefinition.ToDefinition(L);
        if (!_CurrentTypeHelper.ParseMemberSignature(signature, out string typeName, out string name)) name = signature.Trim();
        if (name == "" || ClassTables.ReadClassType(L, 1) is not { } type) return 0;

        MemberInfo[] members = find(type, name, Scope(isStatic));
        if (members.Length == 0)
        {
            LogError("There is no such " + kind + ": {0} in {1}", signature, type.FullName);
            return 0;
        }
        Type? wanted = typeName == "" ? null : _CurrentTypeHelper.FindType(typeName);
        // Without a type in the text the first member of that name is taken. With one, the
        // declared type must be exactly the same; a base class does not match.
        var member = (T?)Array.Find(members, member => typeName == "" || typeOf((T)member) == wanted);
        if (member == null)
        {
            LogError("There is no such " + kind + ": {0} with type {1} in {2}", name, typeName, type.FullName);
            return 0;
        }
        lua_pushobject(L, bind(member));
        return Enter(L, name);
    }

    internal static int RegisterMethod(nint L, bool isStatic)
    {
        string signature = lua_tostring(L, 2);
        ClassDefinition.ToDefinition(L);
        if (!lua_istable(L, 1) || !_CurrentTypeHelper.ParseMethodSignature(
            signature, out string returnType, out string name, out List<string>? typeArguments, out List<string>? arguments)) return 0;
        if (name == "" || ClassTables.ReadClassType(L, 1) is not { } type) return 0;

        // All overloads of the name are collected; SelectMethod then chooses by result, arguments
        // and type arguments. If it finds none, nothing is logged here.
        MethodInfo[] methods = Array.FindAll(type.GetMethods(Scope(isStatic)), method => method.Name == name);
        if (methods.Length == 0)
        {
            LogError("There is no such method: {0} in {1}", signature, type.FullName);
            return 0;
        }
        if (_CurrentTypeHelper.SelectMethod(methods, name, returnType, arguments, typeArguments) is not { } selected) return 0;
        // The type arguments are known as types only once a method is selected, so the check comes
        // here, before anything is pushed. A method that is not generic has none and passes.
        if (Array.Find(selected.GetGenericArguments(), static argument => !AllowedTypes.Contains(argument)) is { } refused)
        {
            LogError("Scripts may not use the class {0}, as they would with {1}", refused.FullName, signature);
            return 0;
        }
        lua_pushobject(L, new BoundMethod(selected));
        MakeMethod(L);
        return Enter(L, name);
    }

    static BindingFlags Scope(bool isStatic) => BindingFlags.Public | (isStatic ? BindingFlags.Static : BindingFlags.Instance);

    /// <summary>Puts the value on top of the stack into the class, under the name in argument 3 if there is one.</summary>
    static int Enter(nint L, string name)
    {
        // Registering two overloads under one name keeps only the later. A string as argument 3
        // gives the second a name of its own, and both stay.
        RawSetField(L, 1, lua_type(L, 3) == LUA_TSTRING ? lua_tostring(L, 3) : name);
        lua_pushvalue(L, 1);
        return 1;
    }
}
