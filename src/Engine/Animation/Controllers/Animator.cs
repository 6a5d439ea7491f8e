using System.Collections.Generic;

namespace Engine;

/// <summary>Plays the states of a controller on its object.</summary>
public sealed class Animator : Behaviour
{
    [Stored] AnimatorController? _controller;

    readonly List<LayerPlayback> _layers = [];
    readonly Dictionary<string, float> _parameters = [];
    readonly HashSet<string> _triggers = [];
    readonly List<(int State, int Layer, float Time)> _requests = [];
    AnimatedPose? _pose;
    bool _isHeld;

    public AnimatorController? controller
    {
        get => _controller;
        set
        {
            _controller = value;
            Restart();
        }
    }

    public float speed { get; set => field = value.Or(field); } = 1;
    public int layerCount => _layers.Count;

    /// <summary>The number that a state or parameter of this name has; the same in every run.</summary>
    public static int StringToId(string name)
    {
        uint hash = 2166136261;
        foreach (char c in name ?? "") hash = (hash ^ c) * 16777619;
        return (int)hash;
    }

    /// <summary>Goes to the state with the next update; <see cref="Update"/>(0) does it at once. An unknown state changes nothing.</summary>
    public void Play(string state, int layer = 0, float normalizedTime = 0) => Play(StringToId(state), layer, normalizedTime);

    public void Play(int state, int layer = 0, float normalizedTime = 0)
    {
        _requests.Add((state, layer, normalizedTime.Or(0)));
        _isHeld = false;
        if (StateOf(state, layer) >= 0) _layers[layer].Run.Break();
    }

    /// <summary>Holds the pose until something plays again.</summary>
    public void StopPlayback()
    {
        _isHeld = true;
        BreakOff();
    }

    public void Update(float seconds)
    {
        Advance(seconds);
        ClipEvents.Call();
        TakePose();
    }

    public AnimatorStateInfo GetState(int layer) => layer >= 0 && layer < _layers.Count ? _layers[layer].Info : default;

    /// <summary>The clips of the state that the layer is in.</summary>
    public void GetClips(int layer, List<AnimationClip> clips)
    {
        clips.Clear();
        if (layer >= 0 && layer < _layers.Count && _layers[layer].Clip is { } clip) clips.Add(clip);
    }

    public void SetFloat(string parameter, float value) => _parameters[parameter] = value.Or(GetFloat(parameter));
    public void SetInteger(string parameter, int value) => _parameters[parameter] = value;
    public void SetBool(string parameter, bool value) => _parameters[parameter] = value ? 1 : 0;
    public float GetFloat(string parameter) => _parameters.GetValueOrDefault(parameter);

    /// <summary>On until a transition has used it.</summary>
    public void SetTrigger(string parameter)
    {
        _triggers.Add(parameter);
        _parameters[parameter] = 1;
    }

    /// <summary>Finds the moved parts again after some of the object's children were replaced.</summary>
    public void Rebind() => _pose?.Forget();

    internal override void EngineLoaded() => Restart();

    internal override void EngineEnable()
    {
        AnimationSystem.Animators.Add(this);
        StartStates();
    }

    /// <summary>Switched on again, the animator begins at its first states, with the parameters that are set until then.</summary>
    internal override void EngineDisable()
    {
        AnimationSystem.Animators.Remove(this);
        BreakOff();
        ResetParameters();
    }

    internal void Advance(float seconds)
    {
        seconds = seconds.Or(0);
        foreach (var (state, layer, time) in _requests)
        {
            int found = StateOf(state, layer);
            if (found >= 0) _layers[layer].Enter(found, time);
        }
        _requests.Clear();
        if (_isHeld) return;
        foreach (LayerPlayback layer in _layers) layer.Advance(gameObject, seconds * speed, _parameters, _triggers);
    }

    internal void TakePose()
    {
        if (_layers.Count == 0 || _isHeld) return;
        _pose ??= new AnimatedPose(transform);
        foreach (LayerPlayback layer in _layers) layer.AddTo(_pose);
        _pose.Write();
    }

    /// <summary>-1 for a state that the layer does not have.</summary>
    int StateOf(int id, int layer) => layer >= 0 && layer < _layers.Count ? _controller!.Layers[layer].Find(id) : -1;

    void BreakOff()
    {
        foreach (LayerPlayback layer in _layers) layer.Run.Break();
    }

    void Restart()
    {
        StartStates();
        ResetParameters();
    }

    void StartStates()
    {
        BreakOff();
        _layers.Clear();
        _isHeld = false;
        if (_controller == null) return;
        foreach (AnimatorLayer layer in _controller.Layers) _layers.Add(new LayerPlayback(layer));
    }

    void ResetParameters()
    {
        _parameters.Clear();
        if (_controller == null) return;
        foreach (var (name, value) in _controller.Parameters) _parameters[name] = value;
    }
}
