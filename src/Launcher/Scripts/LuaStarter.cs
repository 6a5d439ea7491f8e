using NativeLua;

namespace Launcher;

/// <summary>Starts the scripts with the game's hooks, whatever has taken their place meanwhile.</summary>
public sealed class LuaStarter : LuaStartup
{
    public static new void Initialize() => Ensure();

    /// <summary>Scripts that somebody has started without the game, as the console can before an update, start again with it.</summary>
    public static new void Ensure()
    {
        ResetHooks();
        if (LuaTasker.hasInitialized && !LuaInitHookImp.HasPrepared(LuaTasker.GetLuaMainThread())) LuaStartup.ReInitialize();
        else LuaStartup.Ensure();
    }

    public static new void ReInitialize()
    {
        ResetHooks();
        LuaStartup.ReInitialize();
    }

    public static void ResetHooks() => (LuaInitHook.onLuaInit, LuaInitHook.onLuaUninit) = (LuaInitHookImp.onLuaInit, LuaInitHookImp.onLuaUninit);
}
