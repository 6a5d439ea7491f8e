// The memory of a Lua state.
#include <stdlib.h>
#include "host.h"

// A single text or table of this size is an accident of a script, and so is this much in all: the machine would run out of memory.
enum { LARGEST_BLOCK = 256 << 20, MOST_IN_ALL = 1 << 30, REFERENCES = 1000 };

static size_t s_used;
static int s_refuses;

void host_refuse(int refuses) { s_refuses = refuses; }

// Managed code that writes into a plain table can take no error: the process would end. It needs little, and may go beyond the limits.
static int isTooMuch(size_t size, size_t growth)
{
    return host_place.script && (size > LARGEST_BLOCK || s_used + growth > MOST_IN_ALL);
}

// The old size of no block is a number that stands for a type.
static void *allocate(void *unused, void *block, size_t oldSize, size_t size)
{
    (void)unused;
    if (!block) oldSize = 0;
    if (size == 0) {
        free(block);
        s_used -= oldSize;
        return NULL;
    }
    if (size > oldSize && (s_refuses || isTooMuch(size, size - oldSize))) {
        s_refuses = 0;
        return NULL;
    }
    void *moved = realloc(block, size);
    if (moved) s_used += size - oldSize;
    return moved;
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
    host_preparestop(L);
    return L;
}

// Runs the finalisers of everything that the state still has.
HOST_API void host_close(lua_State *L)
{
    struct host_place outer = host_begin(L);
    lua_close(L);
    host_place = outer;
}
