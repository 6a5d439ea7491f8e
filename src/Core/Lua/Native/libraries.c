// Lua's own functions, where they would let a script break the process or other scripts. No script gets the original ones: it would
// find them behind any wrapper written in Lua, through the debug library.
#include <stdlib.h>
#include "host.h"

static int traceError(lua_State *L)
{
    luaL_traceback(L, L, luaL_tolstring(L, 1, NULL), 1);
    return 1;
}

// Lua passes the error of a finaliser on to whatever script happens to run.
static int finalize(lua_State *L)
{
    lua_settop(L, 1);
    lua_pushcfunction(L, traceError);
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_pushvalue(L, 1);
    if (lua_pcall(L, 1, 0, 2) != LUA_OK) host_report(lua_tostring(L, -1));
    return 0;
}

static void guardFinalizer(lua_State *L, int metatable)
{
    lua_pushliteral(L, "__gc");
    lua_pushvalue(L, -1);
    lua_rawget(L, metatable);
    if (lua_isfunction(L, -1) && lua_tocfunction(L, -1) != finalize) {
        lua_pushcclosure(L, finalize, 1);
        lua_rawset(L, metatable);
    }
    else lua_pop(L, 2);
}

static void checkMetatable(lua_State *L)
{
    luaL_argcheck(L, lua_isnil(L, 2) || lua_istable(L, 2), 2, "nil or table expected");
    lua_settop(L, 2);
    if (lua_istable(L, 2)) guardFinalizer(L, 2);
}

// The metatable that the environments of scripts share: thousands of them would not fit in the processor's cache. Its key in the registry.
static const char s_environments;

// Pushes a metatable with which a table shows the globals.
static void pushView(lua_State *L)
{
    lua_createtable(L, 0, 1);
    lua_pushglobaltable(L);
    lua_setfield(L, -2, "__index");
}

HOST_API void host_showglobals(lua_State *L)
{
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_environments);
    lua_setmetatable(L, -2);
}

// A script that asks for the shared one gets its own, which it may change.
static int pushMetatable(lua_State *L)
{
    luaL_checkany(L, 1);
    if (!lua_getmetatable(L, 1)) return 0;
    lua_rawgetp(L, LUA_REGISTRYINDEX, &s_environments);
    int isShared = lua_rawequal(L, -1, -2);
    lua_pop(L, 1);
    if (!isShared) return 1;
    pushView(L);
    lua_pushvalue(L, -1);
    return lua_setmetatable(L, 1);
}

static int getMetatable(lua_State *L)
{
    if (!pushMetatable(L)) lua_pushnil(L);
    else luaL_getmetafield(L, 1, "__metatable");
    return 1;
}

static int debugGetMetatable(lua_State *L)
{
    if (!pushMetatable(L)) lua_pushnil(L);
    return 1;
}

static int setMetatable(lua_State *L)
{
    luaL_checktype(L, 1, LUA_TTABLE);
    checkMetatable(L);
    if (luaL_getmetafield(L, 1, "__metatable")) return luaL_error(L, "cannot change a protected metatable");
    lua_setmetatable(L, 1);
    return 1;
}

// The metatable of a userdata tells native code what lies in it.
static int debugSetMetatable(lua_State *L)
{
    luaL_argcheck(L, !lua_isuserdata(L, 1), 1, "the metatable of a userdata cannot be changed");
    checkMetatable(L);
    lua_setmetatable(L, 1);
    return 1;
}



// A native function takes its upvalues for what it was made with.
static int setUpvalue(lua_State *L)
{
    luaL_checktype(L, 1, LUA_TFUNCTION);
    int upvalue = luaL_checkint(L, 2);
    luaL_checkany(L, 3);
    lua_settop(L, 3);
    const char *name = lua_iscfunction(L, 1) ? NULL : lua_setupvalue(L, 1, upvalue);
    lua_pushstring(L, name);
    return name != NULL;
}

// Only what has a name in the script: neither Lua nor a native function checks its temporary values again.
static int setLocal(lua_State *L)
{
    int first = lua_isthread(L, 1);
    lua_State *thread = first ? lua_tothread(L, 1) : L;
    int level = luaL_checkint(L, first + 1), local = luaL_checkint(L, first + 2);
    luaL_checkany(L, first + 3);
    lua_settop(L, first + 3);
    lua_Debug frame;
    luaL_argcheck(L, lua_getstack(thread, level, &frame), first + 1, "level out of range");
    luaL_argcheck(L, lua_checkstack(thread, 2), 1, "stack overflow");
    const char *name = lua_getlocal(thread, &frame, local);
    if (name) lua_pop(thread, 1);
    if (!name || *name == '(') return 0;
    lua_xmove(L, thread, 1);
    lua_pushstring(L, lua_setlocal(thread, &frame, local));
    return 1;
}

// Argument 1 gives the next part of the text, which stays in slot 5 while it is read.
static const char *readPart(lua_State *L, void *unused, size_t *size)
{
    (void)unused;
    lua_pushvalue(L, 1);
    lua_call(L, 0, 1);
    if (!lua_isnil(L, -1) && !lua_isstring(L, -1)) luaL_error(L, "reader function must return a string");
    lua_replace(L, 5);
    return lua_tolstring(L, 5, size);
}

static int giveChunk(lua_State *L, int status, int environment)
{
    if (status != LUA_OK) {
        lua_pushnil(L);
        lua_insert(L, -2);
        return 2;
    }
    if (environment) {
        lua_pushvalue(L, environment);
        if (!lua_setupvalue(L, -2, 1)) lua_pop(L, 1);
    }
    return 1;
}

// Compiled chunks are not checked by Lua, and a crafted one breaks the process: these load text.
static int load(lua_State *L)
{
    int environment = lua_isnone(L, 4) ? 0 : 4;
    size_t length;
    const char *text = lua_tolstring(L, 1, &length);
    if (text) return giveChunk(L, luaL_loadbufferx(L, text, length, luaL_optstring(L, 2, text), "t"), environment);
    luaL_checktype(L, 1, LUA_TFUNCTION);
    const char *name = luaL_optstring(L, 2, "=(load)");
    lua_settop(L, 5);
    return giveChunk(L, lua_load(L, readPart, NULL, name, "t"), environment);
}

// Without a name Lua reads what somebody types, and the game waits for it.
static int loadFile(lua_State *L)
{
    return giveChunk(L, luaL_loadfilex(L, luaL_checkstring(L, 1), "t"), lua_isnone(L, 3) ? 0 : 3);
}

static int fileDone(lua_State *L) { return lua_gettop(L) - 1; }

static int doFile(lua_State *L)
{
    const char *name = luaL_checkstring(L, 1);
    lua_settop(L, 1);
    if (luaL_loadfilex(L, name, "t") != LUA_OK) return lua_error(L);
    lua_callk(L, 0, LUA_MULTRET, 0, fileDone);
    return fileDone(L);
}

static const luaL_Reg s_base[] = {
    { "load", load }, { "loadstring", load }, { "loadfile", loadFile }, { "dofile", doFile },
    { "getmetatable", getMetatable }, { "setmetatable", setMetatable }, { NULL, NULL },
};

static const luaL_Reg s_debug[] = {
    { "getmetatable", debugGetMetatable }, { "setmetatable", debugSetMetatable }, { "setupvalue", setUpvalue }, { "setlocal", setLocal },
    { NULL, NULL },
};

// Scripts start no programs, load no native code, wait for no keyboard, and neither end the process nor reach what holds it together.
static const char s_restrictions[] =
    "os.execute, os.exit, io.popen, package.loadlib, debug.debug, debug.getregistry = nil\n"
    "io.stdin = io.input('/dev/null')\n"
    "package.path, package.cpath = '', ''\n"   // what the machine has installed is no module of the game
    "package.searchers[4], package.searchers[3] = nil, nil\n"
    "local searchpath, loadfile = package.searchpath, loadfile\n"
    "package.searchers[2] = function(name)\n"
    "    local file, message = searchpath(name, package.path)\n"
    "    if not file then return message end\n"
    "    local chunk, message = loadfile(file)\n"
    "    if chunk then return chunk, file end\n"
    "    error((\"error loading module '%s' from file '%s':\\n\\t%s\"):format(name, file, message), 0)\n"
    "end\n";

// For a protected call.
HOST_API int host_openlibs(lua_State *L)
{
    luaL_openlibs(L);
    pushView(L);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &s_environments);
    lua_pushglobaltable(L);
    luaL_setfuncs(L, s_base, 0);
    lua_getglobal(L, "debug");
    luaL_setfuncs(L, s_debug, 0);
    if (luaL_loadstring(L, s_restrictions) != LUA_OK) return lua_error(L);
    lua_call(L, 0, 0);
    return 0;
}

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
