// A script that never ends would hold the game for good. It gets an error after a while, and so does whatever catches that.
#define _GNU_SOURCE
#include <time.h>
#include "host.h"

// How many instructions a script makes between two looks at the clock.
enum { INTERVAL = 1 << 14 };

// Such a stretch counts for no more seconds than this: a managed function in it, such as the loading of a place, takes the time that it needs.
static const double s_longestStretch = 0.1;

static double s_patience = 5;

// Calls from managed code that were not made inside another one.
unsigned host_calls;

static struct { unsigned call; double lastLook, seconds; } s_run;

// Time that the processor gives to others, or that passes in waiting, is none of the script's.
static double now(void)
{
    struct timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

static void look(lua_State *L, lua_Debug *unused)
{
    (void)unused;
    double time = now(), stretch = time - s_run.lastLook;
    s_run.lastLook = time;
    if (s_run.call != host_calls) {
        s_run.call = host_calls;
        s_run.seconds = 0;
        host_watch(L);
        return;
    }
    s_run.seconds += stretch < s_longestStretch ? stretch : s_longestStretch;
    if (s_run.seconds <= s_patience) return;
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
HOST_API int host_isstopped(void) { return s_run.call == host_calls && s_run.seconds > s_patience; }
