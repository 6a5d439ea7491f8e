using System;

namespace Morvek.Base;

public partial class LogFile
{
    public const string DefaultLogFileName = "default";

    public static string? ROOT => null;
    public static string GetFormatedTimeText() => DateTime.Now.ToString("yyyy-MM-dd HH-mm-ss (ffff)");
    public static string GetLogFilePath(string? groupName = null, string? suffix = null) => "";
    public static void ClearOldLogs() { }

    public static long GetLogFileSizeInTotal(out int fileNum)
    {
        fileNum = 0;
        return 0;
    }
}
