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

// How many managed functions the native thread is in. A function of Lua's own that is wrapped like a managed one leaves it by a jump, so
// whoever catches an error sets the number back.
extern __thread int host_depth __attribute__((tls_model("initial-exec"), visibility("hidden")));

// Sees to it that the scripts of a new state come to an end.
void host_watch(lua_State *L);
extern unsigned host_calls __attribute__((visibility("hidden")));

// Puts the functions for metatables in the place of Lua's own. The table of the debug library is on top of the stack.
void host_openmetatables(lua_State *L);

// The message handler of calls from managed code: reports the error with its stack.
extern host_function host_reporter __attribute__((visibility("hidden")));

// Logs an error that belongs to no caller.
void host_report(const char *text);

HOST_API int host_pcall(lua_State *L, int arguments, int results, int handler);
HOST_API int host_resume(lua_State *L, lua_State *from, int arguments);
HOST_API const char *host_pushlstring(lua_State *L, const char *bytes, size_t length);
HOST_API int host_numbertotext(lua_State *L, int index);
HOST_API int host_gettable(lua_State *L, int index);
