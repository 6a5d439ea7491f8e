using System;
using System.Collections.Generic;
using System.Linq;

/// <summary>What a random sequence of steps is done to: the real thing, or a small model of it.</summary>
abstract class Subject
{
    internal const int Items = 4;

    const int Sequences = 500, Length = 40;

    readonly Queue<Step>[] _waiting = [.. Enumerable.Range(0, Items).Select(static _ => new Queue<Step>())];

    /// <summary>What was called, in order.</summary>
    internal readonly List<string> Calls = [];

    protected abstract void Do(string action, int item);

    protected void Called(int item, string what = "")
    {
        Calls.Add(what + item);
        if (_waiting[item].TryDequeue(out Step step)) Do(step.Action, step.Item);
    }

    internal virtual string Play(List<Step> steps)
    {
        foreach (Step step in steps)
        {
            if (step.During is { } other) _waiting[other].Enqueue(step);
            else Do(step.Action, step.Item);
        }
        return string.Join(' ', Calls);
    }

    /// <summary>Each sequence is played anew; a difference between the two answers fails with the shortest sequence that still shows one.</summary>
    internal static void Compare(string[] actions, Func<List<Step>, string> expected, Func<List<Step>, string> actual)
    {
        for (int seed = 1; seed <= Sequences; seed++)
        {
            var random = new Random(seed);
            List<Step> steps = [.. Enumerable.Range(0, Length).Select(_ =>
                new Step(actions[random.Next(actions.Length)], random.Next(Items), random.Next(3) == 0 ? random.Next(Items) : null))];
            if (!Differ(steps)) continue;
            while (Shorten(steps)) { }
            Assert.Fail($"Seed {seed}\n{string.Join('\n', steps)}\nexpected: {expected(steps)}\nactual:   {Actual(steps)}");
        }

        bool Differ(List<Step> steps) => expected(steps) != Actual(steps);

        string Actual(List<Step> steps)
        {
            try
            {
                return actual(steps);
            }
            catch (Exception e)
            {
                return e.ToString();
            }
        }

        bool Shorten(List<Step> steps)
        {
            int before = steps.Count;
            for (int i = steps.Count - 1; i >= 0; i--)
            {
                Step step = steps[i];
                steps.RemoveAt(i);
                if (!Differ(steps)) steps.Insert(i, step);
            }
            return steps.Count < before;
        }
    }
}
