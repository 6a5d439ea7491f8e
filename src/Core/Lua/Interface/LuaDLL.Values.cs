/*
 * Reads, tests, converts and pushes values on the Lua stack through function pointers into the
 * native library, and declares the delegates and records that cross that border. Each native call
 * goes through Entry, which gives the address kept in a static slot. Calls that can raise a Lua
 * error use host_ functions without SuppressGCTransition; these report a status, or a special
 * result, that Check or LuaException.Take turns into an exception. The short helpers at the end of
 * each group build on those calls, so a change to one of the base methods reaches them too.
 */
using System;
using System.Runtime.InteropServices;
using System.Text;
using Morvek.Base;

namespace NativeLua;

unsafe partial class LuaDLL
{
    /// <summary>
    /// Zero means not looked up yet. Entry reads the name only while the slot is zero, so two
    /// functions sharing a slot would both call whichever was found first, perhaps with the wrong
    /// signature.
    /// </summary>
    static nint s_type, s_isnumber, s_isstring, s_iscfunction, s_isuserdata, s_toboolean, s_tonumberx, s_tointegerx, s_rawlen,
        s_touserdata, s_tothread, s_topointer, s_rawequal, s_host_tocfunction;

    /// <summary>
    /// SuppressGCTransition skips the runtime's switch out of managed mode, so it fits only native
    /// functions that end quickly, do not block and never call back into managed code. An
    /// acceptable index that holds nothing gives LUA_TNONE.
    /// </summary>
    public static int lua_type(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_type, "lua_type"))(L, idx);
    /// <summary>
    /// Text that reads as a number, such as "10", passes too; compare lua_type with LUA_TNUMBER
    /// where only real numbers will do.
    /// </summary>
    public static bool lua_isnumber(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_isnumber, "lua_isnumber"))(L, idx) != 0;
    /// <summary>
    /// Numbers pass as well, because Lua can turn them into text.
    /// </summary>
    public static bool lua_isstring(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_isstring, "lua_isstring"))(L, idx) != 0;
    public static bool lua_iscfunction(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_iscfunction, "lua_iscfunction"))(L, idx) != 0;
    public static bool lua_isuserdata(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_isuserdata, "lua_isuserdata"))(L, idx) != 0;
    /// <summary>
    /// Only nil, false and an empty index give false; 0 and "" are true in Lua.
    /// </summary>
    public static bool lua_toboolean(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int>)Entry(ref s_toboolean, "lua_toboolean"))(L, idx) != 0;
    /// <summary>
    /// A value that cannot be converted gives 0 with isnum 0, so isnum is what tells it from a real
    /// 0.
    /// </summary>
    public static double lua_tonumberx(nint L, int idx, out int isnum) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, out int, double>)Entry(ref s_tonumberx, "lua_tonumberx"))(L, idx, out isnum);
    public static long lua_tointegerx(nint L, int idx, out int isnum) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, out int, long>)Entry(ref s_tointegerx, "lua_tointegerx"))(L, idx, out isnum);
    /// <summary>
    /// Bytes for text, the border for a table without its __len, the block size for full userdata,
    /// and 0 for other values.
    /// </summary>
    public static nuint lua_rawlen(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nuint>)Entry(ref s_rawlen, "lua_rawlen"))(L, idx);
    public static nint lua_touserdata(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_touserdata, "lua_touserdata"))(L, idx);
    public static nint lua_tothread(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_tothread, "lua_tothread"))(L, idx);
    public static nint lua_topointer(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_topointer, "lua_topointer"))(L, idx);
    public static bool lua_rawequal(nint L, int idx1, int idx2) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, int, int>)Entry(ref s_rawequal, "lua_rawequal"))(L, idx1, idx2) != 0;

    /// <summary>The function as it was handed over; it can be pushed again.</summary>
    public static nint lua_tocfunction(nint L, int idx) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_host_tocfunction, "host_tocfunction"))(L, idx);

    public static double lua_tonumber(nint L, int i) => lua_tonumberx(L, i, out _);
    /// <summary>
    /// Drops isnum, so a value that is no number gives 0. The cast keeps the low 32 bits where
    /// overflow is unchecked: 4294967297 gives 1.
    /// </summary>
    public static int lua_tointeger(nint L, int i) => (int)lua_tointegerx(L, i, out _);
    public static long lua_tointeger64(nint L, int i) => lua_tointegerx(L, i, out _);
    /// <summary>
    /// Where overflow is unchecked a negative number wraps: -1 gives 4294967295.
    /// </summary>
    public static uint lua_tounsigned(nint L, int i) => (uint)lua_tointegerx(L, i, out _);
    public static uint lua_tounsignedx(nint L, int i, out int isnum) => (uint)lua_tointegerx(L, i, out isnum);

    public static bool lua_isfunction(nint L, int n) => lua_type(L, n) == LUA_TFUNCTION;
    public static bool lua_istable(nint L, int n) => lua_type(L, n) == LUA_TTABLE;
    /// <summary>
    /// True for bare addresses alone, while lua_isuserdata also accepts blocks that Lua allocated.
    /// </summary>
    public static bool lua_islightuserdata(nint L, int n) => lua_type(L, n) == LUA_TLIGHTUSERDATA;
    public static bool lua_isnil(nint L, int n) => lua_type(L, n) == LUA_TNIL;
    public static bool lua_isboolean(nint L, int n) => lua_type(L, n) == LUA_TBOOLEAN;
    public static bool lua_isthread(nint L, int n) => lua_type(L, n) == LUA_TTHREAD;
    public static bool lua_isnone(nint L, int n) => lua_type(L, n) == LUA_TNONE;
    /// <summary>
    /// One comparison covers both cases, because LUA_TNONE is -1, LUA_TNIL is 0 and the other types
    /// lie above.
    /// </summary>
    public static bool lua_isnoneornil(nint L, int n) => lua_type(L, n) <= LUA_TNIL;

    /// <summary>A function that Lua can call: it takes its arguments from the stack and gives the number of results it pushed.</summary>
    [HostNativeFunctionWrapper]
    public delegate int lua_CFunction(nint L);

    /// <summary>What goes on after a yield.</summary>
    [HostNativeFunctionWrapper]
    public delegate int lua_KFunction(nint L, int status, nint ctx);

    /// <summary>
    /// Gives the address of the next block and its size in sz; address 0 or size 0 ends the input.
    /// </summary>
    public delegate nint lua_Reader(nint L, nint ud, out nuint sz);
    /// <summary>
    /// A result other than 0 stops the dump.
    /// </summary>
    public delegate int lua_Writer(nint L, nint p, nuint sz, nint ud);
    /// <summary>
    /// An nsize of 0 asks to free ptr; otherwise a result of 0 tells Lua that there is no memory.
    /// </summary>
    public delegate nint lua_Alloc(nint ud, nint ptr, nuint osize, nuint nsize);
    public delegate void lua_Hook(nint L, nint ar);

    /// <summary>An entry of a function table; one without name and function ends the table.</summary>
    public readonly struct luaL_Reg
    {
        public readonly string? name;
        public readonly nint func;

        public luaL_Reg(string? name, lua_CFunction? func)
        {
            // A half-filled entry leaves both fields at their defaults, so it ends the table just
            // as an empty one does.
            if (name == null || func == null) return;
            this.name = name;
            this.func = LuaCallbacks.Pointer(func);
        }
    }

    /// <summary>The library's own record of a function that runs.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public unsafe struct lua_Debug
    {
        /// <summary>
        /// Order and types must match the native struct, which the library fills by offset. With
        /// 8-byte pointers, pname lies at 8, currentline at 40, nups at 52, short_src at 56 and
        /// i_ci at 120.
        /// </summary>
        public int eventCode;
        public nint pname, pnamewhat, pwhat, psource;
        public int currentline, linedefined, lastlinedefined;
        public byte nups, nparams, isvararg, istailcall;
        public fixed byte short_src[LUA_IDSIZE];
        /// <summary>
        /// Lua finds the running function through this when it fills in the other fields, so leave
        /// it as lua_getstack or a hook set it.
        /// </summary>
        public nint i_ci;

        /// <summary>
        /// Decodes the native text anew at each read, and gives null where the address is 0.
        /// </summary>
        public readonly string? name => Marshal.PtrToStringUTF8(pname);
        public readonly string? namewhat => Marshal.PtrToStringUTF8(pnamewhat);
        public readonly string? what => Marshal.PtrToStringUTF8(pwhat);
        public readonly string? source => Marshal.PtrToStringUTF8(psource);
    }

    static nint s_pushnil, s_pushnumber, s_pushboolean, s_pushlightuserdata, s_pushthread, s_pushinteger;

    /// <summary>
    /// Lua does not grow the stack for a push; call lua_checkstack before pushing more than the
    /// LUA_MINSTACK slots a called function gets.
    /// </summary>
    public static void lua_pushnil(nint L) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, void>)Entry(ref s_pushnil, "lua_pushnil"))(L);
    public static void lua_pushnumber(nint L, double n) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, double, void>)Entry(ref s_pushnumber, "lua_pushnumber"))(L, n);
    /// <summary>
    /// The native parameter is an int, so the bool is widened to 1 or 0 explicitly.
    /// </summary>
    public static void lua_pushboolean(nint L, bool b) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, void>)Entry(ref s_pushboolean, "lua_pushboolean"))(L, b ? 1 : 0);
    public static void lua_pushlightuserdata(nint L, nint p) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, nint, void>)Entry(ref s_pushlightuserdata, "lua_pushlightuserdata"))(L, p);
    /// <summary>
    /// True when L is the main thread of its state.
    /// </summary>
    public static bool lua_pushthread(nint L) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int>)Entry(ref s_pushthread, "lua_pushthread"))(L) != 0;
    /// <summary>
    /// Lua 5.2 keeps numbers as doubles, so beyond 2^53 neighbours merge: 9007199254740993 comes
    /// back as 9007199254740992.
    /// </summary>
    public static void lua_pushinteger64(nint L, long n) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, long, void>)Entry(ref s_pushinteger, "lua_pushinteger"))(L, n);

    static nint s_pushlstring, s_pushcclosure;

    public static void lua_pushinteger(nint L, int n) => lua_pushinteger64(L, n);
    /// <summary>
    /// Widening to long keeps the value positive: 4294967295 does not become -1.
    /// </summary>
    public static void lua_pushunsigned(nint L, uint n) => lua_pushinteger64(L, n);

    /// <summary>Gives the address of the library's copy, which is good while Lua holds the text.</summary>
    public static nint lua_pushlstring(nint L, byte* s, nuint len)
    {
        nint copy = ((delegate* unmanaged<nint, byte*, nuint, nint>)Entry(ref s_pushlstring, "host_pushlstring"))(L, s, len);
        // Zero means failure, with the error on top of the stack for Take to pop. Empty text
        // succeeds too, since its copy has an address.
        return copy != 0 ? copy : throw LuaException.Take(L);
    }

    public static nint lua_pushlstring(nint L, byte[]? s, int len)
    {
        // Pinning a null or empty array gives a null pointer, and the length is then forced to 0,
        // whatever len says. Otherwise len must lie between 0 and s.Length.
        fixed (byte* bytes = s) return lua_pushlstring(L, bytes, bytes == null ? 0 : (nuint)len);
    }

    public static nint lua_pushstring(nint L, ReadOnlySpan<byte> utf8)
    {
        fixed (byte* bytes = utf8) return lua_pushlstring(L, bytes, (nuint)utf8.Length);
    }

    /// <summary>Zero-terminated text, or nil where there is none.</summary>
    public static nint lua_pushstring(nint L, byte[]? s)
    {
        if (s is { Length: > 0 })
        {
            // The bytes 65, 66, 0, 67 push "AB"; without a zero the whole array is pushed. A zero
            // in first place pushes empty text, not nil.
            int end = Array.IndexOf(s, (byte)0);
            return lua_pushlstring(L, s, end >= 0 ? end : s.Length);
        }
        // An empty array lands here as well as a null one, unlike the string overload, where both
        // push empty text.
        lua_pushnil(L);
        return 0;
    }

    /// <summary>Zeros inside the text are kept; a missing text is an empty one.</summary>
    public static nint lua_pushstring(nint L, string? s)
    {
        // The buffer need only last until the push returns, because Lua then has its own copy.
        using var text = new Utf8Argument(s, stackalloc byte[Utf8Argument.Room(s)]);
        return lua_pushlstring(L, text.Pointer, (nuint)text.Length);
    }

    /// <summary>The address is that of a library function, or of a managed one that never throws; see <see cref="LuaCallbacks"/>.</summary>
    public static void lua_pushcclosure(nint L, nint fn, int n) =>
        Check(L, ((delegate* unmanaged<nint, nint, int, int>)Entry(ref s_pushcclosure, "host_pushcclosure"))(L, fn, n));

    public static void lua_pushcclosure(nint L, lua_CFunction fn, int n) => lua_pushcclosure(L, LuaCallbacks.Pointer(fn), n);
    public static void lua_pushcfunction(nint L, lua_CFunction f) => lua_pushcclosure(L, LuaCallbacks.Pointer(f), 0);

    public static void lua_register(nint L, string name, lua_CFunction f)
    {
        // The function must be on top before lua_setglobal, which pops it, so the stack ends at
        // its former height.
        lua_pushcfunction(L, f);
        lua_setglobal(L, name);
    }

    static nint s_tolstring, s_numbertotext, s_valuetotext, s_typename, s_concat, s_compare, s_arith;

    /// <summary>The bytes stay where they are while the value is on the stack. Turns a number on the stack into its text.</summary>
    public static nint lua_tolstring(nint L, int idx, out uint len)
    {
        // Turning a number into text allocates and can fail, so it is done first by a call that
        // reports a status. The lua_tolstring below then only reads. As the stack value itself
        // changes, do not use this on a key during lua_next.
        if (lua_type(L, idx) == LUA_TNUMBER)
        {
            Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_numbertotext, "host_numbertotext"))(L, idx));
        }
        nuint length = 0;
        nint text = ((delegate* unmanaged[SuppressGCTransition]<nint, int, nuint*, nint>)Entry(ref s_tolstring, "lua_tolstring"))(L, idx, &length);
        len = (uint)length;
        return text;
    }

    /// <summary>Empty for what is neither text nor a number. Turns a number on the stack into its text.</summary>
    public static string lua_tostring(nint L, int i)
    {
        // Length 0 covers both empty text and a null address, so the decoder never gets a null
        // pointer.
        nint text = lua_tolstring(L, i, out uint length);
        return length == 0 ? "" : Encoding.UTF8.GetString((byte*)text, (int)length);
    }

    /// <summary>Pushes the text of any value, as Lua's own tostring gives it.</summary>
    public static string luaL_tolstring(nint L, int idx, out uint len)
    {
        // This can run a __tostring metamethod and so fail. On success the text stays on the stack
        // at -1, and the caller has to pop it besides using the result.
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_valuetotext, "host_valuetotext"))(L, idx));
        nint text = lua_tolstring(L, -1, out len);
        return Encoding.UTF8.GetString((byte*)text, (int)len);
    }

    public static string lua_typename(nint L, int t) =>
        Marshal.PtrToStringUTF8(((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_typename, "lua_typename"))(L, t)) ?? "";

    public static string luaL_typename(nint L, int idx) => lua_typename(L, lua_type(L, idx));

    /// <summary>
    /// Replaces the top n values by their joined text, and may run __concat; with "a:1: " and "bad"
    /// on top, n = 2 leaves "a:1: bad".
    /// </summary>
    public static void lua_concat(nint L, int n) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_concat, "host_concat"))(L, n));

    public static bool lua_compare(nint L, int idx1, int idx2, int op)
    {
        // Three outcomes share one int: negative for an error left on the stack, 0 for false,
        // positive for true. A __eq, __lt or __le metamethod may run here.
        int result = ((delegate* unmanaged<nint, int, int, int, int>)Entry(ref s_compare, "host_compare"))(L, idx1, idx2, op);
        return result >= 0 ? result != 0 : throw LuaException.Take(L);
    }

    public static void lua_arith(nint L, int op) =>
        Check(L, ((delegate* unmanaged<nint, int, int>)Entry(ref s_arith, "host_arith"))(L, op));
}
