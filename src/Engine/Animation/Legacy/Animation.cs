using System.Collections.Generic;

namespace Engine;

/// <summary>Plays clips by name, without a controller.</summary>
public sealed class Animation : Behaviour
{
    [Stored] AnimationClip? _clip;
    [Stored] List<AnimationClip> _clips = [];

    List<AnimationState>? _states;
    AnimatedPose? _pose;

    /// <summary>The one that plays when none is named.</summary>
    public AnimationClip? clip
    {
        get => _clip;
        set
        {
            _clip = value;
            if (value != null && !ReferenceEquals(this[value.name]?.clip, value)) AddClip(value, value.name);
        }
    }

    public WrapMode wrapMode { get; set; }
    public bool playAutomatically { get; set; } = true;
    public int clipCount => States.Count;

    /// <summary>True while any state is on.</summary>
    public bool isPlaying
    {
        get
        {
            foreach (AnimationState state in States)
            {
                if (state.enabled) return true;
            }
            return false;
        }
    }

    public IReadOnlyList<AnimationState> states => States;

    /// <summary>Null when no clip has the name.</summary>
    public AnimationState? this[string name] => States.Find(state => state.name == name);

    List<AnimationState> States => _states ??= MakeStates();

    /// <summary>Takes the place of a clip that has the name already.</summary>
    public void AddClip(AnimationClip clip, string name)
    {
        var state = new AnimationState(this, clip, name);
        int known = States.FindIndex(other => other.name == name);
        if (known < 0) States.Add(state);
        else
        {
            _clips.Remove(States[known].clip);
            States[known] = state;
        }
        if (!_clips.Contains(clip)) _clips.Add(clip);
    }

    /// <summary>Plays the clip alone, from where its state stands; false when there is none of the name.</summary>
    public bool Play(string? name = null)
    {
        AnimationState? wanted = name != null ? this[name] : _clip != null ? this[_clip.name] : null;
        if (wanted == null) return false;
        foreach (AnimationState state in States)
        {
            if (state != wanted) state.Stop();
        }
        wanted.enabled = true;
        return true;
    }

    /// <summary>Switches all states off and sends them back to their start.</summary>
    public void Stop()
    {
        foreach (AnimationState state in States) state.Stop();
    }

    /// <summary>Takes the pose of the states as they stand, also while the component is off.</summary>
    public void Sample()
    {
        _pose ??= new AnimatedPose(transform);
        foreach (AnimationState state in States)
        {
            if (state.enabled) _pose.Add(state.clip, state.ClipTime, state.weight);
        }
        _pose.EndLayer();
        _pose.Write();
    }

    internal override void EngineLoaded() => (_states, _pose) = (null, null);

    internal override void EngineEnable()
    {
        AnimationSystem.Animations.Add(this);
        // Parts of the object may have been replaced meanwhile.
        _pose?.Forget();
        // A state that somebody switched on before goes on.
        if (playAutomatically && !isPlaying) Play();
    }

    internal override void EngineDisable()
    {
        AnimationSystem.Animations.Remove(this);
        foreach (AnimationState state in States) state.BreakOff();
    }

    internal void Advance(float seconds)
    {
        foreach (AnimationState state in States)
        {
            if (state.enabled) state.Advance(seconds);
        }
    }

    internal void TakePose()
    {
        if (!isPlaying) return;
        Sample();
        foreach (AnimationState state in States)
        {
            if (state.enabled && state.IsOver) state.Stop();
        }
    }

    List<AnimationState> MakeStates()
    {
        var states = new List<AnimationState>();
        foreach (AnimationClip clip in _clips)
        {
            if (clip != null) states.Add(new AnimationState(this, clip, clip.name));
        }
        if (_clip != null && !_clips.Contains(_clip)) states.Add(new AnimationState(this, _clip, _clip.name));
        return states;
    }
}
