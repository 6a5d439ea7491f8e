using static NativeLua.LuaDLL;

namespace NativeLua;

// The part of a name before its last "." leads through tables below the database's.
partial class LuaDatabase
{
    public static string[] GetDatasetTableList(string name) => name.Split('.');

    /// <summary>
    /// Pushes the database's table and so many below it, which are made where there are none. The result is the index of the last; 0
    /// without a database, when nothing is pushed.
    /// </summary>
    public static int PushNamespaceTable(nint L, string[] namespaces, int count)
    {
        luaL_checkstack(L, count + 4, ROOT_NAME);
        lua_getglobal(L, ROOT_NAME);
        if (!lua_istable(L, -1))
        {
            lua_pop(L, 1);
            return 0;
        }
        for (int i = 0; i < count; i++) luaL_getsubtable(L, -1, namespaces[i]);
        return lua_gettop(L);
    }

    /// <summary>The first name stands for the database itself. False: a table is missing and nothing was pushed.</summary>
    public static bool TryPushNamespaceTable(nint L, string[] namespaces, out int tableIndex)
    {
        int top = lua_gettop(L);
        luaL_checkstack(L, namespaces.Length + 4, ROOT_NAME);
        lua_getglobal(L, ROOT_NAME);
        for (int i = 1; i < namespaces.Length && lua_istable(L, -1); i++) lua_getfield(L, -1, namespaces[i]);
        bool found = lua_istable(L, -1);
        tableIndex = found ? lua_gettop(L) : 0;
        if (!found) lua_settop(L, top);
        return found;
    }
}
