using System;
using System.Globalization;
using System.IO;
using System.Linq;
using Engine;

namespace Morvek.Base;

partial class LogFile
{
    public const int HowLongForStoreLogInHours = 168;

    /// <summary>Deletes the folders of runs that began more than a week ago.</summary>
    public static void ClearOldLogs()
    {
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        Debug.Log("Clear expired logs...");
        try
        {
            if (Directory.Exists(ROOT))
            {
                DateTime oldest = DateTime.Now.AddHours(-HowLongForStoreLogInHours);
                foreach (string folder in Directory.GetDirectories(ROOT, "*", SearchOption.AllDirectories)) ClearFolder(folder, oldest);
            }
            Debug.Log("Clear expired logs succeess.");
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
        Debug.Log("Clear expired logs done.");
    }

    static void ClearFolder(string folder, DateTime oldest)
    {
        try
        {
            // Not every file system keeps the time at which a folder was made; its name does.
            if (TryGetStart(folder, out DateTime start) && start < oldest && Directory.Exists(folder) && !IsInUse(folder, oldest))
                Directory.Delete(folder, true);
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    static bool TryGetStart(string folder, out DateTime start) => DateTime.TryParseExact(
        Path.GetFileName(folder), FolderNameFormat, CultureInfo.InvariantCulture, DateTimeStyles.None, out start);

    /// <summary>A file that others may write to as well is not seen as open everywhere, so a recent change counts too.</summary>
    static bool IsInUse(string folder, DateTime oldest) => Directory
        .EnumerateFiles(folder, "*", SearchOption.AllDirectories)
        .Any(file => File.GetLastWriteTime(file) >= oldest || !CanOpenAlone(file));

    static bool CanOpenAlone(string file)
    {
        try
        {
            using var stream = new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
            return true;
        }
        catch (IOException)
        {
            return false;
        }
    }
}
