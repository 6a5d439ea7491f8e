using System;
using System.Collections.Generic;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

// Values of datasets and of Lua text by the type that is wanted. The stack stays as it is, also when a value is of another kind.
partial class LuaDatabase
{
    /// <summary>The elements of the array that an expression like "items.weapons" gives; none when there is no table.</summary>
    public List<T> GetTableIValues<T>(string cmd)
    {
        using Query? query = CreateQuery(cmd, nameof(GetTableIValues));
        using var values = GlobalBuffer<T>.Get();
        if (query == null || !query.Validate()) return [];
        for (int i = 1, count = (int)lua_rawlen(L, -1); i <= count; i++)
        {
            lua_rawgeti(L, -1, i);
            values.Add(LuaTinker.Pop<T>(L)!);
        }
        return values.ToList();
    }

    /// <summary>Runs Lua text and gives the last of its results.</summary>
    public T? QueryStringValue<T>(string code)
    {
        Run(code, out T? value);
        return value;
    }

    /// <summary>The value of an expression, the last one if it has more.</summary>
    public T? QueryValue<T>(string cmd) => QueryStringValue<T>("return " + cmd);

    /// <summary>The value behind a path of keys in a loaded dataset.</summary>
    public T? QueryValue<T>(string dataset, object?[]? xpath)
    {
        _PushDatasetValueXPath(dataset, xpath);
        return LuaTinker.Pop<T>(L);
    }

    /// <summary>False: the expression failed, or has no value that can be read as that type.</summary>
    public bool TryGetValue<T>(string cmd, out T? value)
    {
        value = default;
        try
        {
            return Run("return " + cmd, out value);
        }
        catch (Exception)
        {
            return false;
        }
    }

    bool Run<T>(string code, out T? value)
    {
        int top = lua_gettop(L);
        try
        {
            bool found = DoString(code, 1, true) > 0;
            value = found ? LuaTinker.Pop<T>(L) : default;
            return found;
        }
        finally
        {
            lua_settop(L, top);
        }
    }
}
