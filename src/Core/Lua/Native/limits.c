// A script that never ends would hold the game for good. It gets an error after a while, and so does whatever catches that.
//
// A timer of the processor's interrupts the native thread, and looks what it does. So a script that ends in time pays nothing, and it makes no
// difference what the time goes into.
#define _GNU_SOURCE
#include <signal.h>
#include <string.h>
#include <time.h>
#include <unistd.h>
#include "host.h"

enum { LOOKS_PER_SECOND = 20 };

// What a finaliser may still do when others have used up the time of all: a millisecond's work.
enum { FEW_INSTRUCTIONS = 100000 };

// What is to be said about a script that runs for too long.
enum { UNTOLD = 1, TOLD = 2 };

#define OF_THREAD __attribute__((tls_model("initial-exec")))

static int s_patience = 5 * LOOKS_PER_SECOND;

__thread volatile int host_isLate OF_THREAD;
__thread unsigned host_functions OF_THREAD;

// Of the call from managed code that was not made inside another one: how often a script was seen at work, how often a finaliser, and which
// managed function was the latest then.
static __thread volatile struct { int looks, finalizerLooks; unsigned function; } s_run OF_THREAD;
static __thread int s_isWatched OF_THREAD, s_isTelling OF_THREAD;

// Keys in the registry: the message about the script that was stopped last, and the one for which no memory has to be left.
static const char s_message, s_shortMessage;

static void hook(lua_State *L, lua_Debug *unused)
{
    (void)unused;
    if (host_isLate) host_stop(L);
    else lua_sethook(L, NULL, 0, 0);
}

// One managed function, such as the loading of a place, takes the time that it needs: it counts when it is new since the last look.
static void look(int unused)
{
    (void)unused;
    struct host_place place = host_place;
    unsigned last = s_run.function;
    if (!place.script && (place.depth == 0 || (int)(place.function - last) <= 0)) return;
    s_run.function = host_functions;
    if (++s_run.looks <= s_patience) return;
    if (!host_isLate) host_isLate = UNTOLD;
    if (place.script) lua_sethook(place.script, hook, LUA_MASKCALL | LUA_MASKCOUNT, 1);
}

// Time that the processor gives to others, or that passes in waiting, is none of the script's.
static void watch(void)
{
    s_isWatched = 1;
    struct sigaction action = { .sa_handler = look, .sa_flags = SA_RESTART | SA_ONSTACK };
    sigfillset(&action.sa_mask);
    struct sigevent event = { .sigev_notify = SIGEV_THREAD_ID, .sigev_signo = SIGVTALRM };
    event._sigev_un._tid = gettid();
    struct itimerspec interval = { { 0, 1000000000 / LOOKS_PER_SECOND }, { 0, 1000000000 / LOOKS_PER_SECOND } };
    timer_t timer;
    if (sigaction(SIGVTALRM, &action, NULL) != 0 || timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &timer) != 0
        || timer_settime(timer, 0, &interval, NULL) != 0)
        host_report("The system gives no timer, so scripts that do not end will not be stopped");
}

struct host_place host_begin(lua_State *L)
{
    struct host_place outer = host_place;
    if (!outer.script && outer.depth == 0) {
        if (!s_isWatched) watch();
        s_run.looks = s_run.finalizerLooks = host_isLate = 0;
    }
    host_place.script = L;
    return outer;
}

// Managed code gets the message in place of Lua's, and the handler hears it now.
static int tell(lua_State *L, int handler)
{
    lua_checkstack(L, 2);
    if (handler) lua_pushvalue(L, handler);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_message);
    if (handler) {
        int isLate = host_isLate, looks = s_run.looks;
        host_isLate = s_run.looks = 0;
        s_isTelling = 1;
        lua_pcall(L, 1, 1, 0);
        s_isTelling = 0;
        s_run.looks = looks;
        host_isLate = isLate;
    }
    lua_replace(L, -2);
    return LUA_ERRRUN;
}

int host_end(lua_State *L, struct host_place outer, int status, int handler)
{
    if (host_isLate) {
        lua_gc(L, LUA_GCRESTART, 0);
        if (status == LUA_ERRMEM && host_isLate == TOLD) status = tell(L, handler);
    }
    host_place = outer;
    return status;
}

void host_preparestop(lua_State *L)
{
    lua_pushliteral(L, "the script does not end, and was stopped");
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_shortMessage);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_message);   // the place is there from now on
}

static void keepMessage(lua_State *L)
{
    luaL_checkstack(L, 4, NULL);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_shortMessage);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_message);
    luaL_where(L, 0);
    if (lua_rawlen(L, -1) == 0) luaL_where(L, 1);   // a native function asks
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_shortMessage);
    lua_concat(L, 2);
    luaL_traceback(L, L, lua_tostring(L, -1), 0);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_message);
}

// Hooks are off in what a hook calls, and that includes the message handler for its error: nothing could stop one that does not end either. So
// this is an error for which Lua calls none.
void host_stop(lua_State *L)
{
    if (host_isLate == UNTOLD) {
        host_isLate = TOLD;
        keepMessage(L);
    }
    lua_gc(L, LUA_GCSTOP, 0);   // else Lua would look for room first, in all that it has
    host_refuse(1);
    lua_newuserdata(L, 0);
    host_refuse(0);   // the state has an allocator of its own
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_message);
    lua_error(L);
}

static void endFinalizer(lua_State *L, lua_Debug *unused)
{
    (void)unused;
    if (!host_isLate) host_isLate = UNTOLD;
    host_stop(L);
}

// There can be thousands, and looks are far apart. When those that come late have taken as much time again, the rest is stopped at once.
struct host_time host_beginfinalizer(lua_State *thread)
{
    struct host_time outer = { s_run.looks, host_isLate };
    s_run.looks = s_run.finalizerLooks;
    host_isLate = 0;
    if (s_run.looks <= s_patience) lua_sethook(thread, NULL, 0, 0);   // it has that of a script that was ended
    else lua_sethook(thread, endFinalizer, LUA_MASKCOUNT, s_run.looks <= 2 * s_patience ? FEW_INSTRUCTIONS : 1);
    return outer;
}

int host_endfinalizer(struct host_time outer)
{
    int isStopped = host_isLate && s_run.looks <= 2 * s_patience;
    s_run.finalizerLooks = s_run.looks;
    s_run.looks = outer.looks;
    host_isLate = outer.isLate;
    return isStopped;
}

HOST_API void host_setpatience(double seconds) { s_patience = (int)(seconds * LOOKS_PER_SECOND); }

// Whether the script that runs has been stopped.
HOST_API int host_isstopped(void) { return host_isLate || s_isTelling; }
