// How scripts get and set metatables.
#include "host.h"

static int traceError(lua_State *L)
{
    luaL_traceback(L, L, luaL_tolstring(L, 1, NULL), 1);
    return 1;
}

// Lua passes the error of a finaliser on to whatever script happens to run.
static int finalize(lua_State *L)
{
    lua_settop(L, 1);
    lua_pushcfunction(L, traceError);
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_pushvalue(L, 1);
    if (lua_pcall(L, 1, 0, 2) != LUA_OK) host_report(lua_tostring(L, -1));
    return 0;
}

static void guardFinalizer(lua_State *L, int metatable)
{
    lua_pushliteral(L, "__gc");
    lua_pushvalue(L, -1);
    lua_rawget(L, metatable);
    if (lua_isfunction(L, -1) && lua_tocfunction(L, -1) != finalize) {
        lua_pushcclosure(L, finalize, 1);
        lua_rawset(L, metatable);
    }
    else lua_pop(L, 2);
}

static void checkMetatable(lua_State *L)
{
    luaL_argcheck(L, lua_isnil(L, 2) || lua_istable(L, 2), 2, "nil or table expected");
    lua_settop(L, 2);
    if (lua_istable(L, 2)) guardFinalizer(L, 2);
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
    lua_setmetatable(L, 1);
    return 1;
}

// The metatable of a userdata tells native code what lies in it.
static int debugSetMetatable(lua_State *L)
{
    luaL_argcheck(L, !lua_isuserdata(L, 1), 1, "the metatable of a userdata cannot be changed");
    checkMetatable(L);
    lua_setmetatable(L, 1);
    return 1;
}

static const luaL_Reg s_base[] = { { "getmetatable", getMetatable }, { "setmetatable", setMetatable }, { NULL, NULL } };
static const luaL_Reg s_debug[] = { { "getmetatable", debugGetMetatable }, { "setmetatable", debugSetMetatable }, { NULL, NULL } };

void host_openmetatables(lua_State *L)
{
    pushView(L);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_environments);
    luaL_setfuncs(L, s_debug, 0);
    lua_pushglobaltable(L);
    luaL_setfuncs(L, s_base, 0);
    lua_pop(L, 1);
}
