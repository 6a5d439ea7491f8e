/*
 * Plays steps on a subject and writes down the callbacks that come of them, so that two subjects
 * can be compared by their text. Play hands a step to Do at once or queues it for the item named
 * in During; Called, which a subclass must use for its callbacks, logs the call and then does one
 * queued step. Compare draws random steps and reports where the two texts differ.
 */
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
        // Logged before the queued step is done, so a callback set off by that step comes later in
        // the text. One step is taken per callback: of two waiting for item 1, the second waits
        // for its next callback.
        Calls.Add(what + item);
        if (_waiting[item].TryDequeue(out Step step)) Do(step.Action, step.Item);
    }

    internal virtual string Play(IReadOnlyList<Step> steps)
    {
        foreach (Step step in steps)
        {
            if (step.During is { } other) _waiting[other].Enqueue(step);
            else Do(step.Action, step.Item);
        }
        return string.Join(' ', Calls);
    }

    /// <summary>Random sequences must have the same answer from both.</summary>
    internal static void Compare(string[] actions, Func<IReadOnlyList<Step>, string> expected, Func<IReadOnlyList<Step>, string> actual)
    {
        RandomSteps.Check(Sequences, Length, Draw, Differ);

        Step Draw(Random random) =>
            new(actions[random.Next(actions.Length)], random.Next(Items), random.Next(3) == 0 ? random.Next(Items) : null);

        string? Differ(IReadOnlyList<Step> steps)
        {
            // The model runs outside the try: its exception ends the check, while one from the
            // real thing becomes a text that differs.
            string right = expected(steps), given;
            try
            {
                given = actual(steps);
            }
            catch (Exception e)
            {
                given = e.ToString();
            }
            return given == right ? null : $"'{given}' in place of '{right}'";
        }
    }
}
