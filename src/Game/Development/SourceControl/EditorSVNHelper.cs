using System;
using System.Diagnostics;
using System.IO;
using System.Text;
using System.Text.RegularExpressions;
using System.Threading.Tasks;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Asks the source control's own program, for the project's tools: who worked on a file last.</summary>
public static partial class EditorSVNHelper
{
    const string Program = "svn";
    const int FirstLimit = 4, LastLimit = 64;

    [ThreadStatic] static SystemLanguage? s_systemLanguage;

    /// <summary>A revision's first line in the log.</summary>
    [GeneratedRegex(@"^r(\d+) \| (.+) \| (.+)\s\| (\d+) lines?$")]
    private static partial Regex SvnLogParser();

    /// <summary>What the system's texts are written in. Any thread.</summary>
    public static SystemLanguage GetApplicationSystemLanguage()
    {
        if (s_systemLanguage is { } known) return known;
        return Application.systemCulture switch
        {
            "zh-Hant" or "zh-HK" or "zh-MO" or "zh-TW" => SystemLanguage.ChineseTraditional,
            "zh-Hans" or "zh-CN" or "zh" or "zh-SG" => SystemLanguage.ChineseSimplified,
            "en" => SystemLanguage.English,
            { } name when name.StartsWith("en-", StringComparison.Ordinal) => SystemLanguage.English,
            _ => (s_systemLanguage = Utils.CallOnMainThread(static () => Application.systemLanguage)).Value,
        };
    }

    /// <summary>The arguments of one command. The program takes what follows the last "@" for a revision, so a path with one gets another.</summary>
    public static string SVN_CMD(string cmd, string path, string args)
    {
        if (path.Contains('@')) path += "@";
        // Backslashes count double before a quote, also before the one at the end.
        path = BeforeQuote().Replace(path, static match => match.Value.Replace(@"\", @"\\").Replace("\"", "\\\""));
        return $"{cmd} \"{path}\"{(args.Length > 0 ? " " + args : "")}";
    }

    [GeneratedRegex("\\\\*\"|\\\\+$")]
    private static partial Regex BeforeQuote();

    /// <summary>Waits for what the program says; "" when it could not be asked.</summary>
    public static string DoSVNCmd(string cmd, string path, string args, bool print, SystemLanguage? language = null) =>
        Run(SVN_CMD(cmd, path, args), print, language, 0);

    /// <summary>A worker asks; the callback hears the answer on the main thread.</summary>
    /// <param name="timeout">Seconds after which the program is ended, without an answer; 0 for none.</param>
    public static WorkerTask<string> DoSVNCmdAsync(
        string cmd, string path, string args, Action<string>? callback, bool print,
        SystemLanguage? language = null, float timeout = 0) => WorkerPool.Shared.Queue(() =>
    {
        string output = Run(SVN_CMD(cmd, path, args), print, language, timeout);
        if (callback != null) MainDispatcher.Queue(() => Utils.PCall(callback, output));
        return output;
    });

    static string Run(string arguments, bool print, SystemLanguage? language, float timeout)
    {
        try
        {
            bool isChinese = language == null && GetApplicationSystemLanguage() == SystemLanguage.Chinese;
            using Process process = Process.Start(new ProcessStartInfo(Program, arguments)
            {
                UseShellExecute = false, CreateNoWindow = true, RedirectStandardOutput = true,
                StandardOutputEncoding = isChinese ? CodePagesEncodingProvider.Instance.GetEncoding("gb2312") : null,
            })!;
            string output = ReadToEndWithTimeout(arguments, process.StandardOutput, out bool cancelled, timeout);
            if (cancelled) process.Kill(entireProcessTree: true);
            if (print) UDebug.Print(output);
            return output;
        }
        catch (Exception)
        {
            // Most machines have no such program: then nobody is known.
            return "";
        }
    }

    /// <summary>"" when the time is over first.</summary>
    public static string ReadToEndWithTimeout(string info, StreamReader reader, out bool cancelled, float timeoutInSec)
    {
        Task<string> reading = reader.ReadToEndAsync();
        cancelled = !reading.Wait(timeoutInSec > 0 ? TimeSpan.FromSeconds(timeoutInSec) : System.Threading.Timeout.InfiniteTimeSpan);
        if (cancelled) ULogFile.Shared.instance.LogWarning("'{0} {1}' gave no answer within {2} s.", Program, info, timeoutInSec);
        return cancelled ? "" : reading.Result;
    }

    /// <summary>The latest author with one of these roles, or else the latest of all, without roles.</summary>
    public static (string author, SVNUsers.Flags flags) ParseAuthorFromSVNLog(string svnLog, SVNUsers.Flags flags)
    {
        string latest = "";
        foreach (string line in svnLog.Split('\n'))
        {
            if (SvnLogParser().Match(line.Trim()) is not { Success: true } match) continue;
            string author = match.Groups[2].Value;
            if (latest.Length == 0) latest = author;
            if (SVNUsers.FindByUserName(author) is { } user && (user.flags & flags) != 0) return (author, user.flags);
        }
        return (latest, 0);
    }

    /// <summary>Looks further and further back for an author with one of these roles.</summary>
    /// <param name="timeout">Milliseconds for each question.</param>
    public static string GetAuthorFromSVNLog(string assetPath, SVNUsers.Flags flags, int timeout, string fallback)
    {
        string author = "";
        for (int limit = FirstLimit; limit <= LastLimit; limit *= 2)
        {
            WorkerTask<string> question = DoSVNCmdAsync("log", assetPath, $"-l {limit}", null, false, Application.systemLanguage, timeout * 0.001f);
            question.Wait();
            (author, SVNUsers.Flags found) = ParseAuthorFromSVNLog(question.result ?? "", flags);
            if (author.Length == 0 || (found & flags) != 0) break;
        }
        return author.Length > 0 ? author : fallback;
    }
}
