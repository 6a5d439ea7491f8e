// The memory of a Lua state.
#include <stdlib.h>
#include "host.h"

// A single text or table of this size is an accident of a script, and the machine would run out of memory.
enum { LARGEST_BLOCK = 256 << 20 };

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

HOST_API lua_State *host_newstate(void)
{
    lua_State *L = lua_newstate(allocate, NULL);
    if (L) lua_atpanic(L, panic);
    return L;
}
