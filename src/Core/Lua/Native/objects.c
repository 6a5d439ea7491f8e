// Managed objects in Lua: userdata that hold the number of their object. The way from an object to a member of its class needs no
// managed code, and neither does a method on its way to the call.
#include "host.h"

// Each gets the number of the member that a script uses.
typedef int (*host_member)(lua_State *L, intptr_t member);

static struct { host_member get, set, invoke; host_function missing; void (*collect)(intptr_t object); } s_host;

HOST_API void host_onobjects(host_member get, host_member set, host_member invoke, host_function missing, void (*collect)(intptr_t object))
{
    s_host.get = get;
    s_host.set = set;
    s_host.invoke = invoke;
    s_host.missing = missing;
    s_host.collect = collect;
}

// The number in the userdata; 0 for every other value.
HOST_API intptr_t host_toobject(lua_State *L, int index)
{
    intptr_t *block = lua_touserdata(L, index);
    return block && lua_rawlen(L, index) >= sizeof *block ? *block : 0;   // a light userdata has no length
}

// The type of the value, with its number or truth.
HOST_API int host_tovalue(lua_State *L, int index, double *number)
{
    int type = lua_type(L, index);
    *number = type == LUA_TNUMBER ? lua_tonumber(L, index) : type == LUA_TBOOLEAN ? lua_toboolean(L, index) : 0;
    return type;
}

// Goes on in the base classes.
static int findInherited(lua_State *L)
{
    lua_pushvalue(L, lua_upvalueindex(1));
    while (lua_istable(L, -1)) {
        lua_pushliteral(L, "__parent");
        lua_rawget(L, -2);
        if (!lua_istable(L, -1)) break;
        lua_replace(L, -2);
        lua_pushvalue(L, 2);
        lua_rawget(L, -2);
        int type = lua_type(L, -1);
        if (type != LUA_TNIL) return type;
        lua_pop(L, 1);
    }
    return LUA_TNIL;
}

// Pushes what the class, which is the upvalue, has under the name in argument 2, and gives its type.
static int findMember(lua_State *L)
{
    lua_pushvalue(L, 2);
    lua_gettable(L, lua_upvalueindex(1));
    int type = lua_type(L, -1);
    return type != LUA_TNIL ? type : findInherited(L);
}

// Every userdata has room for a number.
static intptr_t member(lua_State *L) { return *(intptr_t *)lua_touserdata(L, -1); }

static int useMember(lua_State *L, host_member use, int results)
{
    int type = findMember(L);
    if (type != LUA_TNIL && type != LUA_TUSERDATA) return results;
    host_enter(L);
    return host_leave(L, type == LUA_TNIL ? s_host.missing(L) : use(L, member(L)));
}

static int getMember(lua_State *L) { return useMember(L, s_host.get, 1); }
static int setMember(lua_State *L) { return useMember(L, s_host.set, 0); }

// Upvalue 1 keeps the method alive, 2 is its number.
static int invoke(lua_State *L)
{
    host_enter(L);
    return host_leave(L, s_host.invoke(L, (intptr_t)lua_touserdata(L, lua_upvalueindex(2))));
}

static int collect(lua_State *L)
{
    intptr_t object = host_toobject(L, 1);
    if (object) s_host.collect(object);
    return 0;
}

HOST_API void host_pushcollector(lua_State *L) { lua_pushcfunction(L, collect); }

static int makeAccess(lua_State *L)
{
    lua_pushvalue(L, 1);
    lua_pushcclosure(L, getMember, 1);
    lua_pushvalue(L, 1);
    lua_pushcclosure(L, setMember, 1);
    return 2;
}

// Pushes the functions that read and write members of the class on top of the stack.
HOST_API int host_pushaccess(lua_State *L)
{
    lua_pushvalue(L, -1);
    lua_pushnil(L);
    return host_protect(L, makeAccess, 2, 2);
}

static int makeMethod(lua_State *L)
{
    lua_pushlightuserdata(L, (void *)host_toobject(L, 1));
    lua_pushcclosure(L, invoke, 2);
    return 1;
}

// Makes the method on top of the stack a function.
HOST_API int host_makemethod(lua_State *L) { return host_protect(L, makeMethod, 1, 1); }

// 0: the object has no userdata any more, and nothing is pushed.
HOST_API int host_pushknown(lua_State *L, int objects, intptr_t object)
{
    lua_rawgeti(L, LUA_REGISTRYINDEX, objects);
    lua_rawgeti(L, -1, (int)object);
    if (host_toobject(L, -1) == object) { lua_remove(L, -2); return 1; }
    lua_pop(L, 2);
    return 0;
}

// Of the registry's tables there may be none.
struct entry { intptr_t object; const void *type; int objects, classes, hasClass; };

static int makeObject(lua_State *L)
{
    struct entry *entry = lua_touserdata(L, 1);
    *(intptr_t *)lua_newuserdata(L, sizeof(intptr_t)) = entry->object;
    if (entry->objects != LUA_NOREF) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, entry->objects);
        lua_pushvalue(L, 2);
        lua_rawseti(L, 3, (int)entry->object);
        lua_settop(L, 2);
    }
    if (entry->classes != LUA_NOREF) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, entry->classes);
        if (lua_istable(L, 3)) lua_rawgetp(L, 3, entry->type);   // in a state that is not the current one there may be anything
        entry->hasClass = lua_istable(L, 4);
        if (entry->hasClass) lua_setmetatable(L, 2);
    }
    lua_settop(L, 2);
    return 1;
}

// Pushes a new userdata, which the table of objects then knows, if one is given. 1: it has the metatable that stands under its type in the
// table of classes, 0: there is none, -1: an error. Both tables are in the registry.
HOST_API int host_pushnew(lua_State *L, int objects, int classes, const void *type, intptr_t object)
{
    struct entry entry = { object, type, objects, classes, 0 };
    return host_protectone(L, makeObject, &entry) == LUA_OK ? entry.hasClass : -1;
}
