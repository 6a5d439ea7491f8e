// Reads and writes that may reach a metamethod. A table without a metatable is reached directly.
#include <math.h>
#include "host.h"

static int isPlain(lua_State *L, int index)
{
    if (!lua_istable(L, index)) return 0;
    if (!lua_getmetatable(L, index)) return 1;
    lua_pop(L, 1);
    return 0;
}

static int isKey(lua_State *L, int index)
{
    int type = lua_type(L, index);
    return type != LUA_TNIL && (type != LUA_TNUMBER || !isnan(lua_tonumber(L, index)));
}

static int get(lua_State *L) { lua_gettable(L, 1); return 1; }
static int set(lua_State *L) { lua_settable(L, 1); return 0; }
static int rawSet(lua_State *L) { lua_rawset(L, 1); return 0; }
static int getNamed(lua_State *L) { lua_getfield(L, 1, lua_touserdata(L, 2)); return 1; }
static int setNamed(lua_State *L) { lua_setfield(L, 1, lua_touserdata(L, 2)); return 0; }

HOST_API int host_gettable(lua_State *L, int index)
{
    if (isPlain(L, index)) { lua_rawget(L, index); return LUA_OK; }
    lua_pushvalue(L, index);
    lua_insert(L, -2);
    return host_protect(L, get, 2, 1);
}

HOST_API int host_settable(lua_State *L, int index)
{
    if (isPlain(L, index) && isKey(L, -2)) { lua_rawset(L, index); return LUA_OK; }
    lua_pushvalue(L, index);
    lua_insert(L, -3);
    return host_protect(L, set, 3, 0);
}

HOST_API int host_rawset(lua_State *L, int index)
{
    if (isKey(L, -2)) { lua_rawset(L, index); return LUA_OK; }
    lua_pushvalue(L, index);
    lua_insert(L, -3);
    return host_protect(L, rawSet, 3, 0);
}

HOST_API int host_getfield(lua_State *L, int index, const char *name)
{
    if (isPlain(L, index)) { lua_getfield(L, index, name); return LUA_OK; }
    lua_pushvalue(L, index);
    lua_pushlightuserdata(L, (void *)name);
    return host_protect(L, getNamed, 2, 1);
}

HOST_API int host_setfield(lua_State *L, int index, const char *name)
{
    if (isPlain(L, index)) { lua_setfield(L, index, name); return LUA_OK; }
    lua_pushvalue(L, index);
    lua_insert(L, -2);
    lua_pushlightuserdata(L, (void *)name);
    lua_insert(L, -2);
    return host_protect(L, setNamed, 3, 0);
}

HOST_API int host_getglobal(lua_State *L, const char *name)
{
    lua_rawgeti(L, LUA_REGISTRYINDEX, LUA_RIDX_GLOBALS);
    int status = host_getfield(L, -1, name);
    lua_remove(L, -2);
    return status;
}

HOST_API int host_setglobal(lua_State *L, const char *name)
{
    lua_rawgeti(L, LUA_REGISTRYINDEX, LUA_RIDX_GLOBALS);
    lua_insert(L, -2);
    int status = host_setfield(L, -2, name);
    lua_remove(L, status == LUA_OK ? -1 : -2);
    return status;
}

static int next(lua_State *L)
{
    if (lua_next(L, 1)) return 2;
    lua_pushnil(L);
    return 1;
}

// 1: the next key and value are pushed, 0: the end, -1: an error.
HOST_API int host_next(lua_State *L, int index)
{
    lua_pushvalue(L, index);
    lua_insert(L, -2);
    if (host_protect(L, next, 2, 2) != LUA_OK) return -1;
    if (!lua_isnil(L, -2)) return 1;
    lua_pop(L, 2);
    return 0;
}

static int length(lua_State *L) { lua_len(L, 1); return 1; }

HOST_API int host_len(lua_State *L, int index)
{
    lua_pushvalue(L, index);
    return host_protect(L, length, 1, 1);
}
