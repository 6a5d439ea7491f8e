using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Launcher;

/// <summary>
/// Decides whether the code of an update runs. When it could not start the game, the next starts take the installed code. Then the updated code has another
/// try, as a full disk or a missing file may have been to blame.
/// </summary>
static class UpdatedCode
{
    const int StartsWithout = 5;

    /// <summary>Keep the code that failed, and how many starts still pass it by.</summary>
    const string Key_Failed = "LAUNCHER_FAILED_CODE", Key_StartsWithout = "LAUNCHER_FAILED_CODE_STARTS";

    /// <summary>The digests of the updated code that runs; "" when the installed code does.</summary>
    static string s_running = "";

    /// <summary>False when the installed code has to run in this start.</summary>
    /// <param name="digests">What the signed list says of the code: it must not be read before this is known.</param>
    internal static bool MayRun(string digests)
    {
        s_running = digests;
        if (StartCount.Before >= StartCount.TooMuchForCode) TellFailure();
        int left = LocalPrefs.GetInt(Key_StartsWithout);
        if (left == 0 || s_running != LocalPrefs.GetString(Key_Failed)) return true;
        s_running = "";
        LocalPrefs.SetInt(Key_StartsWithout, left - 1);
        LocalPrefs.Save();
        return false;
    }

    /// <summary>It is damaged, and the installed code runs in its place.</summary>
    internal static void TellDamage()
    {
        s_running = "";
        PatchSystem.EnableSelfValidation();
    }

    /// <summary>The game could not be started.</summary>
    internal static void TellFailure()
    {
        if (s_running == "") return;
        LocalPrefs.SetString(Key_Failed, s_running);
        LocalPrefs.SetInt(Key_StartsWithout, StartsWithout);
        LocalPrefs.Save();
        PatchSystem.EnableSelfValidation();
    }
}
