using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>What a clip is played by. In a long step it has passed events that never come if one before them ends it.</summary>
sealed class ClipRun
{
    /// <summary>How often the program has stopped the clip, or sent it elsewhere.</summary>
    internal int Breaks { get; private set; }

    internal void Break() => Breaks++;
}

/// <summary>Events that clips have passed. They are called when all clips have moved on: a listener may change any of them.</summary>
static class ClipEvents
{
    /// <summary>In one step, the last ones. A loop that plays endlessly fast would pass its events for ever.</summary>
    const int MostRounds = 1000;

    /// <summary>Passed within the methods that one step calls. A method that moves its own clip on would be called for ever.</summary>
    const int MostInMethods = 10_000;

    static readonly Queue<(GameObject Target, AnimationEvent Event, ClipRun Run, int Breaks)> s_passed = [];
    static bool s_isCalling;
    static int s_inMethods;

    /// <summary>Notes the events between one running time and another, in the order in which they are passed, also backwards.</summary>
    /// <param name="isStart">No step ended at the first time: what lies there has not been called yet.</param>
    internal static void Pass(GameObject target, ClipRun run, AnimationClip clip, double from, double to, WrapMode mode, bool isStart)
    {
        ReadOnlySpan<AnimationEvent> events = clip.Events;
        if (events.Length == 0 || to == from) return;
        // A clip that is one pose has its events at the start.
        bool loops = clip.length > 0 && mode is WrapMode.Loop or WrapMode.PingPong, isBack = to < from;
        double first = loops ? Math.Floor(from / clip.length) : 0;
        double last = !loops ? 0 : isBack ? Math.Ceiling(to / clip.length) - 1 : Math.Floor(to / clip.length);
        for (double left = Math.Min(Math.Abs(last - first), MostRounds); left >= 0; left--)
        {
            double round = isBack ? last + left : last - left;
            bool swingsBack = mode == WrapMode.PingPong && round % 2 != 0;
            for (int i = 0; i < events.Length; i++)
            {
                AnimationEvent passed = events[isBack == swingsBack ? i : events.Length - 1 - i];
                // Where a swing turns round, two rounds meet; the event there belongs to the one that runs forwards.
                if (swingsBack && (passed.time <= 0 || passed.time >= clip.length)) continue;
                double time = round * clip.length + (swingsBack ? clip.length - passed.time : passed.time);
                bool isPassed = isBack ? time >= to && time < from : time > from && time <= to;
                if (isPassed || (isStart && time == from)) Add(target, passed, run);
            }
        }
    }

    static void Add(GameObject target, AnimationEvent passed, ClipRun run)
    {
        if (s_isCalling && ++s_inMethods >= MostInMethods)
        {
            if (s_inMethods == MostInMethods)
                Debug.LogError($"Methods of animations go on passing events, the last one '{passed.function}' of {target.Path}: the rest of this step is left out.");
            return;
        }
        s_passed.Enqueue((target, passed, run, run.Breaks));
    }

    /// <summary>A method that is called may update an animator at once. The next event waits all the same until that method has done its work.</summary>
    internal static void Call()
    {
        if (s_isCalling) return;
        (s_isCalling, s_inMethods) = (true, 0);
        try
        {
            while (s_passed.TryDequeue(out var next))
            {
                if (next.Target == null || next.Run.Breaks != next.Breaks) continue;
                List<Component> components = Scratch<Component>.Rent();
                components.AddRange(next.Target.Components);
                foreach (Component component in components) Call(component, next.Event);
                Scratch<Component>.Return(components);
            }
        }
        finally
        {
            s_isCalling = false;
        }
    }

    /// <summary>The method gets what it takes: nothing, a number, a text or the event itself.</summary>
    static void Call(Component component, AnimationEvent passed)
    {
        if (component.IsDestroyed || component.Class.FindMessage(passed.function) is not { } message) return;
        try
        {
            if (message.Parameter == null) message.Call(component, null);
            else if (message.Parameter == typeof(int)) message.Call(component, passed.intValue);
            else if (message.Parameter == typeof(float)) message.Call(component, passed.floatValue);
            else if (message.Parameter == typeof(string)) message.Call(component, passed.text);
            else if (message.Parameter == typeof(AnimationEvent)) message.Call(component, passed);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, component, passed.function);
        }
    }
}
