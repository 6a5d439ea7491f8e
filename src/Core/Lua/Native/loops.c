// Functions of Lua's own whose loops could go on for longer than a script may run. Nothing interrupts a native function from outside, so these
// see to it that it ends, and leave the work to Lua's.
#include "host.h"

// A sort of fewer values ends soon in any case. So many are more than a table has room for.
enum { MANY = 10000, TOO_MANY = 1 << 24 };

// Of the name of a module, or of the places where it could be.
enum { LONGEST_NAME = 1000, LONGEST_PATH = 10000 };

static struct { lua_CFunction sort, insert, remove, rep, require; } s_lua;

static int isLess(lua_State *L)
{
    host_check(L);
    lua_pushboolean(L, lua_compare(L, 1, 2, LUA_OPLT));
    return 1;
}

// While a script's own function compares, that can be stopped.
static int sort(lua_State *L)
{
    if (lua_isnoneornil(L, 2) && lua_istable(L, 1) && lua_rawlen(L, 1) > MANY) {
        lua_settop(L, 1);
        lua_pushcfunction(L, isLess);
    }
    return s_lua.sort(L);
}

// Both move all values behind the place, and a metamethod may give any length.
static void checkLength(lua_State *L)
{
    if (!luaL_getmetafield(L, 1, "__len")) return;
    lua_pop(L, 1);
    luaL_argcheck(L, luaL_len(L, 1) < TOO_MANY, 1, "no table is as long as this one says");
}

static int insert(lua_State *L)
{
    checkLength(L);
    return s_lua.insert(L);
}

static int removeValue(lua_State *L)
{
    checkLength(L);
    return s_lua.remove(L);
}

static int rep(lua_State *L)
{
    size_t length, between;
    luaL_checklstring(L, 1, &length);
    luaL_checkinteger(L, 2);
    luaL_optlstring(L, 3, "", &between);
    if (length + between > 0) return s_lua.rep(L);
    lua_pushliteral(L, "");
    return 1;
}

// The error quotes the name several times. As a message handler this gets its own errors, and each would be several times as long as the last.
static int require(lua_State *L)
{
    luaL_argcheck(L, lua_rawlen(L, 1) <= LONGEST_NAME, 1, "no module has such a long name");
    return s_lua.require(L);
}

static int searchPath(lua_State *L)
{
    luaL_argcheck(L, lua_rawlen(L, 1) <= LONGEST_NAME, 1, "no module has such a long name");
    luaL_argcheck(L, lua_rawlen(L, 2) <= LONGEST_PATH, 2, "the path is too long");
    return host_searchpath(L);
}

void host_openloops(lua_State *L)
{
    lua_getglobal(L, "table");
    s_lua.sort = host_replace(L, "sort", sort);
    s_lua.insert = host_replace(L, "insert", insert);
    s_lua.remove = host_replace(L, "remove", removeValue);
    lua_getglobal(L, "string");
    s_lua.rep = host_replace(L, "rep", rep);
    lua_getglobal(L, "package");
    host_replace(L, "searchpath", searchPath);
    lua_getglobal(L, "require");
    s_lua.require = lua_tocfunction(L, -1);
    lua_getupvalue(L, -1, 1);   // the library's table, where it looks for the ways to find a module
    lua_pushcclosure(L, require, 1);
    lua_setglobal(L, "require");
    lua_pop(L, 4);
}
