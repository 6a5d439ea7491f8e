/*
 * Opens single standard libraries and checks the version of Lua. Each luaopen method gives Entry
 * its own static field and the name of a native function, then passes the result to Open, which
 * runs it in a protected call. The version check needs none of this and only compares two numbers.
 */
namespace NativeLua;

// Lua's own libraries one by one; each leaves its table on the stack.
partial class LuaDLL
{
    static nint s_openbase, s_opencoroutine, s_opentable, s_openio, s_openos, s_openstring, s_openbit32, s_openmath, s_opendebug, s_openpackage;

    public static int luaopen_base(nint L) => Open(L, Entry(ref s_openbase, "luaopen_base"));
    public static int luaopen_coroutine(nint L) => Open(L, Entry(ref s_opencoroutine, "luaopen_coroutine"));
    public static int luaopen_table(nint L) => Open(L, Entry(ref s_opentable, "luaopen_table"));
    public static int luaopen_io(nint L) => Open(L, Entry(ref s_openio, "luaopen_io"));
    public static int luaopen_os(nint L) => Open(L, Entry(ref s_openos, "luaopen_os"));
    public static int luaopen_string(nint L) => Open(L, Entry(ref s_openstring, "luaopen_string"));
    public static int luaopen_bit32(nint L) => Open(L, Entry(ref s_openbit32, "luaopen_bit32"));
    public static int luaopen_math(nint L) => Open(L, Entry(ref s_openmath, "luaopen_math"));
    public static int luaopen_debug(nint L) => Open(L, Entry(ref s_opendebug, "luaopen_debug"));
    public static int luaopen_package(nint L) => Open(L, Entry(ref s_openpackage, "luaopen_package"));

    static int Open(nint L, nint function)
    {
        lua_pushcclosure(L, function, 0);
        Check(L, ProtectedCall(L, 0, 1, 0));
        // Matches the one result asked for above, so a Lua function can return this as its count
        // of results.
        return 1;
    }

    public static void luaL_checkversion(nint L) => luaL_checkversion_(L, LUA_VERSION_NUM);

    public static void luaL_checkversion_(nint L, double ver)
    {
        int version = lua_version(L);
        // The int widens to double exactly, so 502 equals 502.0. With arguments luaL_error raises,
        // whereas its overload for a text alone logs and returns.
        if (version != ver) luaL_error(L, "version mismatch: app. needs Lua {0}, core provides {1}", ver, version);
    }
}
