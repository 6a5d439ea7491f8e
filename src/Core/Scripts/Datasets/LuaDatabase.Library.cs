using static NativeLua.LuaDLL;

namespace NativeLua;

// What scripts do with datasets themselves.
partial class LuaDatabase
{
    static readonly luaL_Reg[] s_library =
    [
        new("Load", static L =>
        {
            string name = luaL_checkstring(L, 1);
            if (PushLoaded(L, name)) return 1;
            if (!PushNew(L, name, true)) return 0;
            LuaTinker.Print(">>DatasetTool: load dataset: {0} succeeded!", name);
            return 1;
        }),
        new("Unload", static L =>
        {
            lua_pushboolean(L, Unload(L, luaL_checkstring(L, 1)));
            return 1;
        }),
        new("UnloadAll", static L =>
        {
            lua_pushboolean(L, UnloadAll(L));
            return 1;
        }),
    ];

    static readonly lua_CFunction s_openLibrary = static L =>
    {
        luaL_newlib(L, s_library);
        return 1;
    };
}
