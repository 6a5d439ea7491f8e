using System;

namespace Engine;

/// <summary>Plays a clip at the place of its object. Changes are heard from the end of the frame on, all together.</summary>
public sealed class AudioSource : Behaviour
{
    enum State { Stopped, Playing, Paused }

    State _state;
    double _time;
    Vector3 _place;

    [Stored] AudioClip? _clip;

    public AudioClip? clip
    {
        get => _clip;
        set
        {
            if (ReferenceEquals(_clip, value)) return;
            Stop();
            _clip = value;
        }
    }

    public float volume { get; set => field = Math.Clamp(value, 0, 1).Or(field); } = 1;
    /// <summary>-1 left, 1 right; for sounds without a place.</summary>
    public float pan { get; set => field = Math.Clamp(value, -1, 1).Or(field); }
    /// <summary>0 is the most important. Kept for the program: all sources are mixed.</summary>
    public int priority { get; set; } = 128;
    /// <summary>Speed from -3 to 3; below 0 the clip plays backwards.</summary>
    public float pitch { get; set => field = Math.Clamp(value, -3, 3).Or(field); } = 1;
    public bool loop { get; set; }
    public bool mute { get; set; }
    public bool playOnAwake { get; set; } = true;
    /// <summary>0: heard the same everywhere; 1: heard from its place.</summary>
    public float spatialBlend { get; set => field = value.Or(field); }
    /// <summary>Kept without effect, like <see cref="postEffects"/>.</summary>
    public bool spatialize { get; set; }
    public bool postEffects { get; set; } = true;
    public float doppler { get; set => field = value.Or(field); } = 1;
    public float minDistance { get; set => field = value.Or(field); } = 1;
    public float maxDistance { get; set => field = float.IsNaN(value) ? field : value; } = 500;
    public AudioRolloffMode rolloff { get; set; }
    /// <summary>Volume by distance / <see cref="maxDistance"/>. Once set it decides, whatever <see cref="rolloff"/> says.</summary>
    public AnimationCurve? rolloffCurve { get; set; }
    /// <summary>By the same distance: 0 comes from one point, 1 from everywhere.</summary>
    public AnimationCurve? spreadCurve { get; set; }
    /// <summary>Null goes straight to the output.</summary>
    public AudioMixerGroup? output { get; set; }

    internal override void EngineEnable()
    {
        if (playOnAwake) Play();
    }

    internal override void EngineDisable() => Stop();

    /// <summary>From the call of <see cref="Play"/> on, also while the clip still loads, until the end, a pause or a stop.</summary>
    public bool isPlaying => _state == State.Playing;

    /// <summary>Seconds into the clip; where the next <see cref="Play"/> starts.</summary>
    public float time
    {
        get => (float)_time;
        set
        {
            _time = Math.Max(0, value.Or(time));
            Voice.Restart();
        }
    }

    internal AudioVoice Voice { get; } = new();

    /// <summary>In the world, by how far it came in the last frame.</summary>
    internal Vector3 Speed { get; private set; }

    public void Play()
    {
        if (clip == null || !isActiveAndEnabled) return;
        clip.LoadData();
        if (_state == State.Playing) _time = 0;
        _state = State.Playing;
        Voice.Restart();
        AudioCommit.Add(this);
    }

    public void Pause()
    {
        if (_state == State.Playing) _state = State.Paused;
    }

    public void UnPause()
    {
        if (_state == State.Paused) Play();
    }

    public void Stop() => (_state, _time) = (State.Stopped, 0);

    /// <summary>It may have been anywhere before this.</summary>
    internal void ForgetSpeed() => (_place, Speed) = (transform.position, Vector3.zero);

    internal void MeasureSpeed()
    {
        Vector3 place = transform.position;
        Speed = Time.deltaTime > 0 ? (place - _place) / Time.deltaTime : Vector3.zero;
        _place = place;
    }

    /// <summary>Takes over how far the mixer has come; false when there is nothing left to mix.</summary>
    internal bool Follow()
    {
        if (_state != State.Playing) return false;
        if (clip == null || clip.loadState == AudioLoadState.Failed || Voice.HasEnded)
        {
            Stop();
            return false;
        }
        if (Voice.Position is { } position) _time = position;
        return true;
    }
}

/// <summary>How a sound gets quieter with its distance.</summary>
public enum AudioRolloffMode { Logarithmic = 0, Linear = 1, Custom = 2 }
