using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Linq;
using Player.Tests;

namespace Endurance;

/// <summary>What a running game holds: by its own account, and by that of the system.</summary>
sealed class Counts
{
    /// <summary>Growth below this factor does not count: figures go up and down with what happens in the game.</summary>
    const double Share = 1.05;
    const int Few = 3;

    readonly Dictionary<string, long> _byName;

    Counts(Dictionary<string, long> byName) => _byName = byName;

    internal static Counts Take(PlayedGame game)
    {
        Dictionary<string, long> byName = game.Ask("counts").Split('\n')
            .ToDictionary(static line => line[..line.LastIndexOf(' ')], static line => Read(line[(line.LastIndexOf(' ') + 1)..]));
        string process = $"/proc/{game.ProcessId}/";
        byName["files"] = Directory.GetFiles(process + "fd").Length;
        byName["threads"] = Directory.GetDirectories(process + "task").Length;
        string memory = File.ReadLines(process + "status").First(static line => line.StartsWith("RssAnon:", StringComparison.Ordinal));
        byName["process kilobytes"] = Read(memory.Split(' ', StringSplitOptions.RemoveEmptyEntries)[1]);
        return new Counts(byName);
    }

    /// <summary>Names the figures whose lowest value at the end is above the highest at the beginning.</summary>
    internal static IEnumerable<string> FindGrowth(Counts[] before, Counts[] after)
    {
        if (before.Length == 0 || after.Length == 0) return ["The time was too short to compare."];
        return from name in before[0]._byName.Keys
               let highest = before.Max(counts => counts._byName[name])
               let lowest = after.Min(counts => counts._byName[name])
               where lowest > highest * Share + Few
               select $"{name} have grown from {highest} to {lowest}.";
    }

    public override string ToString() => string.Join(", ", _byName.Select(static count => $"{count.Value} {count.Key}"));

    static long Read(string number) => long.Parse(number, CultureInfo.InvariantCulture);
}
