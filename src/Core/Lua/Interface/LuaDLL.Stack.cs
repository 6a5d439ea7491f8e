/*
 * Moves, copies and drops values on a Lua stack and measures it, mostly by one direct native call
 * each. Positive indices count from the bottom and negative ones from the top, so any push or pop
 * shifts what a negative index means.
 */
namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_absindex, s_gettop, s_settop, s_pushvalue, s_remove, s_insert, s_replace, s_copy, s_xmove, s_checkstack;

    /// <summary>
    /// With three values on the stack, -1 becomes 3. Positive indices and pseudo-indices come back
    /// unchanged.
    /// </summary>
    public static int lua_absindex(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_absindex, "lua_absindex"))(L, idx);
    public static int lua_gettop(nint L) => ((delegate* unmanaged[SuppressGCTransition]<nint, int>)Entry(ref s_gettop, "lua_gettop"))(L);
    public static void lua_settop(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_settop, "lua_settop"))(L, idx);
    public static void lua_pushvalue(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_pushvalue, "lua_pushvalue"))(L, idx);
    public static void lua_remove(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_remove, "lua_remove"))(L, idx);
    public static void lua_insert(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_insert, "lua_insert"))(L, idx);
    public static void lua_replace(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_replace, "lua_replace"))(L, idx);
    public static void lua_copy(nint L, int fromidx, int toidx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int, void>)Entry(ref s_copy, "lua_copy"))(L, fromidx, toidx);
    /// <summary>
    /// Both threads must belong to the same state; the values leave the first stack.
    /// </summary>
    public static void lua_xmove(nint from, nint to, int n) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, nint, int, void>)Entry(ref s_xmove, "lua_xmove"))(from, to, n);

    /// <summary>
    /// Growing the stack allocates memory, so this call keeps the ordinary transition. False means
    /// that the room could not be had.
    /// </summary>
    public static bool lua_checkstack(nint L, int sz) =>
        ((delegate* unmanaged<nint, int, int>)Entry(ref s_checkstack, "lua_checkstack"))(L, sz) != 0;

    /// <summary>
    /// Popping 1 sets the top to -2, the value just below the present top; popping 0 gives -1 and
    /// changes nothing.
    /// </summary>
    public static void lua_pop(nint L, int n) => lua_settop(L, -n - 1);
    public static int lua_upvalueindex(int i) => LUA_REGISTRYINDEX - i;
}
