#include "host.h"

static void (*s_report)(const char *text);
host_function host_reporter;

HOST_API void host_onerror(void (*report)(const char *text), host_function reporter)
{
    s_report = report;
    host_reporter = reporter;
}

void host_report(const char *text)
{
    if (s_report && text) s_report(text);
}

int host_protectone(lua_State *L, lua_CFunction function, void *data)
{
    lua_checkstack(L, 2);
    for (;;) {
        lua_pushcfunction(L, function);
        lua_pushlightuserdata(L, data);
        int status = host_pcall(L, 1, 1, 0);
        if (status != LUA_ERRGCMM) return status;
        host_report(lua_tostring(L, -1));
        lua_pop(L, 1);
    }
}

int host_protect(lua_State *L, lua_CFunction function, int arguments, int results)
{
    int first = lua_gettop(L) - arguments + 1;
    lua_checkstack(L, arguments + 4);
    for (;;) {
        lua_pushcfunction(L, function);
        for (int i = 0; i < arguments; i++) lua_pushvalue(L, first + i);   // kept for another try
        int status = host_pcall(L, arguments, results, 0);
        if (status != LUA_ERRGCMM) {
            int produced = status == LUA_OK ? results : 1;
            if (arguments == 0) return status;
            for (int i = produced - 1; i >= 0; i--) lua_replace(L, first + i);
            lua_settop(L, first + produced - 1);
            return status;
        }
        host_report(lua_tostring(L, -1));
        lua_pop(L, 1);
    }
}
