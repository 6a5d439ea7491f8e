using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Text;

namespace Engine;

/// <summary>Keeps the reason of a crash for the next run.</summary>
public static class CrashReports
{
    const string TimeFormat = "yyyyMMdd-HHmmss-fffffff";

    static string Folder => $"{Application.persistentDataPath}/crashes";

    /// <summary>Oldest first. Those of this run are among them.</summary>
    public static CrashReport[] All
    {
        get
        {
            const DateTimeStyles universal = DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal;
            var reports = new List<CrashReport>();
            foreach (string file in Files())
            {
                string name = Path.GetFileNameWithoutExtension(file);
                if (DateTime.TryParseExact(name, TimeFormat, CultureInfo.InvariantCulture, universal, out var time))
                    reports.Add(new CrashReport(time, File.ReadAllText(file)));
            }
            return [.. reports];
        }
    }

    /// <summary>Deletes a report that was sent.</summary>
    public static void Remove(CrashReport report) => File.Delete(PathOf(report.time));

    public static void RemoveAll() => Array.ForEach(Files(), File.Delete);

    internal static void Listen() => AppDomain.CurrentDomain.UnhandledException += (_, failure) => Write(failure.ExceptionObject.ToString() ?? "");

    /// <summary>Any thread. The process is about to end, so a failure to write is only told.</summary>
    internal static void Write(string text)
    {
        try
        {
            AtomicFile.Write(PathOf(DateTime.UtcNow), Encoding.UTF8.GetBytes(text));
        }
        catch (Exception failure)
        {
            Console.Error.WriteLine($"The crash report was not written: {failure.Message}");
        }
    }

    static string PathOf(DateTime time) => $"{Folder}/{time.ToString(TimeFormat, CultureInfo.InvariantCulture)}.txt";

    static string[] Files()
    {
        if (!Directory.Exists(Folder)) return [];
        string[] files = Directory.GetFiles(Folder, "*.txt");
        Array.Sort(files, StringComparer.Ordinal);
        return files;
    }
}

/// <summary>What ended an earlier run.</summary>
public sealed record CrashReport(DateTime time, string text);
