using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Launcher;

/// <summary>
/// Sees to it that no update locks players out. Only a game that runs can fetch the next update; one that never comes so far, whatever of an update is to
/// blame, could not be mended. So each start counts until its look for an update is over. After some in a row the installed code runs
/// (<see cref="UpdatedCode"/>), and when that does not help, the game goes back to the installed data.
/// </summary>
static class StartCount
{
    /// <summary>What a start counts that has not looked for updates. A player who soon closes the game, or while it looks, may just be in a hurry.</summary>
    const int Hang = 3, SoonClosed = 1;

    /// <summary>A game that is closed later may have hung.</summary>
    internal static long SoonMS = 10_000;

    /// <summary>Two starts that hung are too much for updated code, three for updated data.</summary>
    internal const int TooMuchForCode = 2 * Hang, TooMuchForData = 3 * Hang;

    const int StartsWithout = 5;

    /// <summary>Keep the resource version that failed, and how many starts still pass it by.</summary>
    const string Key_Failed = "LAUNCHER_FAILED_DATA", Key_StartsWithout = "LAUNCHER_FAILED_DATA_STARTS";

    /// <summary>
    /// A file whose length is the count of the last starts. This start holds it until it has looked for updates: other games that start meanwhile leave the
    /// count alone.
    /// </summary>
    static FileStream? s_file;
    static long s_startMS;

    /// <summary>The count of the starts before this one.</summary>
    internal static int Before { get; private set; }

    static string Version => $"{ProjectPath.persistentDataPath_StreamingAssets}/{ProjectPath.VERSION_FILENAME}";

    /// <summary>To be called before anything of an update is read. Without an update there is nothing to count.</summary>
    internal static void Begin()
    {
        (Before, PatchSystem.refusedVersion) = (0, 0);
        // Another build has other data; what the last one left is cleared soon.
        if (!PatchSystem.IsEnabled() || !OldCaches.AreOfThisBuild) return;
        if (File.Exists(Version)) Count();
        if (Before >= TooMuchForData) PutDataAside();
        int left = LocalPrefs.GetInt(Key_StartsWithout);
        if (left == 0) return;
        PatchSystem.refusedVersion = LocalPrefs.GetInt(Key_Failed);
        LocalPrefs.SetInt(Key_StartsWithout, left - 1);
        LocalPrefs.Save();
    }

    /// <summary>The game was closed. One that hangs has to be killed, or is closed after a while.</summary>
    internal static void TellQuit()
    {
        if (PatchSystem.isLooking || Environment.TickCount64 - s_startMS < SoonMS) s_file?.SetLength(Before + SoonClosed);
        s_file?.Dispose();
        s_file = null;
    }

    static void Count()
    {
        s_file = Open();
        if (s_file == null) return;
        (Before, s_startMS, PatchSystem.onLooked) = ((int)s_file.Length, Environment.TickCount64, End);
        // On a full disk it stays as it was.
        Utils.PCall(static () => s_file.SetLength(Before + Hang));
    }

    static void End()
    {
        s_file?.SetLength(0);
        s_file?.Dispose();
        s_file = null;
    }

    /// <summary>Null while another game holds the count.</summary>
    static FileStream? Open()
    {
        try
        {
            return new FileStream(ProjectPath.persistentDataPath + "/UnfinishedStarts", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    static void PutDataAside()
    {
        int version = JsonNode.TryParse(File.ReadAllText(Version), out JsonNode? list, out _) ? list.Get("version", 0) : 0;
        ULogFile.Shared.instance.LogWarning(
            "The last starts did not come to look for an update. The game goes back to the installed data, and leaves out resource version {0} for some starts.",
            version);
        PendingMoves.Forget();
        OldCaches.ClearData();
        LocalPrefs.SetInt(Key_Failed, version);
        LocalPrefs.SetInt(Key_StartsWithout, StartsWithout);
        // The next update has a count of its own.
        Before = 0;
        End();
    }
}
