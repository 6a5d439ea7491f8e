// How a script on a thread of its own waits. Thousands may do so in a frame, so this needs no managed code.
#include "host.h"

// What a script wanted in its last step.
struct wait { int32_t frames, milliseconds, takesCalls; };

// The script that runs. Managed code can call functions inside one that waits: it resumes the thread for that alone.
static struct { lua_State *thread; struct wait *wait; host_function call; } s_script;

static int waitOn(lua_State *L);

static int goOn(lua_State *L)
{
    if (s_script.thread != L || !s_script.call) return 0;
    host_function function = s_script.call;
    s_script.call = NULL;
    host_enter(L);
    host_leave(L, function(L));
    return waitOn(L);
}

static int waitOn(lua_State *L)
{
    if (s_script.thread == L) s_script.wait->takesCalls = 1;
    return lua_yieldk(L, 0, 0, goOn);
}

static int32_t amount(lua_State *L)
{
    double number = lua_tonumber(L, 1);
    return number >= INT32_MAX ? INT32_MAX : number > INT32_MIN ? (int32_t)number : number == number ? INT32_MIN : 0;
}

static int waitFrames(lua_State *L)
{
    if (s_script.thread == L) s_script.wait->frames = amount(L);
    return waitOn(L);
}

static int waitTime(lua_State *L)
{
    if (s_script.thread == L) s_script.wait->milliseconds = amount(L);
    return waitOn(L);
}

HOST_API void host_pushwaits(lua_State *L)
{
    lua_pushcfunction(L, waitFrames);
    lua_pushcfunction(L, waitTime);
}

static void stop(lua_State *L, lua_Debug *unused)
{
    (void)unused;
    lua_yield(L, 0);
}

// A script that is stopped waits for good before its next instruction.
HOST_API void host_stopscript(lua_State *L, int isStopped)
{
    lua_sethook(L, isStopped ? stop : NULL, LUA_MASKCOUNT, 1);
}

// With a function, that runs inside the script, which then waits on.
HOST_API int host_resumescript(lua_State *L, lua_State *from, int arguments, struct wait *wait, host_function call)
{
    __typeof__(s_script) outer = s_script;
    s_script.thread = L;
    s_script.wait = wait;
    s_script.call = call;
    int status = host_resume(L, from, arguments);
    s_script = outer;
    return status;
}
