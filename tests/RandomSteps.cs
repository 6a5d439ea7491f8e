using System;
using System.Collections.Generic;
using System.Linq;

/// <summary>Takes random steps, the same in each run. Those that go wrong are left out one by one until only the guilty remain.</summary>
static class RandomSteps
{
    /// <param name="games">How often.</param>
    /// <param name="length">Steps of a game.</param>
    /// <param name="draw">Makes a step.</param>
    /// <param name="play">Begins anew, takes the steps, and says what is wrong; null when all is well.</param>
    internal static void Play<T>(int games, int length, Func<Random, T> draw, Func<IReadOnlyList<T>, string?> play)
    {
        for (int seed = 0; seed < games; seed++)
        {
            var random = new Random(seed);
            List<T> steps = [.. Enumerable.Range(0, length).Select(_ => draw(random))];
            if (play(steps) is { } fault) Assert.Fail($"Seed {seed}: {Shorten(ref steps, fault, play)}\n{string.Join('\n', steps)}");
        }
    }

    static string Shorten<T>(ref List<T> steps, string fault, Func<IReadOnlyList<T>, string?> play)
    {
        for (int share = steps.Count / 2; share > 0; share /= 2)
        {
            for (int at = 0; at + share <= steps.Count;)
            {
                List<T> fewer = [.. steps[..at], .. steps[(at + share)..]];
                if (play(fewer) is { } still) (steps, fault) = (fewer, still);
                else at += share;
            }
        }
        return fault;
    }
}
