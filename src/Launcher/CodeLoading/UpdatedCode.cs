using System;
using System.IO;
using System.Security.Cryptography;
using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Launcher;

/// <summary>
/// Sees to it that no update locks players out. It is the game's code that fetches updates, so code that does not get that far could never be mended.
/// When an update has brought such code, the next starts take the installed code. Then the updated code has another try, as a full disk or a missing
/// file may have been to blame.
/// </summary>
static class UpdatedCode
{
    const int StartsWithout = 5, MostHangs = 2;

    /// <summary>Keep the digest of the code that failed, and how many starts still pass it by.</summary>
    const string Key_Failed = "LAUNCHER_FAILED_CODE", Key_StartsWithout = "LAUNCHER_FAILED_CODE_STARTS";

    /// <summary>Holds a sign for each start in a row that has not asked for updates. One alone may have been ended by the player.</summary>
    static readonly string s_hangs = ProjectPath.persistentDataPath + "/UpdatedCodeHangs";

    /// <summary>The digest of the updated code that runs; "" when the installed code does.</summary>
    static string s_running = "";

    /// <summary>False when the installed code has to run in this start.</summary>
    internal static bool MayRun(byte[]?[] modules)
    {
        s_running = Digest(modules);
        if (File.Exists(s_hangs) && new FileInfo(s_hangs).Length >= MostHangs) TellFailure();
        int left = LocalPrefs.GetInt(Key_StartsWithout);
        if (left > 0 && s_running == LocalPrefs.GetString(Key_Failed))
        {
            s_running = "";
            LocalPrefs.SetInt(Key_StartsWithout, left - 1);
            LocalPrefs.Save();
            return false;
        }
        if (!PatchSystem.IsEnabled()) return true;
        PatchSystem.onAsked = static () => File.Delete(s_hangs);
        Utils.PCall(static () => File.AppendAllText(s_hangs, "."));
        return true;
    }

    /// <summary>The game could not be started.</summary>
    internal static void TellFailure()
    {
        if (s_running == "") return;
        LocalPrefs.SetString(Key_Failed, s_running);
        LocalPrefs.SetInt(Key_StartsWithout, StartsWithout);
        LocalPrefs.Save();
        PatchSystem.EnableSelfValidation();
        File.Delete(s_hangs);
    }

    static string Digest(byte[]?[] modules)
    {
        using var digest = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (byte[]? module in modules) digest.AppendData(module.AsSpan());
        return Convert.ToHexStringLower(digest.GetHashAndReset());
    }
}
