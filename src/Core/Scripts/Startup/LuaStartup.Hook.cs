using System;
using System.Collections.Generic;
using Engine;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

// What every new state gets after the hooks of the game.
partial class LuaStartup
{
    static readonly Action<nint> s_prepareState = static _ =>
    {
        LuaDatabase.Open();
        CacheEngineTypes();
        LuaTinker.Hooks.FP_ReadObject.Clear();
        LuaTinker.Hooks.FP_ReadObject.Add(ReadDictionary);
    };

    /// <summary>Once and as the last, however often the scripts start again.</summary>
    static void InstallHook()
    {
        LuaInitHook.onLuaInit -= s_prepareState;
        LuaInitHook.onLuaInit += s_prepareState;
    }

    /// <summary>What scripts use most is then found without a search.</summary>
    static void CacheEngineTypes()
    {
        TypeHelper.CacheType<EngineObject>(false);
        TypeHelper.CacheType<Transform>(true);
        TypeHelper.CacheType<GameObject>(true);
        TypeHelper.CacheType<Component>(true);
        TypeHelper.CacheType<Behaviour>(true);
        TypeHelper.CacheType<Vector2>(true);
        TypeHelper.CacheType<Vector3>(true);
        TypeHelper.CacheType<Vector4>(true);
        TypeHelper.CacheType<Quaternion>(true);
        TypeHelper.CacheType<Camera>(true);
    }

    /// <summary>Lets scripts give a table where a method wants a dictionary. What the dictionary cannot hold is left out.</summary>
    static (bool, object?) ReadDictionary(nint L, int index, int luaType, Type? type)
    {
        if (luaType != LUA_TTABLE) return default;
        if (type == typeof(Dictionary<string, string>)) return (true, ReadFields(L, index, ReadText));
        if (type == typeof(Dictionary<string, object>)) return (true, ReadFields(L, index, ReadValue));
        return default;
    }

    static Dictionary<string, T> ReadFields<T>(nint L, int index, Func<nint, T?> read) where T : class
    {
        var fields = new Dictionary<string, T>();
        lua_checkstack(L, 1);
        lua_pushvalue(L, index);
        LuaDatabase.LuaTable_sForEach(L, (L, key) =>
        {
            if (read(L) is { } value) fields[key] = value;
        });
        return fields;
    }

    static string? ReadText(nint L) => lua_tostring(L, -1) is { Length: > 0 } text ? text : null;

    static object? ReadValue(nint L) => lua_type(L, -1) switch
    {
        LUA_TBOOLEAN => lua_toboolean(L, -1),
        LUA_TNUMBER => lua_tonumber(L, -1),
        LUA_TSTRING => lua_tostring(L, -1),
        _ => null,
    };
}
