using System;
using Morvek.Base;
using Network;

namespace Launcher;

/// <summary>Gives each Lua state the library for messages, and starts and stops the script runner of the game with it.</summary>
public static class LuaInitHookImp
{
    public static readonly Action<nint> onLuaInit = DoLuaInit, onLuaUninit = DoLuaUninit;

    static Type? s_scriptRunnerType;

    /// <summary>Looked up until it is found, as the game's code may be loaded later.</summary>
    public static Type? ScriptRunner_t => s_scriptRunnerType ??= Utils.FindType("PlumeLua.ScriptRunner");

    /// <summary>The state that has the game's classes, and whether its code was there by then.</summary>
    static (nint State, bool HasRunner) s_prepared;

    /// <summary>Whether the scripts of the state have all that the game can give them by now.</summary>
    internal static bool HasPrepared(nint L) => s_prepared.State == L && (s_prepared.HasRunner || ScriptRunner_t == null);

    public static void DoLuaInit(nint L)
    {
        s_prepared = (L, ScriptRunner_t != null);
        LuaNetProto.Initialize();
        Call("Initialize");
    }

    public static void DoLuaUninit(nint L)
    {
        s_prepared = default;
        Call("Uninitialize");
        LuaNetProto.Uninitialize();
    }

    static void Call(string name)
    {
        if (ScriptRunner_t is { } runner) Utils.RflxStaticCall(runner, name);
    }
}
