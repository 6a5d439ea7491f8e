using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Adds up clips for one object and writes the result. The parts that a clip moves are looked up once; <see cref="Forget"/> after the
/// object was rebuilt.
/// </summary>
sealed class AnimatedPose(Transform root)
{
    const int Missing = -1;

    readonly Dictionary<AnimationClip, int[]> _places = [];
    readonly Dictionary<(Component, PropertyAccess), int> _known = [];
    PoseChannel[] _channels = [];
    int _count;

    internal void Forget()
    {
        _places.Clear();
        _known.Clear();
        _count = 0;
    }

    /// <param name="mask">Null lets all parts move.</param>
    /// <param name="unmoved">The weight of states that came before this one, see <see cref="PoseChannel.Add"/>.</param>
    internal void Add(AnimationClip clip, float time, float weight, float unmoved = 0, bool isAdditive = false, AvatarMask? mask = null)
    {
        if (weight <= 0) return;
        if (!_places.TryGetValue(clip, out int[]? places)) _places.Add(clip, places = Bind(clip));
        for (int i = 0; i < places.Length; i++)
        {
            ClipTrack track = clip.Tracks[i];
            if (places[i] != Missing && (mask is null || mask.Includes(track.Path))) _channels[places[i]].Add(track, time, weight, unmoved, isAdditive);
        }
    }

    internal void EndLayer(float weight = 1, bool isAdditive = false)
    {
        foreach (ref PoseChannel channel in _channels.AsSpan(0, _count)) channel.EndLayer(weight, isAdditive);
    }

    internal void Write()
    {
        foreach (ref PoseChannel channel in _channels.AsSpan(0, _count)) channel.Write();
    }

    int[] Bind(AnimationClip clip)
    {
        int[] places = new int[clip.Tracks.Count];
        for (int i = 0; i < places.Length; i++)
        {
            ClipTrack track = clip.Tracks[i];
            Transform? part = root.Find(track.Path);
            places[i] = part != null && part.TryGetComponent(track.Type, out Component? target) && PropertyAccess.Of(track.Type, track.Property) is { } access
                ? PlaceOf(target, access) : Missing;
        }
        return places;
    }

    int PlaceOf(Component target, PropertyAccess access)
    {
        if (_known.TryGetValue((target, access), out int place)) return place;
        if (_count == _channels.Length) Array.Resize(ref _channels, Math.Max(8, _count * 2));
        _channels[_count] = new PoseChannel(target, access);
        _known.Add((target, access), _count);
        return _count++;
    }
}
