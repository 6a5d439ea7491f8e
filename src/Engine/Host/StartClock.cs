using System;
using System.Collections;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.Linq;

namespace Engine;

/// <summary>The time that each step of the start takes, counted from the moment at which the player started the program. Main thread.</summary>
public static class StartClock
{
    static readonly DateTime s_start = FindStart();
    static readonly List<(string What, double Seconds)> s_steps = new(16);

    /// <summary>Notes that a step of the start is done.</summary>
    public static void Mark(string what) => s_steps.Add((what, (DateTime.UtcNow - s_start).TotalSeconds));

    /// <summary>A routine that marks the step at the end of this frame, when it can be seen, and tells the time in the log and on the terminal.</summary>
    public static IEnumerator Report(string what)
    {
        yield return new WaitForEndOfFrame();
        Mark(what);
        string line = $"{what} after {s_steps[^1].Seconds:0.00} s";
        Console.WriteLine(line);
        Debug.Log(line);
    }

    [ConsoleMethod("start", "Tells after how many seconds each step of the start was done")]
    public static string List() => string.Join(
        '\n', s_steps.Select(static step => string.Create(CultureInfo.InvariantCulture, $"{step.Seconds:0.000} {step.What}")));

    /// <summary>From the variable that a script sets when it builds the game before it becomes the game's process; else the start of the process.</summary>
    static DateTime FindStart()
    {
        string? told = Environment.GetEnvironmentVariable("PLAYER_STARTED");
        return double.TryParse(told, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out double seconds)
            && seconds < (DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds
            ? DateTime.UnixEpoch.AddSeconds(seconds)
            : Process.GetCurrentProcess().StartTime.ToUniversalTime();
    }
}
