using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Text.RegularExpressions;
using System.Threading.Tasks;
using Player.Tests;

namespace Endurance;

/// <summary>The game as ./play builds it.</summary>
static partial class Game
{
    internal static string Script { get; } = Path.GetFullPath(PlayerProcess.ProgramFolder + "../../../../../play");

    /// <exception cref="InvalidOperationException">The game does not build, or its first frames fail.</exception>
    internal static void Build()
    {
        using var player = new PlayerProcess();
        var start = new ProcessStartInfo(Script, ["--headless", "--offline", "--frames", "1"]) { RedirectStandardOutput = true };
        start.Environment["XDG_DATA_HOME"] = player.Home;
        using Process process = Process.Start(start)!;
        process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        if (process.ExitCode != 0) throw new InvalidOperationException($"./play ended with {process.ExitCode}.");
    }

    /// <summary>Plays several cases at once. Gives the faults of each, behind its name, as soon as it is over.</summary>
    /// <param name="only">Part of the names of those that are played; empty for all.</param>
    internal static IEnumerable<string> PlayAll<T>(IEnumerable<(string Name, T Case)> all, string only, int atOnce, Func<T, IEnumerable<string>> play)
    {
        (string Name, T Case)[] chosen = [.. all.Where(one => one.Name.Contains(only))];
        Console.WriteLine($"{chosen.Length} cases");
        if (chosen.Length == 0) yield return $"No case has '{only}' in its name.";
        using var faults = new BlockingCollection<string>();
        Task playing = Task.Run(() =>
        {
            try
            {
                var options = new ParallelOptions { MaxDegreeOfParallelism = atOnce };
                Parallel.ForEach(Partitioner.Create(chosen, EnumerablePartitionerOptions.NoBuffering), options, one =>
                {
                    try
                    {
                        foreach (string fault in play(one.Case)) faults.Add($"{one.Name}: {fault}");
                    }
                    catch (Exception failure)
                    {
                        faults.Add($"{one.Name}: {failure}");   // the others play on
                    }
                });
            }
            finally
            {
                faults.CompleteAdding();
            }
        });
        foreach (string fault in faults.GetConsumingEnumerable()) yield return fault;
        playing.Wait();
    }

    /// <summary>Finds exceptions that show a fault in the program itself. Other errors are right when a service or a file fails.</summary>
    internal static IEnumerable<string> FindStumbles(string errors) => Stumble().Matches(errors).Select(static match => match.Value).Distinct();

    [GeneratedRegex(".*(NullReference|IndexOutOfRange|ArgumentOutOfRange|InvalidCast|KeyNotFound|"
        + "ObjectDisposed|StackOverflow|OutOfMemory|Assertion failed).*\n?.*")]
    private static partial Regex Stumble();
}
