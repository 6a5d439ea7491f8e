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
    const int StartsWithout = 5;

    /// <summary>
    /// What a start counts that has not asked for updates, and how much is too much. Two that hung are; but a player who soon closes the game may just be
    /// in a hurry.
    /// </summary>
    const int Hang = 3, SoonClosed = 1, TooMuch = 6;
    const long SoonMS = 10_000;

    /// <summary>Keep the digest of the code that failed, and how many starts still pass it by.</summary>
    const string Key_Failed = "LAUNCHER_FAILED_CODE", Key_StartsWithout = "LAUNCHER_FAILED_CODE_STARTS";

    /// <summary>The digest of the updated code that runs; "" when the installed code does.</summary>
    static string s_running = "";

    /// <summary>
    /// A file whose length is the count of the last starts. This start holds it until it has asked for updates: other games that start meanwhile leave the
    /// count alone.
    /// </summary>
    static FileStream? s_hangs;
    static long s_startMS;

    /// <summary>False when the installed code has to run in this start.</summary>
    internal static bool MayRun(byte[]?[] modules)
    {
        s_running = Digest(modules);
        s_hangs = PatchSystem.IsEnabled() ? OpenCount() : null;
        if (s_hangs?.Length >= TooMuch) TellFailure();
        int left = LocalPrefs.GetInt(Key_StartsWithout);
        if (left > 0 && s_running == LocalPrefs.GetString(Key_Failed))
        {
            s_running = "";
            EndCount();
            LocalPrefs.SetInt(Key_StartsWithout, left - 1);
            LocalPrefs.Save();
            return false;
        }
        s_startMS = Environment.TickCount64;
        PatchSystem.onLooked = EndCount;
        Utils.PCall(static () => s_hangs?.SetLength(s_hangs.Length + Hang));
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
        EndCount();
    }

    /// <summary>The game was closed. One that hangs has to be killed, or is closed after a while.</summary>
    internal static void TellQuit()
    {
        if (s_hangs?.Length >= Hang && Environment.TickCount64 - s_startMS < SoonMS) s_hangs.SetLength(s_hangs.Length - Hang + SoonClosed);
    }

    /// <summary>Null while another game holds the count.</summary>
    static FileStream? OpenCount()
    {
        try
        {
            return new FileStream(ProjectPath.persistentDataPath + "/UpdatedCodeHangs", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    static void EndCount()
    {
        s_hangs?.SetLength(0);
        s_hangs?.Dispose();
        s_hangs = null;
    }

    static string Digest(byte[]?[] modules)
    {
        using var digest = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (byte[]? module in modules) digest.AppendData(module.AsSpan());
        return Convert.ToHexStringLower(digest.GetHashAndReset());
    }
}
