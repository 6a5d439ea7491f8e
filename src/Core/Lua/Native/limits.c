// A script that never ends would hold the game for good. It gets an error after a while, and so does whatever catches that.
#define _GNU_SOURCE
#include <time.h>
#include "host.h"

// How many instructions a script makes between two looks at the clock, and how often they are made at least: time that it spends in
// managed functions, such as the loading of a place, is none of its own.
enum { INTERVAL = 1 << 20, LOOKS = 100 };

static double s_patience = 5;

// Calls from managed code that were not made inside another one.
unsigned host_calls;

static struct { unsigned call; int looks; double since; } s_run;

static double now(void)
{
    struct timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

static void look(lua_State *L, lua_Debug *unused)
{
    (void)unused;
    if (s_run.call != host_calls) {
        s_run.call = host_calls;
        s_run.looks = 0;
        s_run.since = now();
        host_watch(L);
        return;
    }
    if (s_run.looks < LOOKS) s_run.looks++;
    if (s_run.looks < LOOKS || now() - s_run.since < s_patience) return;
    lua_sethook(L, look, LUA_MASKCOUNT, 1);
    luaL_where(L, 0);
    lua_pushliteral(L, "the script does not end, and was stopped");
    lua_concat(L, 2);
    lua_error(L);
}

// Threads are watched like the one that makes them.
void host_watch(lua_State *L) { lua_sethook(L, look, LUA_MASKCOUNT, INTERVAL); }

HOST_API void host_setpatience(double seconds) { s_patience = seconds; }

// Whether the script that runs has been stopped.
HOST_API int host_isstopped(void) { return s_run.call == host_calls && s_run.looks >= LOOKS && now() - s_run.since >= s_patience; }
