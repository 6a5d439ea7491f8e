namespace Engine;

/// <summary>A clip of an <see cref="Animation"/>, running while it is enabled.</summary>
public sealed class AnimationState
{
    readonly Animation _owner;
    /// <summary>Loops run for hours: a float would soon round every step.</summary>
    double _time;
    /// <summary>Nothing has run since the time was set.</summary>
    bool _isStart = true;

    readonly ClipRun _run = new();

    internal AnimationState(Animation owner, AnimationClip clip, string name) => (_owner, this.clip, this.name) = (owner, clip, name);

    public string name { get; }
    public AnimationClip clip { get; }
    public float length => clip.length;

    /// <summary>Switching it on is enough to play it.</summary>
    public bool enabled
    {
        get;
        set
        {
            field = value;
            if (!value) _run.Break();
        }
    }
    public float weight { get; set => field = value.Or(field); } = 1;
    public float speed { get; set => field = value.Or(field); } = 1;
    /// <summary>In seconds; grows past the clip's length when it loops.</summary>
    public float time
    {
        get => (float)_time;
        set
        {
            (_time, _isStart) = (value.Or(time), true);
            _run.Break();
        }
    }
    public float normalizedTime { get => length > 0 ? (float)(_time / length) : 0; set => time = value * length; }
    /// <summary>Default leaves it to the component, then to the clip.</summary>
    public WrapMode wrapMode { get; set; }

    WrapMode Wrap => wrapMode != WrapMode.Default ? wrapMode : _owner.wrapMode != WrapMode.Default ? _owner.wrapMode : clip.wrapMode;

    bool EndsByItself => Wrap is WrapMode.Default or WrapMode.Once;

    internal float ClipTime => Engine.ClipTime.Wrap(_time, length, Wrap);

    /// <summary>The clip has ended, and its last pose has been shown.</summary>
    internal bool IsOver => EndsByItself && (speed >= 0 ? time >= length : time <= 0);

    internal void Advance(float seconds)
    {
        double from = _time;
        _time += (double)seconds * speed;
        ClipEvents.Pass(_owner.gameObject, _run, clip, from, _time, Wrap, _isStart);
        _isStart &= _time == from;
    }

    internal void BreakOff() => _run.Break();

    internal void Stop() => (enabled, time) = (false, 0);
}
