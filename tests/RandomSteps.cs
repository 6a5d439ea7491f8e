using System;
using System.Collections.Generic;
using System.Linq;

/// <summary>Plays random steps, the same in each run. A failure tells the seed, and the fewest of its steps that still fail.</summary>
static class RandomSteps
{
    /// <param name="games">How often.</param>
    /// <param name="length">Steps of a game.</param>
    /// <param name="next">Draws a step.</param>
    /// <param name="play">Plays the steps from a fresh start; gives what is wrong, or null.</param>
    internal static void Check<T>(int games, int length, Func<System.Random, T> next, Func<IReadOnlyList<T>, string?> play)
    {
        for (int seed = 0; seed < games; seed++)
        {
            var random = new System.Random(seed);
            List<T> steps = [.. Enumerable.Range(0, length).Select(_ => next(random))];
            if (play(steps) is { } fault) Assert.Fail($"Game {seed}: {Shorten(steps, fault, play)}\n{string.Join('\n', steps)}");
        }
    }

    /// <summary>Leaves out long parts first, then single steps, until it fails no more without any of them. Gives what is wrong then.</summary>
    static string Shorten<T>(List<T> steps, string fault, Func<IReadOnlyList<T>, string?> play)
    {
        for (int before = -1; before != steps.Count && steps.Count > 0;)
        {
            before = steps.Count;
            for (int part = Math.Max(1, before / 2); part > 0; part /= 2)
            {
                for (int at = steps.Count - part; at >= 0; at = Math.Min(at - 1, steps.Count - part))
                {
                    List<T> removed = steps.GetRange(at, part);
                    steps.RemoveRange(at, part);
                    if (play(steps) is { } still) fault = still;
                    else steps.InsertRange(at, removed);
                }
            }
        }
        return fault;
    }
}
