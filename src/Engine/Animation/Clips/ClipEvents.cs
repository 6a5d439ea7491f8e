using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Events that clips have passed. They are called when all clips have moved on: a listener may change any of them.</summary>
static class ClipEvents
{
    static readonly Queue<(GameObject Target, AnimationEvent Event)> s_passed = [];

    /// <summary>Notes the events from one running time up to another, round by round.</summary>
    internal static void Pass(GameObject target, AnimationClip clip, float from, float to, bool loops)
    {
        ReadOnlySpan<AnimationEvent> events = clip.Events;
        if (events.Length == 0 || to <= from || clip.length <= 0) return;
        int first = loops ? (int)MathF.Floor(from / clip.length) : 0, last = loops ? (int)MathF.Floor(to / clip.length) : 0;
        for (int round = first; round <= last; round++)
        {
            foreach (AnimationEvent passed in events)
            {
                float time = passed.time + round * clip.length;
                // What lies where the last step ended was called then; only the very start has no step before it.
                if (time <= to && (time > from || (time == 0 && from == 0))) s_passed.Enqueue((target, passed));
            }
        }
    }

    /// <summary>A method that is called may update an animator at once, which calls what is left.</summary>
    internal static void Call()
    {
        while (s_passed.TryDequeue(out var next))
        {
            if (next.Target == null) continue;
            List<Component> components = Scratch<Component>.Rent();
            components.AddRange(next.Target.Components);
            foreach (Component component in components) Call(component, next.Event);
            Scratch<Component>.Return(components);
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
