// Files that scripts open by their names. A device or a pipe can hold the game for ever, and a file that the system makes up may be the memory
// of this process. So these take ordinary files only, and leave the work to Lua's.
#include <errno.h>
#include <linux/magic.h>
#include <string.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>
#include "host.h"

static struct { lua_CFunction open, lines, input, output; } s_lua;

static int isMadeUp(const char *name)
{
    struct statfs system;
    return statfs(name, &system) == 0
        && (system.f_type == PROC_SUPER_MAGIC || system.f_type == SYSFS_MAGIC || system.f_type == CGROUP2_SUPER_MAGIC);
}

int host_mayopen(const char *name)
{
    struct stat file;
    if (stat(name, &file) != 0) return 1;   // Lua makes it, or tells why not
    // What has no name in any folder is reached through the system's list of open files; the code that the runtime compiles is such a file.
    if (S_ISREG(file.st_mode) && file.st_nlink > 0 && !isMadeUp(name)) return 1;
    errno = S_ISDIR(file.st_mode) ? EISDIR : EACCES;
    return 0;
}

static int openFile(lua_State *L)
{
    const char *name = luaL_checkstring(L, 1);
    return host_mayopen(name) ? s_lua.open(L) : luaL_fileresult(L, 0, name);
}

// These take an open file as well, or none.
static int use(lua_State *L, lua_CFunction function)
{
    const char *name = lua_tostring(L, 1);
    if (!name || host_mayopen(name)) return function(L);
    return luaL_error(L, "cannot open file " LUA_QS " (%s)", name, strerror(errno));
}

static int lines(lua_State *L) { return use(L, s_lua.lines); }
static int input(lua_State *L) { return use(L, s_lua.input); }
static int output(lua_State *L) { return use(L, s_lua.output); }

// Name, path, and what stands between the parts of the name, now and then: gives the first file that can be read, or nil and where none is.
int host_searchpath(lua_State *L)
{
    const char *name = luaL_checkstring(L, 1), *path = luaL_checkstring(L, 2);
    const char *separator = luaL_optstring(L, 3, "."), *replacement = luaL_optstring(L, 4, LUA_DIRSEP);
    if (*separator) name = luaL_gsub(L, name, separator, replacement);
    lua_pushliteral(L, "");
    while (*(path += strspn(path, ";"))) {
        size_t length = strcspn(path, ";");
        const char *template = lua_pushlstring(L, path, length), *file = luaL_gsub(L, template, "?", name);
        if (access(file, R_OK) == 0 && host_mayopen(file)) return 1;
        lua_pushfstring(L, "\n\tno file " LUA_QS, file);
        lua_replace(L, -3);
        lua_pop(L, 1);
        lua_concat(L, 2);
        path += length;
    }
    lua_pushnil(L);
    lua_insert(L, -2);
    return 2;
}

void host_openfiles(lua_State *L)
{
    lua_getglobal(L, "io");
    s_lua.open = host_replace(L, "open", openFile);
    s_lua.lines = host_replace(L, "lines", lines);
    s_lua.input = host_replace(L, "input", input);
    s_lua.output = host_replace(L, "output", output);
    lua_pop(L, 1);
}
