// Coroutines, as Lua has them. These tell which thread runs, so that it can be stopped.
#include "host.h"

// Gives the number of results, or -1 with the error on top of the stack.
static int step(lua_State *L, lua_State *thread, int arguments)
{
    if (!lua_checkstack(thread, arguments)) {
        lua_pushliteral(L, "too many arguments to resume");
        return -1;
    }
    if (lua_status(thread) == LUA_OK && lua_gettop(thread) == 0) {
        lua_pushliteral(L, "cannot resume dead coroutine");
        return -1;
    }
    lua_xmove(L, thread, arguments);
    host_place.script = thread;
    int status = lua_resume(thread, L, arguments);
    host_place.script = L;
    host_check(L);
    int results = status <= LUA_YIELD ? lua_gettop(thread) : 1;
    if (!lua_checkstack(L, results + 1)) {
        lua_pop(thread, results);
        lua_pushliteral(L, "too many results to resume");
        return -1;
    }
    lua_xmove(thread, L, results);
    return status <= LUA_YIELD ? results : -1;
}

static int resume(lua_State *L)
{
    lua_State *thread = lua_tothread(L, 1);
    luaL_argcheck(L, thread, 1, "coroutine expected");
    int results = step(L, thread, lua_gettop(L) - 1);
    lua_pushboolean(L, results >= 0);
    if (results < 0) results = 1;
    lua_insert(L, -1 - results);
    return results + 1;
}

static int call(lua_State *L)
{
    int results = step(L, lua_tothread(L, lua_upvalueindex(1)), lua_gettop(L));
    if (results >= 0) return results;
    if (lua_isstring(L, -1)) {
        luaL_where(L, 1);
        lua_insert(L, -2);
        lua_concat(L, 2);
    }
    return lua_error(L);
}

static int wrap(lua_State *L)
{
    luaL_checktype(L, 1, LUA_TFUNCTION);
    lua_State *thread = lua_newthread(L);
    lua_pushvalue(L, 1);
    lua_xmove(L, thread, 1);
    lua_pushcclosure(L, call, 1);
    return 1;
}

static const luaL_Reg s_coroutine[] = { { "resume", resume }, { "wrap", wrap }, { NULL, NULL } };

void host_openthreads(lua_State *L)
{
    lua_getglobal(L, "coroutine");
    luaL_setfuncs(L, s_coroutine, 0);
    lua_pop(L, 1);
}
