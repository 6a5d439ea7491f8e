using System;
using System.Collections;
using System.Diagnostics;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Tells how long a player waits, from the start of the process on.</summary>
static class StartClock
{
    static readonly DateTime s_start = Process.GetCurrentProcess().StartTime;

    /// <summary>Prints the time at the end of the frame that shows it.</summary>
    internal static IEnumerator Report(string what)
    {
        yield return new WaitForEndOfFrame();
        UDebug.Print($"{what} after {(DateTime.Now - s_start).TotalSeconds:0.00} s");
    }
}
