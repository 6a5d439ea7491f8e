using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>Plays random steps against a model. A failure tells the seed, and the fewest of its steps that still fail.</summary>
static class RandomSteps
{
    /// <param name="play">Plays the steps from a fresh start; gives what is wrong, or null.</param>
    internal static void Check<T>(int games, int length, Func<System.Random, T> next, Func<IReadOnlyList<T>, string?> play)
    {
        for (int seed = 0; seed < games; seed++)
        {
            var random = new System.Random(seed);
            List<T> steps = [.. Enumerable.Range(0, length).Select(_ => next(random))];
            if (play(steps) == null) continue;
            Shorten(steps, play);
            Assert.Fail($"Game {seed}: {string.Join(", ", steps)}: {play(steps)}");
        }
    }

    /// <summary>Leaves out long parts first, then single steps, until it fails no more without any of them.</summary>
    static void Shorten<T>(List<T> steps, Func<IReadOnlyList<T>, string?> play)
    {
        int before;
        do
        {
            before = steps.Count;
            for (int part = Math.Max(1, before / 2); part > 0; part /= 2)
            {
                for (int at = steps.Count - part; at >= 0; at = Math.Min(at - 1, steps.Count - part))
                {
                    List<T> removed = steps.GetRange(at, part);
                    steps.RemoveRange(at, part);
                    if (play(steps) == null) steps.InsertRange(at, removed);
                }
            }
        }
        while (steps.Count < before);
    }
}
