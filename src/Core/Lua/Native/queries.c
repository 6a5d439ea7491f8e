// Reads the fields of one table by keys that need no managed text.
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include "host.h"

struct query {
    int32_t tableIndex;
    int32_t reference;   // of the table in the registry, LUA_NOREF when it only lies on the stack
    lua_State *L;
    const void *table;
    int32_t stackSize;   // where a query that pushed its table returns to
};

enum access { RAW, FULL };

HOST_API void LuaDatabase_Query_Ctor(struct query *query, lua_State *L, int tableIndex)
{
    *query = (struct query){ lua_absindex(L, tableIndex), LUA_NOREF, L, lua_topointer(L, tableIndex), lua_gettop(L) };
}

static int isAt(struct query *query, int index)
{
    return lua_istable(query->L, index) && lua_topointer(query->L, index) == query->table;
}

// Finds the table again when the stack has changed below it.
HOST_API int LuaDatabase_Query_Validate(struct query *query)
{
    lua_State *L = query->L;
    if (!L) return 0;
    if (query->table) {
        if (isAt(query, query->tableIndex)) return 1;
        for (int i = 1, top = lua_gettop(L); i <= top; i++)
            if (isAt(query, i)) { query->tableIndex = i; return 1; }
    }
    if (query->reference == LUA_NOREF || !lua_checkstack(L, 1)) return 0;
    lua_rawgeti(L, LUA_REGISTRYINDEX, query->reference);
    query->tableIndex = lua_gettop(L);
    query->table = lua_topointer(L, -1);
    return lua_istable(L, -1);
}

HOST_API void LuaDatabase_Query_Dispose(struct query *query)
{
    lua_State *L = query->L;
    if (!L) return;
    int pushedItsTable = query->reference != LUA_NOREF || query->tableIndex == 0;
    if (query->reference != LUA_NOREF) luaL_unref(L, LUA_REGISTRYINDEX, query->reference);
    if (pushedItsTable && lua_gettop(L) > query->stackSize) lua_settop(L, query->stackSize);
    *query = (struct query){ .reference = LUA_NOREF };
}

// Pushes the value; nil where there is no table or a metamethod fails, which is reported.
static void push(struct query *query, const char *key, size_t length, enum access access)
{
    lua_State *L = query->L;
    if (!L) return;
    if (!LuaDatabase_Query_Validate(query)) { lua_pushnil(L); return; }
    lua_checkstack(L, 2);
    if (!host_pushlstring(L, key, length)) return;
    if (access == RAW) lua_rawget(L, query->tableIndex);
    else if (host_gettable(L, query->tableIndex) != LUA_OK) {
        host_report(lua_tostring(L, -1));
        lua_pop(L, 1);
        lua_pushnil(L);
    }
}

#define READER(type, name, access, read)                                                                  \
    HOST_API type LuaDatabase_Query_##name(struct query *query, const char *key, int length)             \
    {                                                                                                     \
        if (!query->L) return 0;                                                                          \
        int top = lua_gettop(query->L);                                                                   \
        push(query, key, (size_t)length, access);                                                         \
        type value = (type)read(query->L, -1);                                                            \
        lua_settop(query->L, top);                                                                        \
        return value;                                                                                     \
    }

READER(int, RawGetInt, RAW, lua_tointeger)
READER(int, GetInt, FULL, lua_tointeger)
READER(float, RawGetFloat, RAW, lua_tonumber)
READER(float, GetFloat, FULL, lua_tonumber)
READER(double, RawGetNumber, RAW, lua_tonumber)
READER(double, GetNumber, FULL, lua_tonumber)
READER(int, RawGetBoolean, RAW, lua_toboolean)
READER(int, GetBoolean, FULL, lua_toboolean)

HOST_API void LuaDatabase_Query_RawGetField(struct query *query, const char *key, int length) { push(query, key, (size_t)length, RAW); }
HOST_API void LuaDatabase_Query_GetField(struct query *query, const char *key, int length) { push(query, key, (size_t)length, FULL); }

static const char *text(struct query *query, const char *key, int *textLength, int length, enum access access)
{
    static char s_last;
    *textLength = 0;
    if (!query->L) return NULL;
    lua_State *L = query->L;
    int top = lua_gettop(L);
    push(query, key, (size_t)length, access);
    int isNumber = lua_type(L, -1) == LUA_TNUMBER;
    if (isNumber) host_numbertotext(L, -1);
    size_t size = 0;
    const char *bytes = lua_tolstring(L, -1, &size);
    // The table holds the number, not its text, which would be collected at once.
    if (isNumber) lua_rawsetp(L, LUA_REGISTRYINDEX, &s_last);
    lua_settop(L, top);
    *textLength = (int)size;
    return bytes;
}

HOST_API const char *LuaDatabase_Query_RawGetStringPtr(struct query *query, const char *key, int *textLength, int length)
{
    return text(query, key, textLength, length, RAW);
}

HOST_API const char *LuaDatabase_Query_GetStringPtr(struct query *query, const char *key, int *textLength, int length)
{
    return text(query, key, textLength, length, FULL);
}

// A line on the memory of the state and the value at the index.
HOST_API char *lua_statreport(lua_State *L, int index)
{
    char *report = malloc(160);
    if (report) {
        int kilobytes = lua_gc(L, LUA_GCCOUNT, 0);
        snprintf(report, 160, "%d KB in use, %d values on the stack; %d: %s of length %zu",
            kilobytes, lua_gettop(L), index, luaL_typename(L, index), lua_rawlen(L, index));
    }
    return report;
}

HOST_API void lua_statfree(char *report) { free(report); }
