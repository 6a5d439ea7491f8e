using Morvek.Base;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Network;

/// <summary>The scripts' library for network messages. It has no functions as long as the game has no network client.</summary>
public static class LuaNetProto
{
    public const string LIB_NAME = "LuaNetProto";

    static readonly lua_CFunction s_open = static L =>
    {
        lua_newtable(L);
        return 1;
    };

    public static void Initialize()
    {
        nint L = LuaTasker.GetLuaMainThread();
        if (L == 0)
        {
            ULogFile.sharedInstance.LogError("LuaNetProto.Initialize fail due to the LuaState is NULL.");
            return;
        }
        luaL_requiref(L, LIB_NAME, s_open, true);
        lua_pop(L, 1);
    }
}
