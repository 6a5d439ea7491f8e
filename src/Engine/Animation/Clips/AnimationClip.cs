using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine;

/// <summary>Curves for properties of an object and of those below it, and events along the way.</summary>
public sealed class AnimationClip : EngineObject
{
    readonly List<ClipTrack> _tracks = [];
    AnimationEvent[] _events = [];

    /// <summary>In seconds; the last key or event, unless the clip's file says more.</summary>
    public float length { get; internal set; }
    public WrapMode wrapMode { get; set; }
    /// <summary>Made for <see cref="Animation"/> rather than <see cref="Animator"/>; both play either kind.</summary>
    public bool legacy { get; set; }

    /// <summary>In the order of their times; equal ones as they were given.</summary>
    public AnimationEvent[] events
    {
        get => (AnimationEvent[])_events.Clone();
        set
        {
            _events = [.. value.OrderBy(static passed => passed.time)];
            if (_events.Length > 0) length = Math.Max(length, _events[^1].time);
        }
    }

    internal IReadOnlyList<ClipTrack> Tracks => _tracks;
    internal ReadOnlySpan<AnimationEvent> Events => _events;

    /// <summary>Animates "localPosition.x", "color.a" or "intensity" of a component on the object at the path, "" being the animated one.</summary>
    public void SetCurve(string path, Type type, string property, AnimationCurve curve)
    {
        int dot = property.LastIndexOf('.');
        string whole = dot < 0 ? property : property[..dot];
        ClipTrack? track = _tracks.Find(known => known.Path == path && known.Type == type && known.Property == whole);
        if (track == null) _tracks.Add(track = new ClipTrack(path, type, whole));
        track.Curves[dot < 0 ? 0 : ClipTrack.LaneOf(property[dot + 1])] = curve;
        if (curve.length > 0) length = Math.Max(length, curve[curve.length - 1].time);
    }

    internal override EngineObject Duplicate()
    {
        var copy = new AnimationClip { length = length, wrapMode = wrapMode, legacy = legacy, _events = events };
        foreach (ClipTrack track in _tracks) copy._tracks.Add(track.Copy());
        return copy;
    }
}
