/*
 * Asks PlumeGame.StartupState for a table of functions and keeps the one that answers done.
 */
using System;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Whether the game has loaded what it needs before anything else.</summary>
public static class StartupStateAPI
{
    public static Func<bool>? API_get_done;

    static StartupStateAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        exports.AskFor(typeof(StartupStateAPI), "PlumeGame.StartupState", AssemblyID.Game_Main, AssemblyID.Assembly_Host);
        exports.Take(ref API_get_done);
    }

    /// <summary>
    /// Unbound means true here, not false, so code that waits for it goes on without the game-logic
    /// class.
    /// </summary>
    public static bool done => API_get_done?.Invoke() ?? true;
}
