using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

// Each takes the table from the top of the stack and calls the body with every key of one kind, its value on top. False: it is no table.
partial class LuaDatabase
{
    /// <summary>False: the key at the index is of another kind.</summary>
    delegate bool KeyReader<T>(nint L, int index, out T key);

    static readonly KeyReader<string>
        s_anyText = static (L, index, out key) =>
        {
            bool isText = lua_type(L, index) == LUA_TSTRING;
            key = isText ? lua_tostring(L, index) : "";
            return isText;
        },
        s_text = static (L, index, out key) => s_anyText(L, index, out key) && key != DATASET_KEY_NAME;

    static readonly KeyReader<double> s_number = static (L, index, out key) =>
    {
        key = lua_tonumber(L, index);
        return lua_type(L, index) == LUA_TNUMBER;
    };

    static readonly KeyReader<int> s_integer = static (L, index, out key) =>
    {
        bool isNumber = s_number(L, index, out double number);
        key = (int)number;
        return isNumber && key == number;
    };

    /// <summary>Texts, but for the name that the database gives to a dataset.</summary>
    public static bool LuaTable_sForEach(nint L, Action<nint, string> loopBody) => ForEach(L, s_text, loopBody);

    /// <summary>Whole numbers.</summary>
    public static bool LuaTable_iForEach(nint L, Action<nint, int> loopBody) => ForEach(L, s_integer, loopBody);

    /// <summary>All numbers.</summary>
    public static bool LuaTable_dForEach(nint L, Action<nint, double> loopBody) => ForEach(L, s_number, loopBody);

    static bool ForEach<T>(nint L, KeyReader<T> read, Action<nint, T> loopBody)
    {
        if (!lua_istable(L, -1)) return false;
        int table = lua_gettop(L);
        luaL_checkstack(L, 8, null);
        try
        {
            lua_pushnil(L);
            while (lua_next(L, table))
            {
                if (read(L, table + 1, out T key)) loopBody(L, key);
                lua_settop(L, table + 1);
            }
        }
        finally
        {
            lua_settop(L, table - 1);
        }
        return true;
    }
}
