// Lua for managed callers.
//
// Errors and yields of Lua are long jumps, and a jump over a managed frame breaks the runtime. So a managed function never
// raises: it returns what it wants, and the C function around it jumps when the managed frame is gone. And whatever may
// raise runs in a protected call when managed code asks for it: a status comes back, with the error on top of the stack.
#pragma once
#include <stddef.h>
#include <stdint.h>
#include <lua.h>
#include <lauxlib.h>
#include <lualib.h>

#define HOST_API __attribute__((visibility("default")))

// Gives the number of results, or HOST_ERROR when the error is on top of the stack.
typedef int (*host_function)(lua_State *L);
typedef int (*host_continuation)(lua_State *L, int status, intptr_t context);

enum { HOST_ERROR = -1 };

// Puts the results in the place of the top `arguments` values (no more results than arguments, if there are any).
// A script's failing finaliser can end any call that allocates: it is reported, and the call is made again.
int host_protect(lua_State *L, lua_CFunction function, int arguments, int results);

// The short form for a function that takes a pointer to its data and gives one result.
int host_protectone(lua_State *L, lua_CFunction function, void *data);

// Around each call of a managed function. The first raises an error when the native stack has little room left: Lua counts nested calls
// for each of its threads, and scripts that start scripts get a new thread each time. The other does what the function wanted, when its
// frame is gone: it raises, yields or calls, or gives the number of its results.
void host_enter(lua_State *L);
int host_leave(lua_State *L, int results);

// What the native thread does. A function of Lua's own that is wrapped like a managed one is left by a jump, so whoever catches an error sets
// this back.
struct host_place {
    lua_State *script;   // The Lua thread that runs; null while managed code does.
    int depth;           // In how many managed functions the native thread is,
    unsigned function;   // and which one is the innermost.
};
extern __thread struct host_place host_place __attribute__((tls_model("initial-exec"), visibility("hidden")));

// How many managed functions Lua has called; the last one has this number.
extern __thread unsigned host_functions __attribute__((tls_model("initial-exec"), visibility("hidden")));

// A script that does not end is stopped. Functions that may take long without calling Lua ask for it: host_check(L) raises the error.
extern __thread volatile int host_isLate __attribute__((tls_model("initial-exec"), visibility("hidden")));
void host_stop(lua_State *L);
void host_preparestop(lua_State *L);   // once for each state
HOST_API int host_isstopped(void);
static inline void host_check(lua_State *L) { if (host_isLate) host_stop(L); }

// Around everything in which managed code lets scripts run. The second gives the status that the caller gets, and calls the message handler for
// a script that was stopped; 0: there is none.
struct host_place host_begin(lua_State *L);
int host_end(lua_State *L, struct host_place outer, int status, int handler);

// Around a finaliser, whose time is not that of the script in which Lua happens to call it. The second tells whether it took too long.
struct host_time { int looks, isLate; };
struct host_time host_beginfinalizer(lua_State *thread);
int host_endfinalizer(struct host_time outer);

// With 1, the next allocation fails. Lua has no other error that passes by the message handlers.
void host_refuse(int refuses);

// Whether a script may open the file; if not, errno tells why.
int host_mayopen(const char *name);
int host_searchpath(lua_State *L);   // package.searchpath

// Replaces a function of the table on top of the stack, and gives the old one.
lua_CFunction host_replace(lua_State *L, const char *name, lua_CFunction function);

// Put functions in the place of Lua's own.
void host_openfiles(lua_State *L);
void host_openmetatables(lua_State *L);
void host_openloops(lua_State *L);
void host_openpatterns(lua_State *L);
void host_openthreads(lua_State *L);

// The message handler of calls from managed code: reports the error with its stack.
extern host_function host_reporter __attribute__((visibility("hidden")));

// Logs an error that belongs to no caller.
void host_report(const char *text);

HOST_API int host_pcall(lua_State *L, int arguments, int results, int handler);
HOST_API int host_resume(lua_State *L, lua_State *from, int arguments);
HOST_API const char *host_pushlstring(lua_State *L, const char *bytes, size_t length);
HOST_API int host_numbertotext(lua_State *L, int index);
HOST_API int host_gettable(lua_State *L, int index);
