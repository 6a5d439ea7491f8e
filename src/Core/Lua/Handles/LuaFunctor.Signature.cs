using System;
using System.Collections.Generic;
using System.Globalization;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaFunctor
{
    /// <summary>
    /// The function that a text like "int Tool.Add( int a, int b )" names, with the types that it declares. "local.Add" is looked for
    /// in the table on top of the stack and "-2.Add" in the one at that index. Holds nothing when there is no such function or type.
    /// </summary>
    public LuaFunctor(nint L, string signature, bool luaGC, TypeHelper? typeHelper, string? debugName) : base(L)
    {
        if (L == 0) return;
        int top = lua_gettop(L);
        try
        {
            if (Declare(signature, typeHelper ?? TypeHelper.sharedInstance, out string path) && PushFunction(path)) Bind(-1, luaGC);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    bool Declare(string signature, TypeHelper types, out string path)
    {
        if (!types.ParseMethodSignature(signature, out string result, out path, out _, out List<string>? arguments)) return false;
        m_returnType = result == "" ? typeof(void) : types.FindType(result);
        if (m_returnType == null) return false;
        if (arguments == null) return true;
        m_parametersType = new Type[arguments.Count];
        for (int i = 0; i < arguments.Count; i++)
        {
            if (types.FindType(arguments[i]) is not { } type) return false;
            m_parametersType[i] = type;
        }
        return true;
    }

    bool PushFunction(string path)
    {
        string name = TypeHelper.RemoveNamespace(path, out List<string>? tables);
        PushTable(tables);
        if (!lua_istable(m_L, -1)) return false;
        lua_getfield(m_L, -1, name);
        return lua_isfunction(m_L, -1);
    }

    void PushTable(List<string>? path)
    {
        if (path == null) lua_pushglobaltable(m_L);
        else if (path.Count == 1 && TryParseIndex(path[0], out int index))
        {
            if (index != 0 && Math.Abs((long)index) <= lua_gettop(m_L)) lua_pushvalue(m_L, index);
            else lua_pushnil(m_L);
        }
        else
        {
            lua_getglobal(m_L, path[0]);
            for (int i = 1; i < path.Count && lua_istable(m_L, -1); i++) lua_getfield(m_L, -1, path[i]);
        }
    }

    static bool TryParseIndex(string text, out int index)
    {
        index = -1;
        return text == "local" || int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out index);
    }
}
