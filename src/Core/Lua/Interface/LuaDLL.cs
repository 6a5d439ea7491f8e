using System.Runtime.CompilerServices;
using Engine;

namespace NativeLua;

/// <summary>
/// The interface of Lua. Main thread only. An operation that raises a Lua error throws a <see cref="LuaException"/>, which becomes
/// the Lua error when the managed function that Lua called has ended: no jump of Lua's ever crosses a managed frame.
/// </summary>
public static unsafe partial class LuaDLL
{
    /// <summary>Counts of calls across the border; they only grow.</summary>
    public static class APICrossCounter
    {
        public static int lua2host_call;
        public static int host2lua_call;
        public static int host2lua_pcall;
    }

    /// <summary>Each function of the library has a slot, filled at its first successful call.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static nint Entry(ref nint slot, string name) => slot != 0 ? slot : Find(ref slot, name);

    [MethodImpl(MethodImplOptions.NoInlining)]
    static nint Find(ref nint slot, string name) => slot = NativeModules.Find(LUADLL, name);

    /// <summary>For operations that leave a status, with the error on top of the stack.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static void Check(nint L, int status)
    {
        if (status != LUA_OK) throw LuaException.Take(L);
    }
}
