using System;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Text;
using Engine;

namespace Morvek.Base;

/// <summary>Where the log files lie: each run has a folder of its own below the log root, named after the time of its start.</summary>
public static class LogFolders
{
    const string NameFormat = "yyyy-MM-dd HH-mm-ss (ffff)";

    /// <summary>Without links, which may lead back.</summary>
    static readonly EnumerationOptions s_allBelow = new()
    {
        RecurseSubdirectories = true, AttributesToSkip = FileAttributes.ReparsePoint, IgnoreInaccessible = false,
    };

    static readonly object s_lock = new();
    static volatile string s_ofThisRun = "";

    /// <summary>The folder of all runs; null until the engine knows its folders, and where none can be written to.</summary>
    public static string? Root => Application.persistentDataPath == "" || ProjectPath.persistentDataPath == "" ? null : ProjectPath.LOG_ROOT;

    /// <summary>The folder of this run, made on first use; "" until the engine knows its folders.</summary>
    public static string OfThisRun
    {
        get
        {
            if (s_ofThisRun != "" || Root == null) return s_ofThisRun;
            lock (s_lock)
            {
                if (s_ofThisRun == "") s_ofThisRun = Make();
                return s_ofThisRun;
            }
        }
    }

    static string Make()
    {
        string folder = $"{Root}/{MakeName()}";
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        try
        {
            Debug.Log($"LogPath: {folder}");
            Directory.CreateDirectory(folder);
            File.WriteAllText($"{folder}/LogCreateInfo.txt", DescribeRun() + UDebug.GetCallStack(2), Encoding.UTF8);
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
        return folder;
    }

    public static string MakeName() => DateTime.Now.ToString(NameFormat, CultureInfo.InvariantCulture);

    /// <summary>The file of a group; "" while this run has no folder.</summary>
    public static string GetFile(string? groupName, string? suffix = null)
    {
        string name = string.IsNullOrEmpty(groupName) ? LogFile.DefaultLogFileName : groupName;
        return OfThisRun == "" ? "" : $"{OfThisRun}/{SafeFileName(name + suffix)}.txt";
    }

    /// <summary>Names come from anywhere, scripts included; none may lead out of the folder.</summary>
    public static string SafeFileName(string name)
    {
        bool isDots = name.All(static c => c == '.');
        return string.Concat(name.Select(c => char.IsLetterOrDigit(c) || c is '-' or '_' || c == '.' && !isDots ? c : '_'));
    }

    /// <summary>The command line may hold secrets: only the names of its options are written.</summary>
    static string DescribeRun() => string.Join(Environment.NewLine,
        $"Environment.CommandLine: {string.Join(' ', Environment.GetCommandLineArgs().Select(MaskArgument))}",
        $"Environment.CurrentDirectory: {Environment.CurrentDirectory}",
        $"Environment.SystemDirectory: {Environment.SystemDirectory}",
        $"Environment.OSVersion: {Environment.OSVersion}",
        $"Environment.MachineName: {Environment.MachineName}",
        $"Environment.Is64BitOperatingSystem: {Environment.Is64BitOperatingSystem}",
        $"Environment.Is64BitProcess: {Environment.Is64BitProcess}", "", "");

    static string MaskArgument(string argument, int index)
    {
        if (index == 0) return argument;
        if (!argument.StartsWith('-')) return "***";
        int value = argument.IndexOfAny(['=', ':']);
        return value < 0 ? argument : argument[..(value + 1)] + "***";
    }

    /// <summary>Bytes and number of all log files, those of earlier runs included.</summary>
    public static long GetTotalSize(out int fileNum)
    {
        long bytes = 0;
        fileNum = 0;
        if (!Directory.Exists(Root)) return bytes;
        foreach (FileInfo file in new DirectoryInfo(Root).EnumerateFiles("*", s_allBelow))
        {
            fileNum++;
            // A file may go while it is counted.
            if (file.Exists) bytes += file.Length;
        }
        return bytes;
    }

    /// <summary>Deletes the folders of runs that began longer ago than logs are kept.</summary>
    public static void ClearOld()
    {
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        Debug.Log("Clear expired logs...");
        try
        {
            if (Directory.Exists(Root))
            {
                DateTime oldest = DateTime.Now.AddHours(-LogFile.HowLongForStoreLogInHours);
                foreach (string folder in Directory.GetDirectories(Root, "*", s_allBelow)) ClearFolder(folder, oldest);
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

    /// <summary>When a run began, by the name of its folder.</summary>
    public static bool TryGetStart(string folder, out DateTime start) => DateTime.TryParseExact(
        Path.GetFileName(folder), NameFormat, CultureInfo.InvariantCulture, DateTimeStyles.None, out start);

    /// <summary>A file that others may write to as well is not seen as open everywhere, so a recent change counts too.</summary>
    static bool IsInUse(string folder, DateTime oldest) => Directory
        .EnumerateFiles(folder, "*", s_allBelow)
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
