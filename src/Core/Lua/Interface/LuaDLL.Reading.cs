/*
 * Inspects values on a Lua stack by index: their type, their equality and their conversion to
 * managed numbers, flags and addresses. The native calls all skip the usual switch of garbage
 * collector mode, which is allowed only for functions that are short, do not block and never call
 * back into managed code. The shorter forms below rest on them: the number readers drop or narrow
 * a result, and the type tests compare what lua_type returns.
 */
namespace NativeLua;

unsafe partial class LuaDLL
{
    static nint s_type, s_isnumber, s_isstring, s_iscfunction, s_isuserdata, s_toboolean, s_tonumberx, s_tointegerx, s_rawlen,
        s_touserdata, s_tothread, s_topointer, s_rawequal, s_host_tocfunction;

    /// <summary>
    /// An index that holds no value gives LUA_TNONE, which is not the same as nil.
    /// </summary>
    public static int lua_type(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_type, "lua_type"))(L, idx);
    /// <summary>
    /// Also true for text that can be read as a number, such as "10"; compare lua_type with
    /// LUA_TNUMBER to tell them apart.
    /// </summary>
    public static bool lua_isnumber(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_isnumber, "lua_isnumber"))(L, idx) != 0;
    /// <summary>
    /// Also true for numbers, since Lua can always turn them into text.
    /// </summary>
    public static bool lua_isstring(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_isstring, "lua_isstring"))(L, idx) != 0;
    public static bool lua_iscfunction(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_iscfunction, "lua_iscfunction"))(L, idx) != 0;
    /// <summary>
    /// True for full and light userdata alike.
    /// </summary>
    public static bool lua_isuserdata(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_isuserdata, "lua_isuserdata"))(L, idx) != 0;
    /// <summary>
    /// Follows Lua's own truth rule: only nil, false and an index without a value give false, so 0
    /// and empty text are true.
    /// </summary>
    public static bool lua_toboolean(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_toboolean, "lua_toboolean"))(L, idx) != 0;
    /// <summary>
    /// What cannot be converted gives 0 with isnum 0; only isnum tells that from a real zero.
    /// </summary>
    public static double lua_tonumberx(nint L, int idx, out int isnum) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, out int, double>)Entry(ref s_tonumberx, "lua_tonumberx"))(L, idx, out isnum);
    /// <summary>
    /// A float converts only if it is a whole number: 3.0 gives 3, while 3.5 gives 0 with isnum 0.
    /// </summary>
    public static long lua_tointegerx(nint L, int idx, out int isnum) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, out int, long>)Entry(ref s_tointegerx, "lua_tointegerx"))(L, idx, out isnum);
    /// <summary>
    /// Bytes for text, the block size for full userdata, the border for a table without asking
    /// __len, and 0 for other values.
    /// </summary>
    public static nuint lua_rawlen(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nuint>)Entry(ref s_rawlen, "lua_rawlen"))(L, idx);
    /// <summary>
    /// The block's address for full userdata, the stored pointer for light, and 0 for anything
    /// else.
    /// </summary>
    public static nint lua_touserdata(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_touserdata, "lua_touserdata"))(L, idx);
    public static nint lua_tothread(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_tothread, "lua_tothread"))(L, idx);
    public static nint lua_topointer(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_topointer, "lua_topointer"))(L, idx);
    /// <summary>
    /// Compares without calling __eq; an index without a value makes it false.
    /// </summary>
    public static bool lua_rawequal(nint L, int idx1, int idx2) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int, int>)Entry(ref s_rawequal, "lua_rawequal"))(L, idx1, idx2) != 0;

    /// <summary>The function as it was handed over; it can be pushed again.</summary>
    public static nint lua_tocfunction(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_host_tocfunction, "host_tocfunction"))(L, idx);

    /// <summary>
    /// Drops the success flag, so 0 may also mean that there was no number.
    /// </summary>
    public static double lua_tonumber(nint L, int i) => lua_tonumberx(L, i, out _);
    /// <summary>
    /// In an unchecked context the cast keeps the low 32 bits: 4294967297 gives 1.
    /// </summary>
    public static int lua_tointeger(nint L, int i) => (int)lua_tointegerx(L, i, out _);
    public static long lua_tointeger64(nint L, int i) => lua_tointegerx(L, i, out _);
    /// <summary>
    /// In an unchecked context negative numbers wrap round: -1 gives 4294967295.
    /// </summary>
    public static uint lua_tounsigned(nint L, int i) => (uint)lua_tointegerx(L, i, out _);
    public static uint lua_tounsignedx(nint L, int i, out int isnum) => (uint)lua_tointegerx(L, i, out isnum);

    public static bool lua_isfunction(nint L, int n) => lua_type(L, n) == LUA_TFUNCTION;
    public static bool lua_istable(nint L, int n) => lua_type(L, n) == LUA_TTABLE;
    /// <summary>
    /// Narrower than lua_isuserdata, which accepts full userdata as well.
    /// </summary>
    public static bool lua_islightuserdata(nint L, int n) => lua_type(L, n) == LUA_TLIGHTUSERDATA;
    public static bool lua_isnil(nint L, int n) => lua_type(L, n) == LUA_TNIL;
    public static bool lua_isboolean(nint L, int n) => lua_type(L, n) == LUA_TBOOLEAN;
    public static bool lua_isthread(nint L, int n) => lua_type(L, n) == LUA_TTHREAD;
    public static bool lua_isnone(nint L, int n) => lua_type(L, n) == LUA_TNONE;
    /// <summary>
    /// One comparison covers both cases because LUA_TNONE is -1 and LUA_TNIL is 0, below all other
    /// types.
    /// </summary>
    public static bool lua_isnoneornil(nint L, int n) => lua_type(L, n) <= LUA_TNIL;
}
