using System;

namespace Engine;

public sealed partial class ParticleSystem
{
    enum State { Stopped, Playing, Paused }

    State _state;
    /// <summary>Living particles go on, but no more come.</summary>
    bool _isEnding;
    /// <summary>Nothing has been emitted since the start.</summary>
    bool _isFresh;

    public bool isPlaying => _state == State.Playing;
    public bool isPaused => _state == State.Paused;
    public bool isStopped => _state == State.Stopped;
    /// <summary>False also when a system that does not loop has come to its end, and its last particles live on.</summary>
    public bool isEmitting => isPlaying && !_isEnding && (main.loop || _time < main.duration);

    /// <summary>Goes on after a pause; else emits from the start, beside the particles that still live.</summary>
    public void Play(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) => system.Begin());

    public void Pause(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) =>
    {
        if (system.isPlaying) system._state = State.Paused;
    });

    /// <summary>Ends the emission; living particles finish their lives.</summary>
    public void Stop(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) =>
    {
        system._isEnding = true;
        if (system.Store.Count == 0) system._state = State.Stopped;
        else system._state = State.Playing;
    });

    public void Clear(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) => system.Store.Clear());

    /// <summary>Runs the given time at once, in one step or in steps of the physics.</summary>
    public void Simulate(float time, bool withChildren = true, bool restart = true, bool fixedTimeStep = true) =>
        ForEach(withChildren, (time, restart, Step: fixedTimeStep ? Time.fixedDeltaTime : time), static (system, how) =>
        {
            if (how.restart) system.Restart();
            for (float left = how.time; left > 0; left -= how.Step) system.Advance(Math.Min(how.Step, left));
        });

    internal override void EngineEnable()
    {
        ParticleWorld.Add(this);
        if (main.playOnAwake) Restart();
    }

    internal override void EngineDisable()
    {
        ParticleWorld.Remove(this);
        _state = State.Stopped;
        Store.Clear();
    }

    void Begin()
    {
        if (!TakesPart) return;
        if (_state == State.Paused) _state = State.Playing;
        else if (!isEmitting) StartEmission();
    }

    void Restart()
    {
        Store.Clear();
        StartEmission();
    }

    void StartEmission() => (_state, _isEnding, _isFresh, _time) = (State.Playing, false, true, 0);

    /// <summary>With the first step, not before: what the program sets after it has made the system counts.</summary>
    void StartIfFresh()
    {
        if (!_isFresh) return;
        _isFresh = false;
        ResetEmission();
        if (!main.prewarm || !main.loop || _isEnding || Store.Count > 0) return;
        const float Step = 1 / 30f;
        for (float left = main.duration; left > 0; left -= Step) Advance(Math.Min(Step, left));
    }

    void EndWhenOver()
    {
        if (Store.Count > 0 || (!_isEnding && (main.loop || _time < main.duration))) return;
        _state = State.Stopped;
        switch (main.stopAction)
        {
            case ParticleStopAction.Disable: gameObject.SetActive(false); break;
            case ParticleStopAction.Destroy: Destroy(gameObject); break;
            case ParticleStopAction.Callback: TellStopped(); break;
        }
    }

    /// <summary>What a listener throws must not reach the systems that are still to be advanced.</summary>
    void TellStopped()
    {
        const string Listener = "OnParticleSystemStopped";
        try
        {
            gameObject.SendMessage(Listener);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, this, Listener);
        }
    }

    void ForEach<T>(bool withChildren, T argument, Action<ParticleSystem, T> action)
    {
        action(this, argument);
        if (withChildren) ForEachBelow(transform, argument, action);
    }

    static void ForEachBelow<T>(Transform place, T argument, Action<ParticleSystem, T> action)
    {
        foreach (Transform child in place.Children)
        {
            if (child.TryGetComponent(out ParticleSystem? system)) action(system, argument);
            ForEachBelow(child, argument, action);
        }
    }
}
