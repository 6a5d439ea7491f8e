// Lua's own functions, where they would let a script break the process or other scripts. No script gets the original ones: it would
// find them behind any wrapper written in Lua, through the debug library.
#include <errno.h>
#include <string.h>
#include "host.h"

// So many fit on a stack, and no more can belong to a function.
enum { MOST_VALUES = 1000000 };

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

static struct { lua_CFunction getInfo, getLocal; } s_lua;

// The function at a level of the stack may be one of the library's own, which takes its arguments for what it is called with there. So a script gets
// its own functions only; it has the others from elsewhere, if at all.
static int getInfo(lua_State *L)
{
    int first = lua_isthread(L, 1), isLevel = lua_isnumber(L, first + 1);
    // Lua itself puts this before the options when it is asked about a function, and then takes that from the stack.
    if (isLevel) luaL_argcheck(L, *luaL_optstring(L, first + 2, "") != '>', first + 2, "invalid option");
    int results = s_lua.getInfo(L);
    if (!isLevel || !lua_istable(L, -1)) return results;
    lua_getfield(L, -1, "func");
    int isNative = lua_iscfunction(L, -1);
    lua_pop(L, 1);
    if (isNative) {
        lua_pushnil(L);
        lua_setfield(L, -2, "func");
    }
    return results;
}

// Lua counts the values behind the named ones down from -1, and reads far outside of the stack for a very low number. What has no name at all belongs
// to a native function, or did so before.
static int getLocal(lua_State *L)
{
    int index = 2 + lua_isthread(L, 1);
    if (lua_isnumber(L, index) && luaL_checkint(L, index) < -MOST_VALUES) {
        lua_pushinteger(L, 0);   // no value has this number
        lua_replace(L, index);
    }
    int results = s_lua.getLocal(L);
    if (results < 2 || strcmp(lua_tostring(L, -2), "(*temporary)") != 0) return results;
    lua_pushnil(L);
    return 1;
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
    const char *name = local < 0 ? NULL : lua_getlocal(thread, &frame, local);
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

struct chunk { const char *text; size_t length; };

// In parts, so that a long text can be given up.
static const char *readText(lua_State *L, void *data, size_t *size)
{
    enum { PART = 1 << 16 };
    struct chunk *chunk = data;
    host_check(L);
    const char *part = chunk->text;
    *size = chunk->length < PART ? chunk->length : PART;
    chunk->text += *size;
    chunk->length -= *size;
    return part;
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
    struct chunk chunk;
    chunk.text = lua_tolstring(L, 1, &chunk.length);
    if (chunk.text) return giveChunk(L, lua_load(L, readText, &chunk, luaL_optstring(L, 2, chunk.text), "t"), environment);
    luaL_checktype(L, 1, LUA_TFUNCTION);
    const char *name = luaL_optstring(L, 2, "=(load)");
    lua_settop(L, 5);
    return giveChunk(L, lua_load(L, readPart, NULL, name, "t"), environment);
}

// Without a name Lua reads what somebody types, and the game waits for it.
static int loadNamed(lua_State *L)
{
    const char *name = luaL_checkstring(L, 1);
    if (host_mayopen(name)) return luaL_loadfilex(L, name, "t");
    lua_pushfstring(L, "cannot open %s: %s", name, strerror(errno));
    return LUA_ERRFILE;
}

static int loadFile(lua_State *L) { return giveChunk(L, loadNamed(L), lua_isnone(L, 3) ? 0 : 3); }

static int fileDone(lua_State *L) { return lua_gettop(L) - 1; }

static int doFile(lua_State *L)
{
    lua_settop(L, 1);
    if (loadNamed(L) != LUA_OK) return lua_error(L);
    lua_callk(L, 0, LUA_MULTRET, 0, fileDone);
    return fileDone(L);
}

// For all scripts, numbers would be read and written in another way.
static int setLocale(lua_State *L)
{
    if (strcmp(luaL_optstring(L, 1, "C"), "C") == 0) lua_pushliteral(L, "C");
    else lua_pushnil(L);
    return 1;
}

static const luaL_Reg s_base[] = {
    { "load", load }, { "loadstring", load }, { "loadfile", loadFile }, { "dofile", doFile }, { NULL, NULL },
};

static const luaL_Reg s_debug[] = { { "setupvalue", setUpvalue }, { "setlocal", setLocal }, { NULL, NULL } };

lua_CFunction host_replace(lua_State *L, const char *name, lua_CFunction function)
{
    lua_getfield(L, -1, name);
    lua_CFunction old = lua_tocfunction(L, -1);
    lua_pop(L, 1);
    lua_pushcfunction(L, function);
    lua_setfield(L, -2, name);
    return old;
}

// Scripts start no programs, load no native code, wait for no keyboard, and neither end the process nor reach what holds it together. They have no
// hooks either: Lua lets nothing interrupt one, and it could hold the game for good.
static const char s_restrictions[] =
    "os.execute, os.exit, io.popen, package.loadlib, debug.debug, debug.getregistry, debug.sethook = nil\n"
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
    lua_pushglobaltable(L);
    luaL_setfuncs(L, s_base, 0);
    lua_getglobal(L, "debug");
    s_lua.getInfo = host_replace(L, "getinfo", getInfo);
    s_lua.getLocal = host_replace(L, "getlocal", getLocal);
    luaL_setfuncs(L, s_debug, 0);
    lua_getglobal(L, "os");
    host_replace(L, "setlocale", setLocale);
    lua_pop(L, 3);
    host_openmetatables(L);
    host_openthreads(L);
    host_openloops(L);
    host_openpatterns(L);
    if (luaL_loadstring(L, s_restrictions) != LUA_OK) return lua_error(L);
    lua_call(L, 0, 0);
    host_openfiles(L);   // now, as the above opens a device
    return 0;
}
