using System;
using Morvek.Base;

namespace NativeLua;

/// <summary>What others do with a new Lua state, and before it is closed.</summary>
public static class LuaInitHook
{
    public static Action<nint>? onLuaInit, onLuaUninit;

    public static void DoInitialize(nint L) => Call(onLuaInit, L);
    public static void DoUninitialize(nint L) => Call(onLuaUninit, L);

    /// <summary>One that fails does not keep the others from their turn.</summary>
    static void Call(Action<nint>? hooks, nint L)
    {
        foreach (Action<nint> hook in Delegate.EnumerateInvocationList(hooks))
        {
            try
            {
                hook(L);
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
        }
    }
}
