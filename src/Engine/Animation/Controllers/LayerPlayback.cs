/*
 * Runs one animator layer: it keeps the present state with its clock and, during a fade, the
 * states that are going out. Enter starts a state, Advance moves the clocks, passes clip events
 * and then looks for a transition, which enters the next state. AddTo hands the clips to a pose,
 * the leaving ones first, so that each later one knows how much weight came before it.
 */
using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Where one layer of an animator stands.</summary>
sealed class LayerPlayback(AnimatorLayer layer)
{
    /// <summary>States that are still seen while the present one comes in: the whole mixture from which the last fade began.</summary>
    readonly List<LeavingState> _leaving = [];

    int _state = layer.First;
    // Loops run for hours: a float would soon round every step.
    double _time;
    /// <summary>
    /// Presence divides by the length only while states are leaving, and those exist only after a
    /// fade longer than 0.
    /// </summary>
    float _fade, _fadeLength;
    /// <summary>
    /// Stays true until time has moved since Enter, so a step of 0 seconds does not use it up.
    /// </summary>
    bool _isStart = true;

    internal ClipRun Run { get; } = new();

    AnimatorStateData? State => _state < layer.States.Count ? layer.States[_state] : null;

    /// <summary>How much of the present state is seen.</summary>
    float Presence => _leaving.Count == 0 ? 1 : Math.Clamp(_fade / _fadeLength, 0, 1);

    internal AnimatorStateInfo Info => State is { } state ? new AnimatorStateInfo(state.Id, (float)Share(state, _time), state.Loop) : default;

    internal AnimationClip? Clip => State?.Clip;

    internal void Enter(int state, float normalizedTime, float fadeSeconds = 0)
    {
        // Must come before the fields are set: it reads the old state, time and fade.
        if (fadeSeconds > 0) LeavePresent();
        else _leaving.Clear();
        (_state, _fade, _fadeLength, _isStart) = (state, 0, fadeSeconds, true);
        _time = normalizedTime * (State?.Clip is { } clip ? clip.length : 1);
    }

    internal void Advance(GameObject target, float seconds, Dictionary<string, float> parameters, HashSet<string> triggers)
    {
        if (State is not { } state) return;
        double from = _time;
        // Time grows for negative speeds too; InClip mirrors it. At speed -1, 0.5 s into a 2 s
        // clip shows second 1.5.
        _time += (double)seconds * Math.Abs(state.Speed);
        if (state.Clip != null) ClipEvents.Pass(target, Run, state.Clip, InClip(state, from), InClip(state, _time), state.Wrap, _isStart);
        _isStart &= _time == from;
        _fade += seconds;
        if (_fade >= _fadeLength) _leaving.Clear();
        foreach (ref LeavingState leaving in CollectionsMarshal.AsSpan(_leaving)) leaving.Time += (double)seconds * Math.Abs(layer.States[leaving.State].Speed);
        Follow(state, parameters, triggers);
    }

    internal void AddTo(AnimatedPose pose)
    {
        float presence = Presence, before = 0;
        foreach (LeavingState leaving in _leaving)
        {
            float weight = leaving.Weight * (1 - presence);
            Add(pose, layer.States[leaving.State], leaving.Time, weight, before);
            before += weight;
        }
        if (State is { } state) Add(pose, state, _time, presence, before);
        pose.EndLayer(layer.Weight, layer.IsAdditive);
    }

    /// <summary>What is seen now, also in the middle of a fade, is what the next one begins with.</summary>
    void LeavePresent()
    {
        const float Visible = 0.001f;
        float presence = Presence;
        // Broken off at presence 0.25, a fade from A to B leaves A with 0.75 and B with 0.25.
        // Halfway into C they count 0.375 and 0.125, beside 0.5 for C.
        foreach (ref LeavingState leaving in CollectionsMarshal.AsSpan(_leaving)) leaving.Weight *= 1 - presence;
        _leaving.RemoveAll(static leaving => leaving.Weight < Visible);
        if (State != null && presence >= Visible) _leaving.Add(new LeavingState { State = _state, Time = _time, Weight = presence });
    }

    void Add(AnimatedPose pose, AnimatorStateData state, double time, float weight, float before)
    {
        if (state.Clip is not { } clip || !clip) return;
        pose.Add(clip, ClipTime.Wrap(InClip(state, time), clip.length, state.Wrap), weight, before, layer.IsAdditive, layer.Mask);
    }

    void Follow(AnimatorStateData state, Dictionary<string, float> parameters, HashSet<string> triggers)
    {
        foreach (AnimatorTransition way in layer.Transitions)
        {
            // A negative From fits every state. Share passes 1 in loops, so an At of 1.5 waits for
            // the middle of the second round.
            if ((way.From >= 0 && way.From != _state) || way.To == _state || (way.At is { } at && Share(state, _time) < at) || !Hold(way, parameters)) continue;
            foreach (AnimatorCondition condition in way.Conditions)
            {
                // Triggers are spent only by the transition that is taken, the first in the list
                // that fits.
                if (triggers.Contains(condition.Parameter)) parameters[condition.Parameter] = 0;
            }
            Enter(way.To, 0, way.Seconds);
            return;
        }
    }

    static bool Hold(AnimatorTransition way, Dictionary<string, float> parameters)
    {
        foreach (AnimatorCondition condition in way.Conditions)
        {
            // A parameter that was never set counts as 0.
            if (!condition.Holds(parameters.GetValueOrDefault(condition.Parameter))) return false;
        }
        return true;
    }

    /// <summary>A state with a speed below 0 runs from the clip's end to its start.</summary>
    static double InClip(AnimatorStateData state, double time) => state is { Speed: < 0, Clip.length: var length } ? length - time : time;

    static double Share(AnimatorStateData state, double time) => state.Clip is { length: > 0 } clip ? time / clip.length : time;

    /// <summary>
    /// A struct in a list: changes to Time and Weight need the ref loops over its span, or they
    /// would hit a copy.
    /// </summary>
    struct LeavingState
    {
        internal int State;
        internal double Time;
        internal float Weight;
    }
}
