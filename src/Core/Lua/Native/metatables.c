// How scripts get and set metatables.
#include "host.h"

static int traceError(lua_State *L)
{
    const char *error = luaL_tolstring(L, 1, NULL);
    if (!host_isstopped()) luaL_traceback(L, L, error, 1);   // else it has one
    return 1;
}

// Lua would call a script's finaliser where nothing can stop it, and pass its error on to whatever script happens to run. So Lua never sees that
// a table has one. A userdata that only the table holds, by a weak key, goes with it, and calls the finaliser that the metatable then has.
// Both are keys in the registry: the table of these userdata, and their metatable.
static const char s_guards, s_guard;

static int finalize(lua_State *L)
{
    lua_getuservalue(L, 1);
    if (!lua_getmetatable(L, 2)) return 0;
    lua_pushliteral(L, "__gc");
    lua_rawget(L, 3);
    if (!lua_isfunction(L, 4)) return 0;
    lua_State *thread = lua_newthread(L);   // where hooks are on
    lua_pushcfunction(thread, traceError);
    lua_pushvalue(L, 4);
    lua_pushvalue(L, 2);
    lua_xmove(L, thread, 2);
    struct host_time outer = host_beginfinalizer(thread);
    int status = host_pcall(thread, 1, 0, 1);
    if (status != LUA_OK) host_report(lua_tostring(thread, -1));
    if (!host_endfinalizer(outer)) return 0;
    lua_pushliteral(L, "__gc");   // it would take as long for the next table
    lua_pushnil(L);
    lua_rawset(L, 3);
    return 0;
}

static void guardTable(lua_State *L)
{
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_guards);
    lua_pushvalue(L, 1);
    lua_rawget(L, -2);
    if (lua_isnil(L, -1)) {
        lua_pushvalue(L, 1);
        lua_newuserdata(L, sizeof(intptr_t));
        *(intptr_t *)lua_touserdata(L, -1) = 0;
        lua_pushvalue(L, 1);
        lua_setuservalue(L, -2);
        lua_rawgetp(L, LUA_REGISTRYINDEX, &s_guard);
        lua_setmetatable(L, -2);
        lua_rawset(L, -4);
    }
    lua_pop(L, 2);
}

// The table is argument 1, its metatable or nil argument 2.
static int setGuarded(lua_State *L)
{
    if (lua_istable(L, 1) && lua_istable(L, 2)) {
        lua_pushliteral(L, "__gc");
        lua_pushvalue(L, 3);
        lua_rawget(L, 2);
        if (!lua_isnil(L, 4)) {
            guardTable(L);
            // No memory is taken here: another table could lose its finaliser meanwhile.
            lua_pushvalue(L, 3);
            lua_pushnil(L);
            lua_rawset(L, 2);
            lua_pushvalue(L, 2);
            lua_setmetatable(L, 1);
            lua_rawset(L, 2);
            lua_settop(L, 1);
            return 1;
        }
        lua_settop(L, 2);
    }
    lua_setmetatable(L, 1);
    return 1;
}

static void checkMetatable(lua_State *L)
{
    luaL_argcheck(L, lua_isnil(L, 2) || lua_istable(L, 2), 2, "nil or table expected");
    lua_settop(L, 2);
}

// The metatable that the environments of scripts share: thousands of them would not fit in the processor's cache. Its key in the registry.
static const char s_environments;

// Pushes a metatable with which a table shows the globals.
static void pushView(lua_State *L)
{
    lua_createtable(L, 0, 1);
    lua_pushglobaltable(L);
    lua_setfield(L, -2, "__index");
}

HOST_API void host_showglobals(lua_State *L)
{
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_environments);
    lua_setmetatable(L, -2);
}

// A script that asks for the shared one gets its own, which it may change.
static int pushMetatable(lua_State *L)
{
    luaL_checkany(L, 1);
    if (!lua_getmetatable(L, 1)) return 0;
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_environments);
    int isShared = lua_rawequal(L, -1, -2);
    lua_pop(L, 1);
    if (!isShared) return 1;
    pushView(L);
    lua_pushvalue(L, -1);
    return lua_setmetatable(L, 1);
}

static int getMetatable(lua_State *L)
{
    if (!pushMetatable(L)) lua_pushnil(L);
    else luaL_getmetafield(L, 1, "__metatable");
    return 1;
}

static int debugGetMetatable(lua_State *L)
{
    if (!pushMetatable(L)) lua_pushnil(L);
    return 1;
}

static int setMetatable(lua_State *L)
{
    luaL_checktype(L, 1, LUA_TTABLE);
    checkMetatable(L);
    if (luaL_getmetafield(L, 1, "__metatable")) return luaL_error(L, "cannot change a protected metatable");
    return setGuarded(L);
}

// The metatable of a userdata tells native code what lies in it.
static int debugSetMetatable(lua_State *L)
{
    luaL_argcheck(L, !lua_isuserdata(L, 1), 1, "the metatable of a userdata cannot be changed");
    checkMetatable(L);
    return setGuarded(L);
}

static const luaL_Reg s_base[] = { { "getmetatable", getMetatable }, { "setmetatable", setMetatable }, { NULL, NULL } };
static const luaL_Reg s_debug[] = { { "getmetatable", debugGetMetatable }, { "setmetatable", debugSetMetatable }, { NULL, NULL } };

void host_openmetatables(lua_State *L)
{
    pushView(L);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_environments);
    lua_newtable(L);
    lua_pushcfunction(L, finalize);
    lua_setfield(L, -2, "__gc");
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_guard);
    lua_newtable(L);
    lua_createtable(L, 0, 1);
    lua_pushliteral(L, "k");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_guards);

    lua_getglobal(L, "debug");
    luaL_setfuncs(L, s_debug, 0);
    lua_pushglobaltable(L);
    luaL_setfuncs(L, s_base, 0);
    lua_pop(L, 2);
}
