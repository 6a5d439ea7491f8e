using System;
using System.Collections;
using System.Diagnostics;
using System.Globalization;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Tells how long a player waits, from the start of the process on.</summary>
static class StartClock
{
    static readonly DateTime s_start = FindStart();

    /// <summary>A script that builds the game first becomes the game's process, and says when.</summary>
    static DateTime FindStart() => double.TryParse(Environment.GetEnvironmentVariable("PLAYER_STARTED"), CultureInfo.InvariantCulture, out double seconds)
        ? DateTime.UnixEpoch.AddSeconds(seconds)
        : Process.GetCurrentProcess().StartTime.ToUniversalTime();

    /// <summary>Prints the time at the end of the frame that shows it.</summary>
    internal static IEnumerator Report(string what)
    {
        yield return new WaitForEndOfFrame();
        UDebug.Print($"{what} after {(DateTime.UtcNow - s_start).TotalSeconds:0.00} s");
    }
}
