/*
 * Checks conditions while the program runs on. Both Ensure forms give the condition back and hand
 * a failure to _EnsureMessage, which writes one error with the caller's position to the shared log
 * file and falls back to the engine's console when that throws. Assert takes a separate path: it
 * only raises the counter behind failCount and hasError.
 */
using System;
using System.Runtime.CompilerServices;
using System.Threading;
using Engine;

namespace Morvek.Base;

partial class UDebug
{
    /// <summary>Returns the condition. One that fails is reported in the log file with the caller's position; nothing stops.</summary>
    public static bool Ensure(
        bool condition, string? info = null, [CallerMemberName] string memberName = "",
        [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        if (!condition) _EnsureMessage(info, memberName, sourceFilePath, sourceLineNumber);
        return condition;
    }

    /// <summary>The same with a text that is made only for a condition that fails.</summary>
    public static bool Ensure<TText>(
        bool condition, TText info, [CallerMemberName] string memberName = "",
        [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
        where TText : struct, ILazyFormatedString
    {
        if (!condition) _EnsureMessage(info.GetFormatedString(), memberName, sourceFilePath, sourceLineNumber);
        return condition;
    }

    static void _EnsureMessage(string? info, string memberName, string sourceFilePath, int sourceLineNumber)
    {
        // Declared before the try, so the scope also covers the fallback in the catch and ends
        // only when the method is left.
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        try
        {
            string position = GetSourceCodePosition(memberName, sourceFilePath, sourceLineNumber);
            // An info of "x" gets a line of its own before the position; null or empty adds no
            // blank line.
            string reason = string.IsNullOrEmpty(info) ? "" : info + Environment.NewLine;
            ULogFile.Shared.instance.LogError($"Assertion failed!{Environment.NewLine}{reason}{position}{Environment.NewLine}");
        }
        catch (Exception e)
        {
            Call(e, Debug.LogException);
        }
    }

    /// <summary>Only counts failures, in <see cref="failCount"/>.</summary>
    public static void Assert(
        bool condition, string? assertString = null, int alertAfterTriggerMaxCount = 0, int level = 0,
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "",
        [CallerLineNumber] int sourceLineNumber = 0)
    {
        if (!condition) Interlocked.Increment(ref _AssertFailCount);
    }

    /// <summary>
    /// The compiler fills in omitted arguments at the call, so _EnsureMessage passes all three on;
    /// otherwise its own position would be reported. Load, a.cs and 12 give "Load(at a.cs: 12)".
    /// </summary>
    public static string GetSourceCodePosition(
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "",
        [CallerLineNumber] int sourceLineNumber = 0)
    {
        ArgumentNullException.ThrowIfNull(memberName);
        ArgumentNullException.ThrowIfNull(sourceFilePath);
        return $"{memberName}(at {sourceFilePath}: {sourceLineNumber})";
    }
}
