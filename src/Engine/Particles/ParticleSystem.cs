using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Emits particles and moves them. Every property may be written at any time, in any order.
/// The system knows its modules and whether it plays; the emitter makes the particles, and the motion moves them.
/// </summary>
[Requires(typeof(ParticleSystemRenderer))]
public sealed class ParticleSystem : Component
{
    [Stored] public readonly ParticleMain main = new();
    [Stored] public readonly ParticleEmission emission = new();
    [Stored] public readonly ParticleShape shape = new();
    [Stored] public readonly ParticleVelocity velocityOverLifetime = new();
    [Stored] public readonly ParticleVelocityLimit limitVelocityOverLifetime = new();
    [Stored] public readonly ParticleInheritedVelocity inheritVelocity = new();
    [Stored] public readonly ParticleForce forceOverLifetime = new();
    [Stored] public readonly ParticleColorOverLifetime colorOverLifetime = new();
    [Stored] public readonly ParticleColorBySpeed colorBySpeed = new();
    [Stored] public readonly ParticleSizeOverLifetime sizeOverLifetime = new();
    [Stored] public readonly ParticleSizeBySpeed sizeBySpeed = new();
    [Stored] public readonly ParticleRotationOverLifetime rotationOverLifetime = new();
    [Stored] public readonly ParticleRotationBySpeed rotationBySpeed = new();
    [Stored] public readonly ParticleTextureSheet textureSheetAnimation = new();
    [Stored] public readonly ParticleNoise noise = new();
    [Stored] public readonly ParticleSubEmitters subEmitters = new();
    [Stored] public readonly ParticleExternalForces externalForces = new();
    [Stored] public readonly ParticleCollision collision = new();
    [Stored] public readonly ParticleTrigger trigger = new();
    [Stored] public readonly ParticleLights lights = new();
    [Stored] public readonly ParticleTrails trails = new();
    [Stored] public readonly ParticleCustomData customData = new();

    /// <summary>Seconds that are lived through at once. What came before them has gone by then.</summary>
    const float LongestRun = 600;

    enum State { Stopped, Playing, Paused }

    readonly ParticleMotion _motion;
    readonly ParticleEmitter _emitter;

    State _state;
    float _time;
    /// <summary>Nothing has been emitted since the start.</summary>
    bool _isFresh;
    /// <summary>It is emitting for another system at this moment.</summary>
    bool _isSetOff;

    /// <summary>All random numbers of emission and motion come from here, so that a seed gives the same particles again.</summary>
    internal RandomStream RandomNumbers;

    public ParticleSystem()
    {
        _motion = new ParticleMotion(this);
        _emitter = new ParticleEmitter(this, _motion);
    }

    public uint randomSeed { get; set; }
    /// <summary>Takes another seed at every start.</summary>
    public bool useAutoRandomSeed { get; set; } = true;

    /// <summary>Seconds into the present round.</summary>
    public float time { get => _time; set => _time = Math.Max(0, value.Or(_time)); }

    public bool isPlaying => _state == State.Playing;
    public bool isPaused => _state == State.Paused;
    public bool isStopped => _state == State.Stopped;
    /// <summary>False also when a system that does not loop has come to its end, and its last particles live on.</summary>
    public bool isEmitting => isPlaying && !IsEnding && (main.loop || _time < main.duration);

    public int particleCount => Store.Count;

    internal ParticleStore Store { get; } = new();

    /// <summary>Living particles go on, but no more come.</summary>
    internal bool IsEnding { get; private set; }

    /// <summary>Goes on after a pause; else emits from the start, beside the particles that still live.</summary>
    public void Play(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) => system.Begin());

    public void Pause(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) =>
    {
        if (system.isPlaying) system._state = State.Paused;
    });

    /// <summary>Ends the emission; living particles finish their lives.</summary>
    public void Stop(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) =>
    {
        if (system.isStopped) return;
        (system._state, system.IsEnding) = (State.Playing, true);
        system.EndWhenOver();
    });

    public void Clear(bool withChildren = true) => ForEach(withChildren, 0, static (system, _) => system.Store.Clear());

    /// <summary>Runs the given time at once, in one step or in steps of the physics.</summary>
    public void Simulate(float time, bool withChildren = true, bool restart = true, bool fixedTimeStep = true) =>
        ForEach(withChildren, (time, restart, Step: fixedTimeStep ? Time.fixedDeltaTime : time), static (system, how) =>
        {
            if (how.restart) system.Restart();
            if (how.time is > LongestRun and < float.PositiveInfinity) system.Skip(how.time - LongestRun);
            for (float left = Math.Min(how.time, LongestRun); left > 0 && system.isPlaying; left -= how.Step) system.Advance(Math.Min(how.Step, left));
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

    void StartEmission() => (_state, IsEnding, _isFresh, _time) = (State.Playing, false, true, 0);

    internal void AdvanceFrame() =>
        Advance(Math.Min(main.useUnscaledTime ? Time.unscaledDeltaTime : Time.deltaTime, Time.maximumParticleDeltaTime));

    /// <summary>One step of the simulation.</summary>
    internal void Advance(float seconds)
    {
        if (!isPlaying) return;
        StartIfFresh();
        seconds = Math.Min(Scaled(seconds), LongestRun);
        if (Store.Count > main.Most) Store.DropYoungest(main.Most);
        _motion.MoveAll(seconds);
        // The dead make room for those who come now. Some of these may be past their life again at the end of a long step.
        RemoveDead(0);
        int old = Store.Count;
        if (!IsEnding) _emitter.Emit(seconds);
        if (Store.Count > old) RemoveDead(old);
        EndWhenOver();
    }

    /// <summary>Sets off the first bursts of this system at a place in the world.</summary>
    internal void EmitAt(Vector3 place)
    {
        // Systems that set each other off would never end.
        if (_isSetOff || !TakesPart) return;
        _isSetOff = true;
        if (isStopped)
        {
            Restart();
            // Set off from outside it emits nothing at its own place.
            IsEnding = true;
        }
        StartIfFresh();
        _emitter.EmitFirstBursts(place);
        _isSetOff = false;
    }

    /// <summary>With the first step, not before: what the program sets after it has made the system counts.</summary>
    void StartIfFresh()
    {
        if (!_isFresh) return;
        _isFresh = false;
        if (useAutoRandomSeed) randomSeed = (uint)Random.Range(1, int.MaxValue);
        RandomNumbers = new RandomStream((int)randomSeed);
        _emitter.Reset();
        _motion.Reset();
        if (!main.prewarm || !main.loop || IsEnding || Store.Count > 0) return;
        // Some rounds are meant never to end; after a minute they look as they will after an hour.
        const float Step = 1 / 30f, Longest = 60;
        for (float left = Math.Min(main.duration, Longest); left > 0; left -= Step) Advance(Math.Min(Step, left));
        if (main.duration > Longest) _time = 0;
    }

    /// <summary>At a speed that is no number the system stands still.</summary>
    float Scaled(float seconds) => seconds * main.simulationSpeed is > 0 and var scaled ? Math.Min(scaled, float.MaxValue) : 0;

    /// <summary>Only lets the living get older, and moves on in the round.</summary>
    void Skip(float seconds)
    {
        StartIfFresh();
        seconds = Scaled(seconds);
        _motion.MoveAll(seconds);
        RemoveDead(0);
        _time += seconds;
        if (main.loop && main.duration > 0) _time %= main.duration;
    }

    /// <param name="first">Index of the first particle to look at.</param>
    void RemoveDead(int first)
    {
        if (subEmitters.enabled)
        {
            foreach (ref readonly Particle particle in Store.Living[first..])
            {
                if (particle.Age >= particle.Lifetime) _emitter.SetOffOthers(ParticleSubEmitterType.Death, particle);
            }
        }
        Store.RemoveDead(first);
    }

    void EndWhenOver()
    {
        if (Store.Count > 0 || (!IsEnding && (main.loop || _time < main.duration))) return;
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
        if (!withChildren)
        {
            action(this, argument);
            return;
        }
        // Collected first: a listener that hears of a system's end may move or destroy objects.
        List<ParticleSystem> systems = Scratch<ParticleSystem>.Rent();
        gameObject.AddComponentsInChildrenTo(inactive: true, systems);
        foreach (ParticleSystem system in systems)
        {
            if (system) action(system, argument);
        }
        Scratch<ParticleSystem>.Return(systems);
    }

    /// <summary>Copies the oldest particles; gives their count.</summary>
    public int GetParticles(Span<ParticleInfo> particles)
    {
        ReadOnlySpan<Particle> living = Store.Living;
        int count = Math.Min(particles.Length, living.Length);
        for (int i = 0; i < count; i++) particles[i] = new ParticleInfo(living[i].Position, ColorOf(living[i]));
        return count;
    }

    internal Color ColorOf(in Particle particle)
    {
        Color color = particle.Color;
        if (!colorOverLifetime.enabled && !colorBySpeed.enabled) return color;
        float random = particle.Random(ParticleRandom.Color);
        if (colorOverLifetime.enabled) color *= colorOverLifetime.color.Evaluate(particle.Share, random);
        if (colorBySpeed.enabled) color *= colorBySpeed.color.Evaluate(particle.SpeedShare(colorBySpeed.range), random);
        return color;
    }

    /// <summary>What sizes are multiplied by, along the axes of the space that the particles live in.</summary>
    internal Vector3 SizeScale => main.scalingMode switch
    {
        ParticleScaling.Hierarchy => transform.lossyScale,
        ParticleScaling.Local => transform.localScale,
        _ => Vector3.one,
    };

    internal Vector3 SizeOf(in Particle particle)
    {
        Vector3 size = particle.Size;
        if (!sizeOverLifetime.enabled && !sizeBySpeed.enabled) return size;
        float random = particle.Random(ParticleRandom.Size);
        if (sizeOverLifetime.enabled) size = Vector3.Scale(size, sizeOverLifetime.Evaluate(particle.Share, random));
        if (sizeBySpeed.enabled) size = Vector3.Scale(size, sizeBySpeed.Evaluate(particle.SpeedShare(sizeBySpeed.range), random));
        return size;
    }

    /// <summary>From the space that the particles live in.</summary>
    internal Matrix4x4 ToWorld => main.simulationSpace switch
    {
        ParticleSpace.Local => transform.localToWorldMatrix,
        ParticleSpace.Custom when main.customSimulationSpace != null => main.customSimulationSpace.localToWorldMatrix,
        _ => Matrix4x4.identity,
    };

    /// <summary>How the axes of that space are turned.</summary>
    internal Quaternion AxesInWorld => main.simulationSpace switch
    {
        ParticleSpace.Local => transform.rotation,
        ParticleSpace.Custom when main.customSimulationSpace != null => main.customSimulationSpace.rotation,
        _ => Quaternion.identity,
    };
}

/// <param name="position">In the space that the system is simulated in.</param>
/// <param name="color">As it is now.</param>
public readonly record struct ParticleInfo(Vector3 position, Color color);
