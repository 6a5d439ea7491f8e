/*
 * Builds the function tables through which Lua reaches the binding. Open gives Lua a new table
 * filled from s_library, while ClassDefinition.AddRegisterHelper copies Definer into a class
 * metatable. Both arrays share the registration delegates, so "method" on a class and "RegMethod"
 * in the library run the same code. Entries other than PrintUsingList, LoadFile and DoFile go
 * through Logged, which turns an exception into a log entry and an empty result.
 */
using System;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>The functions of the binding as Lua gets them. They are made once, as Lua keeps their addresses.</summary>
static class BindingLibrary
{
    /// <summary>
    /// These have to stay above Definer and s_library: static initialisers run in textual order, so
    /// arrays built before them would hold null functions. The flag is true for static members.
    /// </summary>
    static readonly lua_CFunction
        s_constructor = Logged(MemberRegistration.RegisterConstructor),
        s_base = Logged(ClassDefinition.LinkBaseClass),
        s_field = Logged(static L => MemberRegistration.RegisterField(L, false)),
        s_property = Logged(static L => MemberRegistration.RegisterProperty(L, false)),
        s_method = Logged(static L => MemberRegistration.RegisterMethod(L, false)),
        s_staticField = Logged(static L => MemberRegistration.RegisterField(L, true)),
        s_staticProperty = Logged(static L => MemberRegistration.RegisterProperty(L, true)),
        s_staticMethod = Logged(static L => MemberRegistration.RegisterMethod(L, true));

    /// <summary>What a new class offers for its definition.</summary>
    internal static readonly luaL_Reg[] Definer =
    [
        new("ctor", s_constructor), new("base", s_base),
        new("field", s_field), new("prop", s_property), new("method", s_method),
        new("sfield", s_staticField), new("sprop", s_staticProperty), new("smethod", s_staticMethod),
        new("EndDefine", Logged(ClassDefinition.EndDefine)),
    ];

    static readonly luaL_Reg[] s_library =
    [
        new("Using", Logged(ScriptNamespaces.Using)), new("CacheHostType", Logged(ClassTables.CacheHostType)),
        new("ClearHostTypeCache", Logged(ClassTables.ClearHostTypeCache)), new("ClearUsing", Logged(ScriptNamespaces.ClearUsing)),
        new("PrintUsingList", static _ => 0), new("DefineEnum", Logged(ClassDefinition.DefineEnum)), new("DefineClass", Logged(ClassDefinition.DefineClass)),
        new("BaseClass", s_base), new("IsClassDefined", Logged(ClassTables.IsClassDefined)), new("GetClassMetaTable", Logged(ClassTables.GetClassMetaTable)),
        new("RegSField", s_staticField), new("RegSProp", s_staticProperty), new("RegField", s_field), new("RegProp", s_property),
        new("RegCtor", s_constructor), new("RegSMethod", s_staticMethod), new("RegMethod", s_method),
        new("ListAllCachedType", Logged(ClassTables.ListAllCachedTypes)),
        new("LoadFile", ScriptLoading.LoadFile), new("DoFile", ScriptLoading.DoFile),
    ];

    internal static readonly lua_CFunction Open = static L =>
    {
        // luaL_newlib leaves the new table on top of the stack, where the returned 1 makes it the
        // result.
        luaL_newlib(L, s_library);
        return 1;
    };

    /// <summary>A fault of the binding is no error of the script: it is logged, and the script gets no result.</summary>
    static lua_CFunction Logged(lua_CFunction function) => L =>
    {
        int top = lua_gettop(L);
        try
        {
            return function(L);
        }
        catch (Exception e) when (e is not LuaException)
        {
            LogError(e.ToString());
            // Drops what the failed function left behind: with 2 arguments and 3 values pushed
            // since, the stack goes from 5 back to 2. A LuaException does not come here, as the
            // filter lets it travel on.
            lua_settop(L, top);
            return 0;
        }
    };
}
