using System;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Text;
using Engine;

namespace Morvek.Base;

// Each run has a folder of its own below the log root, named after the time of its start.
partial class LogFile
{
    public const string DefaultLogFileName = "default";

    const string FolderNameFormat = "yyyy-MM-dd HH-mm-ss (ffff)";

    static string? _root;
    static readonly string _outPath;

    static LogFile()
    {
        _outPath = "";
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        try
        {
            if (ROOT == null) return;
            ClearOldLogs();
            _outPath = $"{ROOT}/{GetFormatedTimeText()}";
            Debug.Log($"LogPath: {_outPath}");
            Directory.CreateDirectory(_outPath);
            File.WriteAllText($"{_outPath}/LogCreateInfo.txt", DescribeRun() + UDebug.GetCallStack(2), Encoding.UTF8);
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    /// <summary>The folder of all runs; null when there is none.</summary>
    public static string? ROOT => _root ??= FindRoot();

    static string? FindRoot()
    {
        if (OperatingSystem.IsWindows() && File.Exists("Engine.Desktop.dll")) return Environment.CurrentDirectory.Replace('\\', '/') + "/Log";
        if (Application.persistentDataPath != "") return Application.persistentDataPath + "/Log";
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        Debug.LogError("There is no folder for log files: the engine has not started yet.");
        return null;
    }

    public static string GetFormatedTimeText() => DateTime.Now.ToString(FolderNameFormat, CultureInfo.InvariantCulture);

    /// <summary>The file of a group; "" when this run has no folder.</summary>
    public static string GetLogFilePath(string? groupName = null, string? suffix = null) =>
        _outPath == "" ? "" : $"{_outPath}/{SafeFileName((string.IsNullOrEmpty(groupName) ? DefaultLogFileName : groupName) + suffix)}.txt";

    /// <summary>Names come from anywhere, scripts included; none may lead out of the folder.</summary>
    static string SafeFileName(string name)
    {
        bool isDots = name.All(static c => c == '.');
        return string.Concat(name.Select(c => char.IsLetterOrDigit(c) || c is '-' or '_' || c == '.' && !isDots ? c : '_'));
    }

    /// <summary>The files get sent to the developers: of the command line only the names of options are written.</summary>
    static string DescribeRun() => string.Join(Environment.NewLine,
        $"Environment.CommandLine: {string.Join(' ', Environment.GetCommandLineArgs().Select(MaskArgument))}",
        $"Environment.CurrentDirectory: {Environment.CurrentDirectory}",
        $"Environment.SystemDirectory: {Environment.SystemDirectory}",
        $"Environment.OSVersion: {Environment.OSVersion}",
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
    public static long GetLogFileSizeInTotal(out int fileNum)
    {
        long bytes = 0;
        fileNum = 0;
        if (!Directory.Exists(ROOT)) return bytes;
        foreach (FileInfo file in new DirectoryInfo(ROOT).EnumerateFiles("*", SearchOption.AllDirectories))
        {
            fileNum++;
            // A file may go while it is counted.
            if (file.Exists) bytes += file.Length;
        }
        return bytes;
    }
}
