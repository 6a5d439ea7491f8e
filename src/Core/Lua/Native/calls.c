// Managed functions as Lua functions: calls, errors, yields and continuations.
#define _GNU_SOURCE
#include <pthread.h>
#include <stdlib.h>
#include "host.h"

// What a managed function wants done when it has returned.
enum after { NOTHING, YIELD, CALL, PROTECTED_CALL };
static struct { lua_State *thread; enum after what; int arguments, results, handler, continuation; } s_after;

// Lua 5.2 hands a plain int to a continuation: the number of its entry here.
static struct continuation { host_continuation function; intptr_t context; } *s_continuations;
static int s_continuationCount;

// Of the native thread. Below the first address there is an error, once, whose handler then has room down to the second.
static __thread char *s_warning __attribute__((tls_model("initial-exec"))), *s_end __attribute__((tls_model("initial-exec")));
static __thread int s_hasWarned __attribute__((tls_model("initial-exec")));
__thread struct host_place host_place;

// Lua alone can take 2 MB between two managed functions.
static void measureStack(void)
{
    pthread_attr_t attributes;
    void *start = NULL;
    size_t size = 0;
    if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
        pthread_attr_getstack(&attributes, &start, &size);
        pthread_attr_destroy(&attributes);
    }
    s_end = (char *)start + size / 4;
    s_warning = s_end + size / 8 + 1;
}

void host_enter(lua_State *L)
{
    char here;
    if (!s_warning) measureStack();
    if (&here > s_warning) s_hasWarned = 0;
    else if (!s_hasWarned || &here < s_end) {
        s_hasWarned = 1;
        luaL_error(L, "C stack overflow");
    }
    host_place.script = NULL;
    host_place.depth++;
    host_place.function = ++host_functions;
}

HOST_API int host_pcall(lua_State *L, int arguments, int results, int handler)
{
    struct host_place outer = host_begin(L);
    int status = lua_pcall(L, arguments, results, handler);
    if (handler < 0) handler += arguments;   // the arguments and the function have made room for the error
    return host_end(L, outer, status, handler);
}

// A call of a function that the registry holds, in two halves: the arguments are pushed in between. The message handler stands below the
// function, but only an error makes it ask for what it needs.
static int reportError(lua_State *L)
{
    host_enter(L);
    return host_leave(L, host_reporter(L));
}

// 0: the stack is full.
static inline int pushFunction(lua_State *L, int reference, int arguments)
{
    if (!lua_checkstack(L, arguments + 2)) {
        host_report("A function was not called: the Lua stack is full");
        return 0;
    }
    lua_pushcfunction(L, reportError);
    lua_rawgeti(L, LUA_REGISTRYINDEX, reference);
    return 1;
}

// Gives the height of the stack before, or -1 when it is full.
HOST_API int host_begincall(lua_State *L, int reference, int arguments)
{
    int top = lua_gettop(L);
    return pushFunction(L, reference, arguments) ? top : -1;
}

// Without results the stack is then what it was before.
HOST_API int host_endcall(lua_State *L, int top, int arguments, int results)
{
    int status = host_pcall(L, arguments, results, top + 1);
    if (status == LUA_OK && results == 0) lua_settop(L, top);
    return status;
}

// The same in one step, for up to two numbers and no result. The stack is then what it was before.
HOST_API int host_callwithnumbers(lua_State *L, int reference, int arguments, double a, double b)
{
    if (!pushFunction(L, reference, arguments)) return LUA_ERRMEM;
    if (arguments > 0) lua_pushnumber(L, a);
    if (arguments > 1) lua_pushnumber(L, b);
    int status = host_pcall(L, arguments, 0, -2 - arguments);
    if (status > LUA_ERRRUN) host_report(lua_tostring(L, -1));   // errors that Lua keeps from the handler
    lua_settop(L, status == LUA_OK ? -2 : -3);
    return status;
}

HOST_API int host_resume(lua_State *L, lua_State *from, int arguments)
{
    struct host_place outer = host_begin(L);
    return host_end(L, outer, lua_resume(L, from, arguments), 0);
}

// Loading collects garbage, and runs finalisers with that.
HOST_API int host_load(lua_State *L, const char *chunk, size_t length, const char *name, const char *kinds)
{
    struct host_place outer = host_begin(L);
    return host_end(L, outer, luaL_loadbufferx(L, chunk, length, name, kinds), 0);
}

// Whether the caller is a function that Lua called.
HOST_API int host_iscalled(void) { return host_place.depth > 0; }

static int resume(lua_State *L, int status, int entry)
{
    struct continuation next = s_continuations[entry];
    host_enter(L);
    return host_leave(L, next.function(L, status, next.context));
}

static int resumed(lua_State *L)
{
    int entry;
    int status = lua_getctx(L, &entry);
    return resume(L, status, entry);
}

static int goOn(lua_State *L)
{
    enum after what = s_after.what;
    int entry = s_after.continuation, status = LUA_OK;
    s_after.thread = NULL;
    if (what == YIELD) return lua_yieldk(L, s_after.results, entry, entry >= 0 ? resumed : NULL);
    if (what == CALL) lua_callk(L, s_after.arguments, s_after.results, entry, resumed);
    else status = lua_pcallk(L, s_after.arguments, s_after.results, s_after.handler, entry, resumed);
    return resume(L, status, entry);
}

int host_leave(lua_State *L, int results)
{
    host_place.depth--;
    host_place.script = L;
    if (results == HOST_ERROR || host_isLate) {
        if (s_after.thread == L) s_after.thread = NULL;
        host_check(L);
        return lua_error(L);
    }
    return s_after.thread == L ? goOn(L) : results;
}

static int call(lua_State *L, int upvalue)
{
    host_function function = (host_function)lua_touserdata(L, lua_upvalueindex(upvalue));
    host_enter(L);
    return host_leave(L, function(L));
}

// The function stands behind the upvalues that its owner gave it, so that theirs keep their numbers.
static int call0(lua_State *L) { return call(L, 1); }
static int call1(lua_State *L) { return call(L, 2); }
static int call2(lua_State *L) { return call(L, 3); }

static int callMany(lua_State *L)
{
    int last = 4;
    while (lua_type(L, lua_upvalueindex(last + 1)) != LUA_TNONE) last++;
    return call(L, last);
}

static const lua_CFunction s_calls[] = { call0, call1, call2, callMany };

static int makeClosure(lua_State *L)
{
    int upvalues = lua_gettop(L) - 1;
    lua_pushcclosure(L, s_calls[upvalues < 3 ? upvalues : 3], upvalues + 1);
    return 1;
}

// A function without upvalues is made once, as it is equal to itself in Lua.
HOST_API int host_pushcclosure(lua_State *L, host_function function, int upvalues)
{
    if (upvalues == 0) {
        lua_rawgetp(L, LUA_REGISTRYINDEX, (void *)function);
        if (lua_tocfunction(L, -1) == call0) return LUA_OK;
        lua_pop(L, 1);
    }
    lua_pushlightuserdata(L, (void *)function);
    int status = host_protect(L, makeClosure, upvalues + 1, 1);
    if (upvalues == 0 && status == LUA_OK) {
        lua_pushvalue(L, -1);
        lua_rawsetp(L, LUA_REGISTRYINDEX, (void *)function);
    }
    return status;
}

HOST_API void *host_tocfunction(lua_State *L, int index)
{
    lua_CFunction function = lua_tocfunction(L, index);
    int upvalue = 1;
    while (upvalue <= 4 && s_calls[upvalue - 1] != function) upvalue++;
    if (upvalue > 4) return (void *)function;
    index = lua_absindex(L, index);
    if (upvalue == 4)
        while (lua_getupvalue(L, index, upvalue + 1)) { lua_pop(L, 1); upvalue++; }
    lua_getupvalue(L, index, upvalue);
    void *host = lua_touserdata(L, -1);
    lua_pop(L, 1);
    return host;
}

static int continuationEntry(host_continuation function, intptr_t context)
{
    for (int i = 0; i < s_continuationCount; i++)
        if (s_continuations[i].function == function && s_continuations[i].context == context) return i;
    if ((s_continuationCount & (s_continuationCount - 1)) == 0) {
        int room = s_continuationCount ? s_continuationCount * 2 : 1;
        struct continuation *grown = realloc(s_continuations, room * sizeof *grown);
        if (!grown) abort();
        s_continuations = grown;
    }
    s_continuations[s_continuationCount] = (struct continuation){ function, context };
    return s_continuationCount++;
}

// 0: no function runs on the thread that could return first.
static int setAfter(lua_State *L, enum after what, host_continuation function, intptr_t context)
{
    lua_Debug running;
    if (!lua_getstack(L, 0, &running)) return 0;
    s_after.continuation = function ? continuationEntry(function, context) : -1;
    s_after.what = what;
    s_after.thread = L;
    return 1;
}

HOST_API int host_yield(lua_State *L, int results, intptr_t context, host_continuation function)
{
    s_after.results = results;
    return setAfter(L, YIELD, function, context);
}

// What is called may yield; the continuation gets the status in any case.
HOST_API int host_callafter(lua_State *L, int isProtected, int arguments, int results, int handler, intptr_t context, host_continuation function)
{
    s_after.arguments = arguments;
    s_after.results = results;
    s_after.handler = handler;
    return setAfter(L, isProtected ? PROTECTED_CALL : CALL, function, context);
}
