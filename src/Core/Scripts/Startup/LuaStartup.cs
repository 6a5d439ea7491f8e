using Morvek.Core;

namespace NativeLua;

/// <summary>
/// Brings the scripts up and down: the Lua state with its libraries, then the game's first script. A start-up class of the game
/// derives from it, to install its hooks beforehand. Main thread only.
/// </summary>
public partial class LuaStartup
{
    static bool m_initialized;

    public static void Initialize()
    {
        if (m_initialized) return;
        m_initialized = true;
        Startup();
    }

    /// <summary>Starts again when the state or its database is gone.</summary>
    public static void Ensure()
    {
        if (!LuaTasker.hasInitialized || LuaDatabase.sharedInstance == null) ReInitialize();
    }

    /// <summary>A new state, for scripts that have changed.</summary>
    public static void ReInitialize()
    {
        m_initialized = true;
        Close();
        Startup();
        LuaBehaviour.ReloadAll();
    }

    public static void Uninitialize()
    {
        if (!m_initialized) return;
        m_initialized = false;
        Close();
    }

    /// <summary>What lives in the state goes before it.</summary>
    static void Close()
    {
        LuaBehaviour.CloseAll();
        SourceCache.Close();
        LuaDatabase.Close();
        LuaTasker.Uninitialize();
    }
}
