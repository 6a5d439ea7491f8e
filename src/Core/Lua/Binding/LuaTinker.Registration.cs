/*
 * Resolves the text that a script gives for a field, property or method to a reflected member, and
 * stores a handle for it in the class table at stack index 1. Fields and properties share
 * Register, which receives their differences as delegates; methods go through SelectMethod, which
 * settles on one overload. Both paths end in Enter, which writes the table and leaves the class as
 * the result. A failure on the way returns no result and never reaches Enter. EndDefine closes a
 * definition with checks that only log.
 */
using System;
using System.Collections.Generic;
using System.Reflection;
using static NativeLua.LuaDLL;

namespace NativeLua;

// Scripts name the members that they want to use. Each function gives its first argument back, so that the calls can be chained.
partial class LuaTinker
{
    static int RegisterField(nint L, bool isStatic) => Register<FieldInfo>(
        L, isStatic, "field", static (type, name, flags) => type.GetMember(name, MemberTypes.Field, flags), static field => field.FieldType,
        field => isStatic ? new StaticField(field) : new InstanceField(field));

    static int RegisterProperty(nint L, bool isStatic) => Register<PropertyInfo>(
        L, isStatic, "property", static (type, name, flags) => type.GetMember(name, MemberTypes.Property, flags),
        static property => property.PropertyType, property => isStatic ? new StaticProperty(property) : new InstanceProperty(property));

    static int Register<T>(
        nint L, bool isStatic, string kind, Func<Type, string, BindingFlags, MemberInfo[]> find, Func<T, Type> typeOf, Func<T, MemberBase> bind)
        where T : MemberInfo
    {
        string signature = lua_tostring(L, 2);
        // A text that the parser refuses is taken whole, without outer blanks, as the name.
        if (!_CurrentTypeHelper.ParseMemberSignature(signature, out string typeName, out string name)) name = signature.Trim();
        if (name == "" || ReadClassType(L, 1) is not { } type) return 0;

        MemberInfo[] members = find(type, name, Scope(isStatic));
        if (members.Length == 0)
        {
            LogError("There is no such " + kind + ": {0} in {1}", signature, type.FullName);
            return 0;
        }
        // A type that is named but not found leaves null here. No member's type equals null, so
        // the search ends in the error below and not in a match by name alone.
        Type? wanted = typeName == "" ? null : _CurrentTypeHelper.FindType(typeName);
        var member = (T?)Array.Find(members, member => typeName == "" || typeOf((T)member) == wanted);
        if (member == null)
        {
            LogError("There is no such " + kind + ": {0} with type {1} in {2}", name, typeName, type.FullName);
            return 0;
        }
        lua_pushobject(L, bind(member));
        return Enter(L, name);
    }

    static int RegisterMethod(nint L, bool isStatic)
    {
        string signature = lua_tostring(L, 2);
        if (!lua_istable(L, 1) || !_CurrentTypeHelper.ParseMethodSignature(
            signature, out string returnType, out string name, out List<string>? typeArguments, out List<string>? arguments)) return 0;
        if (name == "" || ReadClassType(L, 1) is not { } type) return 0;

        MethodInfo[] methods = Array.FindAll(type.GetMethods(Scope(isStatic)), method => method.Name == name);
        if (methods.Length == 0)
        {
            LogError("There is no such method: {0} in {1}", signature, type.FullName);
            return 0;
        }
        if (_CurrentTypeHelper.SelectMethod(methods, name, returnType, arguments, typeArguments) is not { } selected) return 0;
        lua_pushobject(L, new BoundMethod(selected));
        MakeMethod(L);
        return Enter(L, name);
    }

    /// <summary>
    /// Without FlattenHierarchy, reflection leaves out the static members of base classes, while
    /// inherited instance members are found.
    /// </summary>
    static BindingFlags Scope(bool isStatic) => BindingFlags.Public | (isStatic ? BindingFlags.Static : BindingFlags.Instance);

    /// <summary>Puts the value on top of the stack into the class, under the name in argument 3 if there is one.</summary>
    static int Enter(nint L, string name)
    {
        // When the script gave two arguments, index 3 is the new value itself, which is no string,
        // so the name from the signature is used. Unlike lua_isstring, this test does not take a
        // number for a name.
        RawSetField(L, 1, lua_type(L, 3) == LUA_TSTRING ? lua_tostring(L, 3) : name);
        lua_pushvalue(L, 1);
        return 1;
    }

    static int EndDefine(nint L)
    {
        DebugCheckMetaTable(L, 1);
        if (lua_istable(L, 1))
        {
            lua_getfield(L, 1, "__name");
            bool named = lua_tostring(L, -1) != "";
            lua_pop(L, 1);
            if (!named || ReadClassType(L, 1) == null) LogError("Invalid EndDefine call!");
        }
        // The result is whatever lies on top, so the name must be popped above. A call without
        // arguments gives nothing back.
        return Math.Min(lua_gettop(L), 1);
    }
}
