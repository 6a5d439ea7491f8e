using NativeLua;
using static NativeLua.LuaDLL;

namespace Morvek.Core;

/// <summary>The functions that the script of a <see cref="LuaBehaviour"/> can call by name. The component is the upvalue of each.</summary>
static class LuaBehaviourLibrary
{
    public static readonly luaL_Reg[] Functions =
    [
        new("StartCoroutine", static L =>
        {
            LuaBehaviour.Coros? routines = RoutinesOf(L);
            if (routines != null && !lua_isfunction(L, 1))
            {
                LuaTinker.LogError("StartCoroutine: arg is not a function");
                routines = null;
            }
            lua_pushinteger(L, routines?.Start(L) ?? 0);
            return 1;
        }),
        new("StopCoroutine", static L =>
        {
            if (lua_isnumber(L, 1)) RoutinesOf(L)?.Stop(lua_tointeger(L, 1));
            return 0;
        }),
        new("StopAllCoroutines", static L =>
        {
            RoutinesOf(L)?.Clear(false);
            return 0;
        }),
        new("WaitForFrames", static L => Wait(L, lua_isnumber(L, 1) ? lua_tointeger(L, 1) : 0, 0)),
        new("WaitForSeconds", static L => lua_isnumber(L, 1) ? Wait(L, 0, (float)lua_tonumber(L, 1)) : 0),
        new("WaitForEndOfFrame", static L => Wait(L, 0, 0)),
    ];

    /// <summary>A script that has started all scripts anew goes on for a while, but its component has another one now.</summary>
    static LuaBehaviour.Coros? RoutinesOf(nint L) =>
        LuaTinker.lua_toobject(L, lua_upvalueindex(1)) is LuaBehaviour component && component != null
        && ObjectCache.MainThreadOf(L) == LuaTasker.GetLuaMainThread() ? component._coros : null;

    /// <summary>Outside of a routine nothing waits. One that has destroyed its component does: it would never leave its loop.</summary>
    static int Wait(nint L, int frames, float seconds) =>
        LuaTinker.lua_toobject(L, lua_upvalueindex(1)) is LuaBehaviour component && component._coros.Wait(L, frames, seconds) ? lua_yield(L, 0) : 0;
}
