using System;
using System.Text;
using Morvek.Base;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>What every script finds besides Lua's own functions.</summary>
static class LuaGlobals
{
    /// <summary>Takes the place of Lua's print, whose output nobody would see.</summary>
    public static readonly lua_CFunction luaB_print = static L =>
    {
        int count = lua_gettop(L);
        StringBuilder? text = StringBuilderPool.Alloc();
        try
        {
            lua_getglobal(L, "tostring");
            for (int i = 1; i <= count; i++)
            {
                lua_pushvalue(L, -1);
                lua_pushvalue(L, i);
                lua_call(L, 1, 1);
                if (!lua_isstring(L, -1)) return luaL_error(L, "'tostring' must return a string to 'print'", []);
                if (i > 1) text.Append('\t');
                text.Append(lua_tostring(L, -1));
                lua_pop(L, 1);
            }
            Print(text.ToString());
            return 0;
        }
        catch (Exception e) when (e is not LuaException)
        {
            return luaL_error(L, "host exception: {0},stack:{1}", e.Message, e.StackTrace);
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    };

    /// <summary>A table with room for so many elements and fields.</summary>
    public static readonly lua_CFunction luaB_createtable = static L =>
    {
        lua_createtable(L, Math.Max(0, luaL_optinteger(L, 1, 0)), Math.Max(0, luaL_optinteger(L, 2, 0)));
        return 1;
    };
}
