/*
 * Passes console input on to vibration, application and graphics calls, with little of its own in
 * between. Most of the work done here is reading vibration patterns: the text is split into parts,
 * the numbers among them become arrays, and these go to Vibration.Vibrate. Both pattern commands
 * share one reader for the timings, and the longer form adds amplitudes that are brought to the
 * same length.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>Vibrations and single switches, for the console.</summary>
public static class DebugConsoleMethods
{
    /// <summary>
    /// Stands in when a pattern has parts but fewer than two numbers. The same array is handed out
    /// each time, so a caller that changed it would change the fallback.
    /// </summary>
    static readonly long[] s_usualTimings = [0, 50];

    [ConsoleMethod("Engine.SystemInfo.Show", "Show SystemInfo")]
    public static void SystemInfo_Show() => GraphicsUtils.ShowSystemInfo();

    [ConsoleMethod("Vibration.Pop", "Tiny pop vibration.")]
    public static void Vibration_Pop() => Vibration.VibratePop();

    [ConsoleMethod("Vibration.Peek", "Small peek vibration.")]
    public static void Vibration_Peek() => Vibration.VibratePeek();

    [ConsoleMethod("Vibration.Nope", "3 small vibrations.")]
    public static void Vibration_Nope() => Vibration.VibrateNope();

    [ConsoleMethod("Vibration.OneShot", "vibration with a duration.")]
    public static void Vibration_OneShot(int milliseconds) => Vibration.Vibrate(milliseconds, -1);

    [ConsoleMethod("Vibration.Waveform", "vibration with a Waveform.")]
    public static void Vibration_Waveform(string pattern)
    {
        // Null means fewer than two parts: then nothing vibrates and nothing is logged. The
        // pattern goes in twice, once to be read and once for the error message.
        if (ReadTimings(pattern, pattern) is { } timings) Vibration.Vibrate(timings, -1, null);
    }

    /// <summary>Timings, then ";", then how strong each is.</summary>
    [ConsoleMethod("Vibration.WaveformX", "vibration with a Waveform with amplitudes")]
    public static void Vibration_WaveformX(string pattern)
    {
        // Without a ";", or with one at the very start, the whole text is read as timings and the
        // amplitudes stay null.
        int end = pattern.IndexOf(';');
        if (ReadTimings(end > 0 ? pattern[..end] : pattern, pattern) is not { } timings) return;
        int[]? amplitudes = null;
        if (end > 0 && Split(pattern[(end + 1)..]) is { Length: > 1 } parts)
        {
            // The filter runs first, so Parse only meets numbers that fit an int. Negative ones
            // become -1, 0 becomes 1 and 255 is the top: "0 300 -5" gives 1, 255, -1.
            amplitudes = [.. parts.Where(static part => int.TryParse(part, CultureInfo.InvariantCulture, out _))
                .Select(static part => int.Parse(part, CultureInfo.InvariantCulture) switch { < 0 => -1, 0 => 1, > 255 => 255, int strength => strength })];
            // Gives one amplitude for each timing: surplus ones are cut off, missing ones are
            // filled with 0. With four timings, 1, 255, -1 becomes 1, 255, -1, 0.
            Array.Resize(ref amplitudes, timings.Length);
        }
        Vibration.Vibrate(timings, amplitudes, -1, null);
    }

    [ConsoleMethod("Engine.Application.OpenURL", "Opens the URL specified.")]
    public static void Application_OpenURL(string path) => EngineAPIWrapper.Application.OpenURL(path);

    [ConsoleMethod("Engine.Application.absoluteURL", "The URL of the document.")]
    public static void Application_absoluteURL() => ULogFile.Shared.instance.Log("Application.absoluteURL: '{0}'", Application.absoluteURL);

    [ConsoleMethod("Engine.Application.version", "Application version number.")]
    public static void Application_version() => ULogFile.Shared.instance.Log("Application.version: '{0}'", EngineAPIWrapper.Application.version);

    [ConsoleMethod("Engine.Application.targetFrameRate", "The frame rate at which the engine tries to render the game.")]
    public static void Application_targetFrameRate(int targetFrameRate)
    {
        // Whatever is below 1 becomes -1, so 0 and -30 have the same effect, while 60 stays 60.
        int wanted = targetFrameRate < 1 ? -1 : targetFrameRate;
        // Logged before the assignment, as it shows the old rate beside the new one.
        ULogFile.Shared.instance.Log("Application.targetFrameRate: {0} -> {1}", Application.targetFrameRate, wanted);
        Application.targetFrameRate = wanted;
    }

    /// <summary>For code of the game that draws by that call.</summary>
    [ConsoleMethod("Graphics.DrawMeshInstancedIndirect", "Enable or Disable Graphics.DrawMeshInstancedIndirect API.")]
    public static void Graphics_DrawMeshInstancedIndirect(bool enable)
    {
        // The engine's switch says what is disabled, so the value is turned round: enable = true
        // stores false.
        EngineConfig.Graphics.Disable_DrawMeshInstancedIndirect = !enable;
        ULogFile.Shared.instance.Log("Graphics.DrawMeshInstancedIndirect = {0}", enable);
    }

    /// <summary>Null for fewer than two parts; what is no number is passed by.</summary>
    static long[]? ReadTimings(string text, string pattern)
    {
        string[] parts = Split(text);
        if (parts.Length < 2) return null;
        List<long> timings = [];
        foreach (string part in parts)
        {
            if (long.TryParse(part, CultureInfo.InvariantCulture, out long timing)) timings.Add(timing);
        }
        // At least two numbers are needed. "10 x" has two parts but one number, so it logs an
        // error and gives the usual timings, where "10" alone has already returned null.
        if (timings.Count > 1) return [.. timings];
        ULogFile.Shared.instance.LogError("Vibration.Waveform: illegal arguments: {0}", pattern);
        return s_usualTimings;
    }

    /// <summary>
    /// Dropping empty pieces lets "0, 50" give two parts, although the comma and the space leave an
    /// empty one between them.
    /// </summary>
    static string[] Split(string text) => text.Split([',', ' '], StringSplitOptions.RemoveEmptyEntries);
}
