/*
 * Answers time queries from a Timeline on the object, or from the parent of its TimelineChild, and
 * falls back to the engine's Time when there is neither. Allocate takes a wrapper from the pool
 * and settles which kind of source it has; the properties then go through Source at each read.
 * Free hands the wrapper back, and the pool's DtorFunc clears its type and references.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The time of an object: its own, that of a parent, or the game's. The source is looked up once, when the wrapper is allocated.</summary>
public sealed class TimelineWrapper : ITime
{
    public enum Type { None = 0, Root = 1, Child = 2 }

    Type _type;
    Timeline? _timeline;
    TimelineChild? _timelineChild;

    static TimelineWrapper()
    {
        SimplePool<TimelineWrapper>.CreateInstance = static () => new TimelineWrapper();
        SimplePool<TimelineWrapper>.DtorFunc = static wrapper => (wrapper._type, wrapper._timeline, wrapper._timelineChild) = (Type.None, null, null);
    }

    TimelineWrapper() { }

    public float timeScale => Source is { } source ? source.timeScale : Time.timeScale;
    public float deltaTime => Source is { } source ? source.deltaTime : Time.deltaTime;
    public float fixedDeltaTime => Source is { } source ? source.fixedDeltaTime : Time.fixedDeltaTime;
    public float time => Source is { } source ? source.time : Time.time;
    public float unscaledTime => Source is { } source ? source.unscaledTime : Time.unscaledTime;

    /// <summary>Null when there is none, or when it is gone.</summary>
    Timeline? Source
    {
        get
        {
            // The child's parent is read anew each time, so a change of parent takes effect at
            // once.
            Timeline? source = _type == Type.Child && _timelineChild != null ? _timelineChild.parent : _timeline;
            // The properties test with a pattern that sees only the reference, so a component that
            // merely compares equal to null must become a real null here.
            return source != null ? source : null;
        }
    }

    public static TimelineWrapper Allocate(GameObject gameObject)
    {
        TimelineWrapper wrapper = SimplePool<TimelineWrapper>.sharedInstance.Allocate();
        // A Timeline wins over a TimelineChild on the same object; with neither, the type stays
        // None.
        if (gameObject.TryGetComponent(out wrapper._timeline)) wrapper._type = Type.Root;
        else if (gameObject.TryGetComponent(out wrapper._timelineChild)) wrapper._type = Type.Child;
        return wrapper;
    }

    public static void Free(ref TimelineWrapper? wrapper) => SimplePool<TimelineWrapper>.sharedInstance.Free(ref wrapper);
}
