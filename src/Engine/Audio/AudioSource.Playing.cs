using System;

namespace Engine;

public sealed partial class AudioSource
{
    enum State { Stopped, Playing, Paused }

    State _state;
    double _time;
    Vector3 _place;

    /// <summary>From the call of <see cref="Play"/> on, also while the clip still loads, until the end, a pause or a stop.</summary>
    public bool isPlaying => _state == State.Playing;

    /// <summary>Seconds into the clip; where the next <see cref="Play"/> starts.</summary>
    public float time
    {
        get => (float)_time;
        set
        {
            _time = Math.Max(0, value);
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
