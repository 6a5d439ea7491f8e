using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Goes through a table of Lua. Each walk takes the table from the top of the stack and calls the body with every key of one kind, its value on
/// top of the stack. False: it is no table.
/// </summary>
static class TableWalk
{
    /// <summary>False: the key at the index is of another kind.</summary>
    public delegate bool KeyReader<T>(nint L, int index, out T key);

    public static readonly KeyReader<string>
        AnyText = static (L, index, out key) =>
        {
            bool isText = lua_type(L, index) == LUA_TSTRING;
            key = isText ? lua_tostring(L, index) : "";
            return isText;
        },
        Text = static (L, index, out key) => AnyText(L, index, out key) && key != LuaDatabase.DATASET_KEY_NAME;

    public static readonly KeyReader<double> Number = static (L, index, out key) =>
    {
        key = lua_tonumber(L, index);
        return lua_type(L, index) == LUA_TNUMBER;
    };

    public static readonly KeyReader<int> Integer = static (L, index, out key) =>
    {
        bool isNumber = Number(L, index, out double number);
        key = (int)number;
        return isNumber && key == number;
    };

    /// <summary>Texts, but for the name that the database gives to a dataset.</summary>
    public static bool ForEachText(nint L, Action<nint, string> loopBody) => ForEach(L, Text, loopBody);

    public static bool ForEach<T>(nint L, KeyReader<T> read, Action<nint, T> loopBody)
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
