using System;
using System.Collections;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.Linq;

namespace Engine;

/// <summary>Tells how long a player waits, and for what, from the start of the process on. Main thread.</summary>
public static class StartClock
{
    static readonly DateTime s_start = FindStart();
    static readonly List<(string What, double Seconds)> s_steps = new(16);

    /// <summary>Notes that a step of the start is done.</summary>
    public static void Mark(string what) => s_steps.Add((what, (DateTime.UtcNow - s_start).TotalSeconds));

    /// <summary>Notes the time at the end of the frame that shows it; for the terminal, which gets no plain lines of the log, and for the log.</summary>
    public static IEnumerator Report(string what)
    {
        yield return new WaitForEndOfFrame();
        Mark(what);
        string line = $"{what} after {s_steps[^1].Seconds:0.00} s";
        Console.WriteLine(line);
        Debug.Log(line);
    }

    [ConsoleMethod("start", "Tells after how many seconds each step of the start was done")]
    public static string List() => string.Join('\n', s_steps.Select(static step => string.Create(CultureInfo.InvariantCulture, $"{step.Seconds:0.000} {step.What}")));

    /// <summary>A script that builds the game first becomes the game's process, and says when.</summary>
    static DateTime FindStart() => double.TryParse(Environment.GetEnvironmentVariable("PLAYER_STARTED"), CultureInfo.InvariantCulture, out double seconds)
        ? DateTime.UnixEpoch.AddSeconds(seconds)
        : Process.GetCurrentProcess().StartTime.ToUniversalTime();
}
