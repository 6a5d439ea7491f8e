// What allocates, compares, joins or calls.
#include "host.h"

struct text { const char *bytes; size_t length; };

static int pushText(lua_State *L)
{
    struct text *text = lua_touserdata(L, 1);
    lua_pushlstring(L, text->bytes, text->length);
    return 1;
}

// The library's copy, or null and an error on top.
HOST_API const char *host_pushlstring(lua_State *L, const char *bytes, size_t length)
{
    struct text text = { bytes, length };
    int status = host_protectone(L, pushText, &text);
    if (status == LUA_ERRRUN) {
        // Calls are nested too deeply for one more, but the error that tells so needs its text. No finaliser may run here.
        int collects = lua_gc(L, LUA_GCISRUNNING, 0);
        lua_pop(L, 1);
        lua_gc(L, LUA_GCSTOP, 0);
        lua_pushlstring(L, bytes, length);
        if (collects) lua_gc(L, LUA_GCRESTART, 0);
        status = LUA_OK;
    }
    return status == LUA_OK ? lua_tostring(L, -1) : NULL;
}

static int pushTable(lua_State *L)
{
    lua_createtable(L, (int)lua_tointeger(L, 1), (int)lua_tointeger(L, 2));
    return 1;
}

HOST_API int host_createtable(lua_State *L, int items, int fields)
{
    lua_pushinteger(L, items);
    lua_pushinteger(L, fields);
    return host_protect(L, pushTable, 2, 1);
}

// Never smaller than a number: any userdata may be taken for one that holds an object.
static int pushBlock(lua_State *L)
{
    size_t size = (size_t)lua_tointeger(L, 1);
    lua_newuserdata(L, size > sizeof(intptr_t) ? size : sizeof(intptr_t));
    return 1;
}

HOST_API int host_newuserdata(lua_State *L, size_t size)
{
    lua_pushinteger(L, (lua_Integer)size);
    return host_protect(L, pushBlock, 1, 1);
}

static int pushThread(lua_State *L) { lua_newthread(L); return 1; }

HOST_API lua_State *host_newthread(lua_State *L)
{
    return host_protect(L, pushThread, 0, 1) == LUA_OK ? lua_tothread(L, -1) : NULL;
}

static int numberToText(lua_State *L) { lua_tolstring(L, 1, NULL); return 1; }

// Makes a number text in its own place.
HOST_API int host_numbertotext(lua_State *L, int index)
{
    index = lua_absindex(L, index);
    lua_pushvalue(L, index);
    int status = host_protect(L, numberToText, 1, 1);
    if (status == LUA_OK) lua_replace(L, index);
    return status;
}

static int valueToText(lua_State *L) { luaL_tolstring(L, 1, NULL); return 1; }

HOST_API int host_valuetotext(lua_State *L, int index)
{
    lua_pushvalue(L, index);
    return host_protect(L, valueToText, 1, 1);
}

static int concat(lua_State *L) { lua_concat(L, lua_gettop(L)); return 1; }

HOST_API int host_concat(lua_State *L, int count)
{
    return host_protect(L, concat, count, 1);
}

static int compare(lua_State *L)
{
    lua_pushboolean(L, lua_compare(L, 1, 2, (int)lua_tointeger(L, 3)));
    return 1;
}

// 1 or 0, -1: an error.
HOST_API int host_compare(lua_State *L, int left, int right, int operation)
{
    if (lua_type(L, left) == LUA_TNONE || lua_type(L, right) == LUA_TNONE) return 0;
    left = lua_absindex(L, left);
    right = lua_absindex(L, right);
    lua_pushvalue(L, left);
    lua_pushvalue(L, right);
    lua_pushinteger(L, operation);
    if (host_protect(L, compare, 3, 1) != LUA_OK) return -1;
    int result = lua_toboolean(L, -1);
    lua_pop(L, 1);
    return result;
}

static int arith(lua_State *L)
{
    int operation = (int)lua_tointeger(L, 1);
    lua_remove(L, 1);
    lua_arith(L, operation);
    return 1;
}

HOST_API int host_arith(lua_State *L, int operation)
{
    int operands = operation == LUA_OPUNM ? 1 : 2;
    lua_pushinteger(L, operation);
    lua_insert(L, -1 - operands);
    return host_protect(L, arith, operands + 1, 1);
}

struct collection { int what, data, result; };

static int collect(lua_State *L)
{
    struct collection *collection = lua_touserdata(L, 1);
    collection->result = lua_gc(L, collection->what, collection->data);
    return 0;
}

HOST_API int host_gc(lua_State *L, int what, int data)
{
    struct collection collection = { what, data, -1 };
    lua_pushlightuserdata(L, &collection);
    if (host_protect(L, collect, 1, 0) != LUA_OK) lua_pop(L, 1);
    return collection.result;
}

struct trace { lua_State *thread; const char *message; int level; };

// The protected function itself is one more level on its own thread.
static int trace(lua_State *L)
{
    struct trace *trace = lua_touserdata(L, 1);
    luaL_traceback(L, trace->thread, trace->message, trace->level + (trace->thread == L));
    return 1;
}

HOST_API void host_traceback(lua_State *L, lua_State *thread, const char *message, int level)
{
    struct trace data = { thread, message, level };
    lua_pushlightuserdata(L, &data);
    host_protect(L, trace, 1, 1);
}

static int where(lua_State *L) { luaL_where(L, (int)lua_tointeger(L, 1) + 1); return 1; }

HOST_API void host_where(lua_State *L, int level)
{
    lua_pushinteger(L, level);
    host_protect(L, where, 1, 1);
}

struct argument { const char *message; int number; };

static int argumentError(lua_State *L)
{
    struct argument *argument = lua_touserdata(L, 1);
    lua_Debug running;
    if (!lua_getstack(L, 1, &running)) return luaL_error(L, "bad argument #%d (%s)", argument->number, argument->message);
    lua_getinfo(L, "n", &running);
    const char *name = running.name ? running.name : "?";
    luaL_where(L, 2);
    int number = argument->number - (running.namewhat[0] == 'm');   // a method's object is no argument of its own
    if (number == 0) lua_pushfstring(L, "calling " LUA_QS " on bad self (%s)", name, argument->message);
    else lua_pushfstring(L, "bad argument #%d to " LUA_QS " (%s)", number, name, argument->message);
    lua_concat(L, 2);
    return 1;
}

// Pushes the message that Lua's own functions give for a wrong argument.
HOST_API void host_argumenterror(lua_State *L, int argument, const char *message)
{
    struct argument data = { message, argument };
    lua_pushlightuserdata(L, &data);
    host_protect(L, argumentError, 1, 1);
}
