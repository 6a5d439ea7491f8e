// The memory of a Lua state.
#include <stdlib.h>
#include "host.h"

// A single text or table of this size is an accident of a script, and the machine would run out of memory.
enum { LARGEST_BLOCK = 256 << 20, REFERENCES = 1000 };

static void *allocate(void *unused, void *block, size_t oldSize, size_t size)
{
    (void)unused;
    (void)oldSize;
    if (size == 0) {
        free(block);
        return NULL;
    }
    return size <= LARGEST_BLOCK ? realloc(block, size) : NULL;
}

// Lua ends the process then; nothing but a lack of memory leads here.
static int panic(lua_State *L)
{
    host_report(lua_tostring(L, -1));
    return 0;
}

// Each call from managed code looks a reference up. Lua finds it without a search only where a table is dense, so the first references
// exist from the start; those that are free hold the number of the next.
static void makeRoomForReferences(lua_State *L)
{
    int first = 0, last = 0;
    for (int i = 0; i < REFERENCES; i++) {
        lua_pushboolean(L, 1);
        last = luaL_ref(L, LUA_REGISTRYINDEX);
        if (!first) first = last;
    }
    for (; last >= first; last--) luaL_unref(L, LUA_REGISTRYINDEX, last);
}

HOST_API lua_State *host_newstate(void)
{
    lua_State *L = lua_newstate(allocate, NULL);
    if (!L) return NULL;
    lua_atpanic(L, panic);
    makeRoomForReferences(L);
    host_watch(L);
    return L;
}
