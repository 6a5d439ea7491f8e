/*
 * Reads and sets the sound switch through two functions that GOActions.GOA_PlaySFX puts into a
 * table, asked for at the first use.
 */
using System;
using Morvek.Base;

namespace Plugins.AOT.ProjectAPIBridge.Assembly_Host.GOActions;

/// <summary>The switch for the sounds of the component kit.</summary>
public static class GOA_PlaySFX
{
    public static Func<bool>? API_get_globalEnabled;
    public static Action<bool>? API_set_globalEnabled;

    static GOA_PlaySFX() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        exports.AskFor(typeof(GOA_PlaySFX), "GOActions.GOA_PlaySFX", AssemblyID.Assembly_Host);
        // The table's key is the field's name, so renaming the field here alone breaks the match.
        exports.Take(ref API_get_globalEnabled);
        exports.Take(ref API_set_globalEnabled);
    }

    public static bool globalEnabled
    {
        // False while unbound, when setting it has no effect either.
        get => API_get_globalEnabled?.Invoke() ?? false;
        set => API_set_globalEnabled?.Invoke(value);
    }
}
