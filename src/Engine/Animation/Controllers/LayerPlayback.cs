using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Where one layer of an animator stands.</summary>
sealed class LayerPlayback(AnimatorLayer layer)
{
    int _state = layer.First, _before = -1;
    float _time, _beforeTime, _fade, _fadeLength;

    AnimatorStateData? State => _state < layer.States.Count ? layer.States[_state] : null;

    internal AnimatorStateInfo Info => State is { } state ? new AnimatorStateInfo(state.Id, Share(state, _time), state.Loop) : default;

    internal AnimationClip? Clip => State?.Clip;

    internal void Enter(int state, float normalizedTime, float fadeSeconds = 0)
    {
        if (fadeSeconds > 0) (_before, _beforeTime) = (_state, _time);
        else _before = -1;
        (_state, _fade, _fadeLength) = (state, 0, fadeSeconds);
        _time = normalizedTime * (State?.Clip is { } clip ? clip.length : 1);
    }

    internal void Advance(GameObject target, float seconds, Dictionary<string, float> parameters, HashSet<string> triggers)
    {
        if (State is not { } state) return;
        float from = _time;
        _time += seconds * state.Speed;
        if (state.Clip != null) ClipEvents.Pass(target, state.Clip, from, _time, state.Loop);
        if (_before >= 0)
        {
            _beforeTime += seconds * layer.States[_before].Speed;
            _fade += seconds;
            if (_fade >= _fadeLength) _before = -1;
        }
        Follow(state, parameters, triggers);
    }

    internal void AddTo(AnimatedPose pose)
    {
        float share = _before < 0 ? 1 : Math.Clamp(_fade / _fadeLength, 0, 1);
        if (_before >= 0) Add(pose, layer.States[_before], _beforeTime, 1 - share);
        if (State is { } state) Add(pose, state, _time, share);
        pose.EndLayer(layer.Weight, layer.IsAdditive);
    }

    void Add(AnimatedPose pose, AnimatorStateData state, float time, float weight)
    {
        if (state.Clip is { } clip && clip) pose.Add(clip, ClipTime.Wrap(time, clip.length, state.Loop ? WrapMode.Loop : WrapMode.ClampForever), weight, layer.IsAdditive, layer.Mask);
    }

    void Follow(AnimatorStateData state, Dictionary<string, float> parameters, HashSet<string> triggers)
    {
        foreach (AnimatorTransition way in layer.Transitions)
        {
            if ((way.From >= 0 && way.From != _state) || way.To == _state || (way.At is { } at && Share(state, _time) < at) || !Hold(way, parameters)) continue;
            foreach (AnimatorCondition condition in way.Conditions)
            {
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
            if (!condition.Holds(parameters.GetValueOrDefault(condition.Parameter))) return false;
        }
        return true;
    }

    static float Share(AnimatorStateData state, float time) => state.Clip is { length: > 0 } clip ? time / clip.length : time;
}
