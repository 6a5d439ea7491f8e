using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Launcher;

/// <summary>
/// Hears whether anything goes wrong while the game's data is read, from the first settings to the last table. The device's copy may be damaged then:
/// the next update compares every file with the server's.
/// </summary>
public static class DataErrors
{
    static volatile bool s_isHeard;

    internal static void Listen() => LogFile.logHook += Hear;

    /// <summary>What was heard until now counts for the next update, which may be about to begin.</summary>
    public static void Settle(bool isLast)
    {
        if (isLast) LogFile.logHook -= Hear;
        if (s_isHeard) PatchSystem.EnableSelfValidation();
        s_isHeard = false;
    }

    static void Hear(LogFile.EngineLogArgs entry) => s_isHeard |= entry.type is LogType.Error or LogType.Exception;
}
