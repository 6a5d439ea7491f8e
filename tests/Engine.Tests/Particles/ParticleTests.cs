/*
 * Checks how particle systems behave over time: births, deaths, bursts, rounds, limits, copies,
 * sub emitters and stopping. Tests move time in three ways: Simulate, which can also restart,
 * Advance, or a step of the whole host, which moves the other systems of the stage as well. Many
 * expected counts rest on the defaults, a looping system with 10 particles per second. A stage is
 * made for each test and disposed at its end.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public class ParticleTests
{
    /// <summary>
    /// The change is made before Play, so the settings are in place when the system starts; without
    /// one the defaults stay.
    /// </summary>
    static ParticleSystem Add(Stage stage, Action<ParticleSystem>? change = null)
    {
        var system = stage.Add<ParticleSystem>();
        change?.Invoke(system);
        system.Play();
        return system;
    }

    [Fact]
    public void Emission_ends_with_the_duration_and_the_system_with_its_last_particle()
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.main.duration, system.main.loop, system.main.startLifetime) = (1, false, 0.5f);
        system.Stop();
        system.Clear();
        // The system has been playing since it was added, so it is emptied and started again at
        // time 0 for the count.
        system.Simulate(0, restart: true);
        int born = 0, stoppedAfter = 0, after9 = 0;
        // Ten particles are born in the one second of emission, one per step of 0.1. Each lives
        // five steps, so five are there after step 9, and the one born in step 10 goes in step 15,
        // which ends the system.
        for (int step = 1; step <= 16; step++)
        {
            int before = system.particleCount;
            system.Simulate(0.1f, restart: false, fixedTimeStep: false);
            // One comes with every step, one goes with every step from the sixth on.
            born += step <= 10 ? system.particleCount - before + (step > 5 ? 1 : 0) : 0;
            if (step == 9) after9 = system.particleCount;
            if (system.isStopped && stoppedAfter == 0) stoppedAfter = step;
        }
        Assert.Equal((10, 5, 15), (born, after9, stoppedAfter));
    }

    [Theory]
    [InlineData(5, 1007)]
    [InlineData(1, 4)]
    public void A_round_that_is_set_forward_or_made_shorter_emits_nothing_for_what_was_left_out(float duration, float time)
    {
        // Time 1007 is 201 rounds of 5 and 2 s more, and time 4 lies three rounds past the end of
        // a round of 1. Emitting for the gap would give thousands or dozens of particles; a step
        // of 0.1 s at 10 per second gives one.
        using var stage = new Stage();
        ParticleSystem system = Add(stage);
        system.Simulate(0.5f);
        int before = system.particleCount;
        (system.main.duration, system.time) = (duration, time);
        system.Simulate(0.1f, restart: false, fixedTimeStep: false);
        Assert.Equal(before + 1, system.particleCount);
    }

    [Fact]
    public void A_multiplier_is_the_curves_own_scale()
    {
        using var stage = new Stage();
        ParticleMain main = stage.Add<ParticleSystem>().main;
        main.startSize = 3;
        Assert.Equal(3, main.startSizeMultiplier);
        main.startSizeMultiplier = 3;
        // Still 3 and not 9: setting the multiplier replaces the scale instead of multiplying it.
        Assert.Equal(3, main.startSize.Evaluate(0));
        main.startSizeMultiplier = 2;
        Assert.Equal(2, main.startSize.Evaluate(0));
        main.startSize = new ParticleCurve(5, AnimationCurve.Linear(0, 0, 1, 1));
        main.startSizeMultiplier = 4;
        // The 4 takes the place of the curve's 5, and halfway along the line that gives 4 * 0.5 =
        // 2.
        Assert.Equal(2, main.startSize.Evaluate(0.5f));
    }

    [Fact]
    public void Switching_the_object_off_and_on_starts_anew()
    {
        using var stage = new Stage();
        ParticleSystem system = Add(stage);
        for (int i = 0; i < 30; i++) TestHost.Get().Step(0.03);
        // 30 steps of 0.03 s are 0.9 s, which at 10 per second is 9 particles, give or take one at
        // the edges.
        Assert.InRange(system.particleCount, 8, 10);
        system.gameObject.SetActive(false);
        Assert.Equal(0, system.particleCount);
        system.gameObject.SetActive(true);
        Assert.Equal((0, 0f, true), (system.particleCount, system.time, system.isPlaying));
    }

    [Fact]
    public void Bursts_forces_and_colours_do_what_they_say_and_particles_stay_oldest_first()
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.main.startSpeed, system.main.startLifetime, system.main.gravityModifier) = (0, 2, 0);
        system.emission.rateOverTime = 0;
        // Three at 0, then one each at 0.5 and 0.75: five are born in the second that is
        // simulated, and with a life of 2 none of them dies.
        system.emission.SetBursts([new ParticleBurst(0, 3), new ParticleBurst(0.5f, 1) { cycleCount = 2, repeatInterval = 0.25f }]);
        system.shape.enabled = false;
        (system.forceOverLifetime.enabled, system.forceOverLifetime.x) = (true, 1);
        (system.colorOverLifetime.enabled, system.colorOverLifetime.color) =
            (true, new ParticleColor(new ColorGradient { alphaKeys = [new AlphaKey(1, 0), new AlphaKey(0, 1)] }));
        system.Simulate(1, fixedTimeStep: true);
        // Longer than needed, so the returned count tells how many entries are filled; the checks
        // below look at those five only.
        var particles = new ParticleInfo[10];
        Assert.Equal(5, system.GetParticles(particles));
        // Under a steady force of 1 the oldest has moved 0.5 * 1 * 1 = 0.5 after one second.
        Assert.Equal(0.5f, particles[0].position.x, 0.02f);
        // One of its two seconds has passed, and alpha falls evenly from 1 to 0.
        Assert.Equal(0.5f, particles[0].color.a, 0.01f);
        // Older particles have been pushed for longer and are farther along, so x may not rise
        // from one entry to the next.
        Assert.True(particles.Take(5).Select(p => p.position.x)
            .Zip(particles.Skip(1).Take(4).Select(p => p.position.x)).All(pair => pair.First >= pair.Second));
    }

    [Fact]
    public void World_particles_stay_behind_a_moving_emitter_and_local_ones_follow()
    {
        using var stage = new Stage();
        foreach (ParticleSpace space in new[] { ParticleSpace.World, ParticleSpace.Local })
        {
            ParticleSystem system = stage.Add<ParticleSystem>();
            (system.main.startSpeed, system.main.simulationSpace, system.shape.enabled) = (0, space, false);
            system.emission.rateOverTime = 0;
            system.emission.SetBursts([new ParticleBurst(0, 1)]);
            system.Simulate(0.1f);
            system.transform.position = Vector3.right * 10;
            // ToWorld turns a stored position into one in the world, whichever space the system
            // uses. The particle was born at 0 and the emitter then moved by 10.
            Assert.Equal(space == ParticleSpace.World ? 0 : 10, system.ToWorld.MultiplyPoint3x4(system.Store.Living[0].Position).x, 0.001f);
        }
    }

    [Fact]
    public void An_endless_round_and_a_jump_across_the_world_hold_nothing_up()
    {
        using var stage = new Stage();
        var system = stage.Add<ParticleSystem>();
        (system.main.prewarm, system.main.duration, system.main.simulationSpace) = (true, 1e9f, ParticleSpace.World);
        // Prewarming a round of a billion seconds step by step would never end. Only those still
        // alive matter: 10 per second with the default life of 5 s make 50.
        system.Advance(0.1f);
        Assert.Equal(50, system.particleCount, 1.0);
        system.emission.rateOverDistance = 10;
        // A billion units at 10 per unit ask for ten billion births in one step; the count has to
        // stop at maxParticles.
        system.transform.position = new Vector3(1e9f, 0, 0);
        system.Advance(0.1f);
        Assert.Equal(system.main.maxParticles, system.particleCount);
    }

    [Theory]
    [InlineData(100, 1, true)]
    [InlineData(600, 1, false)]
    [InlineData(6000, 2, false)]
    public void A_long_run_at_once_shows_what_is_there_then(float seconds, float speed, bool isEmitting)
    {
        using var stage = new Stage();
        ParticleSystem system = Add(stage, static system => (system.main.loop, system.main.duration, system.main.startLifetime) = (false, 500, 1));
        system.main.simulationSpeed = speed;
        // Emission lasts 500 s and a particle 1 s. After 100 s the last second's 10 are there;
        // after 600 s, or 6000 s at double speed, everything is over.
        system.Simulate(seconds);
        Assert.Equal((isEmitting, isEmitting ? 10 : 0), (system.isEmitting, system.particleCount));
    }

    /// <summary>Each was spoilt by a division by 0, or by a slip of the pen; afterwards the system is as it always was.</summary>
    [Fact]
    public void An_endless_or_missing_number_holds_no_frame_and_is_forgotten_with_the_next_right_one()
    {
        const float Endless = float.PositiveInfinity;
        // Each entry spoils one setting, or asks for a very long run, on a system of its own. A
        // loop that never ends would show as a test that hangs, not as a failed check.
        Action<ParticleSystem>[] spoil =
        [
            system => system.emission.rateOverTime = Endless,
            system => system.emission.rateOverTime = 1e30f,
            system => system.emission.rateOverDistance = Endless,
            system => system.main.simulationSpeed = Endless,
            system => system.main.simulationSpeed = float.NaN,
            system => system.main.duration = 1e-30f,
            system => system.main.startLifetime = float.NaN,
            system => system.main.startSpeed = float.NaN,
            system => system.main.startSize = float.NaN,
            system => system.emission.SetBursts([new ParticleBurst(0, 1) { cycleCount = 0, repeatInterval = 1e-30f }]),
            system => system.emission.SetBursts([new ParticleBurst(0, Endless)]),
            system =>
            {
                (system.main.simulationSpeed, system.main.ringBufferMode) = (1e30f, 1);
                // At this speed one step covers a vast number of repeats of a thousand particles
                // each, while the ring keeps making room for more.
                system.emission.SetBursts([new ParticleBurst(0, 1000) { cycleCount = 0, repeatInterval = 0.001f }]);
            },
            system => system.Simulate(600000, restart: false),
            system => system.Simulate(600000, restart: false, fixedTimeStep: false),
            system => system.Simulate(Endless, restart: false),
        ];
        using var stage = new Stage();
        foreach (Action<ParticleSystem> fault in spoil)
        {
            ParticleSystem system = Add(stage, system => system.main.startLifetime = 1);
            // Particles are already living when the fault comes, so it meets a system in use.
            system.Advance(0.1f);
            fault(system);
            // Three steps give the fault time to spread into clock, positions and pending births.
            for (int i = 0; i < 3; i++) system.Advance(0.1f);
            (system.emission.rateOverTime, system.emission.rateOverDistance, system.main.simulationSpeed) = (10, 0, 1);
            (system.main.duration, system.main.startLifetime, system.main.startSpeed, system.main.startSize) = (5, 1, 5, 1);
            // Outside the ring mode particles die of age again, which the count below relies on.
            system.main.ringBufferMode = 0;
            system.emission.SetBursts([]);
            // Two seconds are twice the life of a particle, so those from the faulty time should
            // be gone. 10 per second living 1 s leave about 10.
            for (int i = 0; i < 20; i++) system.Advance(0.1f);
            Assert.InRange(system.particleCount, 9, 11);
            // One position that is not a number would be enough to spoil the size of the whole
            // box.
            Assert.True(float.IsFinite(system.GetComponent<ParticleSystemRenderer>()!.bounds.size.magnitude));
        }
    }

    [Fact]
    public void What_is_set_after_the_start_still_counts_for_the_first_step()
    {
        using var stage = new Stage();
        ParticleSystem warm = stage.Add<ParticleSystem>(), late = stage.Add<ParticleSystem>();
        (warm.main.prewarm, warm.main.startLifetime) = (true, 2);
        late.main.startDelay = 0.25f;
        TestHost.Get().Step(0.01);
        Assert.InRange(warm.particleCount, 19, 21);
        // The host's step counts too: 0.01 + 0.2 = 0.21 is still within the delay of 0.25. The
        // next 0.2 ends 0.16 s past it, which is room for one or two particles.
        late.Simulate(0.2f, restart: false);
        Assert.Equal(0, late.particleCount);
        late.Simulate(0.2f, restart: false);
        Assert.InRange(late.particleCount, 1, 2);
    }

    [Theory]
    [InlineData(0.1f)]
    [InlineData(1 / 60f)]
    [InlineData(1 / 30f)]
    [InlineData(0.37f)]
    public void Every_burst_comes_once_however_long_the_steps_are(float step)
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.main.duration, system.main.loop, system.main.startLifetime, system.emission.rateOverTime) = (2, false, 100, 0);
        // Ten single particles and one burst of 100 make 110, and a life of 100 s keeps them all
        // countable. A step of 0.37 covers several repeats at once, one of 1/60 falls between
        // them, and one of 0.1 ends near the moments of the bursts, which must count in one step
        // only.
        system.emission.SetBursts([new ParticleBurst(0, 1) { cycleCount = 10, repeatInterval = 0.1f }, new ParticleBurst(1, 100)]);
        // Only the first step restarts. Running to 3 goes past the duration of 2, so a burst that
        // came again would show.
        for (float time = 0; time < 3; time += step) system.Simulate(step, false, time == 0, false);
        Assert.Equal(110, system.particleCount);
    }

    /// <summary>Three places for one particle every tenth of a second, each of which lives for half a second.</summary>
    [Theory]
    [InlineData(0, 0.5f)]
    [InlineData(1, 0.3f)]
    public void In_a_ring_the_oldest_makes_room_for_the_next(int mode, float oldest)
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.main.startLifetime, system.main.maxParticles, system.main.ringBufferMode) = (0.5f, 3, mode);
        // In mode 0 the three places stay taken until a particle dies at 0.5, and births in
        // between are lost. In mode 1 a new one every 0.1 s pushes out the oldest, which therefore
        // gets no older than 0.3.
        for (int i = 0; i < 25; i++) system.Simulate(0.1f, false, i == 0, false);
        Assert.Equal(3, system.particleCount);
        Assert.InRange(system.Store.Living[0].Age, oldest - 0.2f, oldest);
    }

    [Fact]
    public void Systems_below_a_plain_object_are_stopped_too_and_destroyed_ones_leave_an_empty_place()
    {
        using var stage = new Stage();
        ParticleSystem system = Add(stage), below = Add(stage), spark = Add(stage);
        // An object without a system lies between the two, and Stop has to look past it.
        Transform group = new GameObject("group").transform;
        group.SetParent(system.transform);
        below.transform.SetParent(group);
        system.subEmitters.enabled = true;
        system.subEmitters.AddSubEmitter(new ParticleSubEmitter { system = spark, emitProbability = 1 });
        system.Simulate(0.2f, restart: false);
        // The system goes on emitting with a sub emitter that is no more: 0.4 s at 10 per second
        // make about 4 particles, and the place in the list remains but holds nothing.
        EngineObject.DestroyImmediate(spark.gameObject);
        system.Simulate(0.2f, restart: false);
        Assert.True(system.subEmitters.GetSubEmitter(0).system == null);
        Assert.InRange(system.particleCount, 3, 5);
        // Emptied first, because a system with living particles goes on playing after Stop until
        // the last is gone.
        system.Clear();
        system.Stop();
        Assert.True(system.isStopped && below.isStopped);
    }

    [Fact]
    public void Copies_keep_all_settings_as_their_own()
    {
        using var stage = new Stage();
        var source = stage.Add<ParticleSystem>("source");
        source.main.startSize = new ParticleCurve(1, 2);
        source.emission.SetBursts([new ParticleBurst(1, 2)]);
        source.customData.SetVector(1, 2, 3);
        source.GetComponent<ParticleSystemRenderer>()!.SetActiveVertexStreams([ParticleVertexStream.UV]);
        source.gameObject.AddComponent<AudioSource>().clip = AudioClip.Create("tone", new float[4800], 1, 48000);
        source.gameObject.AddComponent<Animation>().AddClip(new AnimationClip { name = "wave" }, "wave");

        // The source is changed after the copy is made, so settings shared between the two would
        // show up in the copy.
        ParticleSystem copy = EngineObject.Instantiate(source);
        (source.main.startSize, source.emission.burstCount) = (0, 0);
        source.customData.SetVector(1, 2, 0);
        Assert.Equal((1f, 2f, 1, 3f),
            (copy.main.startSize.constantMin, copy.main.startSize.constantMax, copy.emission.burstCount, copy.customData.GetVector(1, 2).constantMax));
        Assert.Equal(1, copy.GetComponent<ParticleSystemRenderer>()!.activeVertexStreamsCount);
        // Play is not called on the copy's source; it has to sound by itself with the clip it was
        // copied with.
        Assert.True(copy.GetComponent<AudioSource>()!.isPlaying);
        Assert.NotNull(copy.GetComponent<Animation>()!["wave"]);
        // The copy did not come from stage.Add, so the test removes it itself.
        EngineObject.DestroyImmediate(copy.gameObject);
    }

    [Fact]
    public void Fewer_places_drop_the_youngest_and_places_that_are_not_there_take_nothing()
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        for (int i = 0; i < 10; i++) system.Simulate(0.1f, false, i == 0, false);
        // The store keeps the oldest first, so entry 0 tells which end was cut: it must still be
        // the same particle, only 0.01 s older.
        float oldest = system.Store.Living[0].Age;
        system.main.maxParticles = 2;
        system.Simulate(0.01f, false, false, false);
        Assert.Equal((2, oldest + 0.01f), (system.particleCount, system.Store.Living[0].Age));

        // Both lists are empty, so index 0 does not exist yet; setting it must neither add an
        // entry nor throw.
        system.collision.SetPlane(0, system.transform);
        system.trigger.SetCollider(0, system);
        Assert.Equal((0, 0), (system.collision.planeCount, system.trigger.colliderCount));
    }

    /// <summary>An update can bring any numbers.</summary>
    [Fact]
    public void A_system_without_an_end_fills_neither_the_memory_nor_the_frame()
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.main.startLifetime, system.main.maxParticles, system.emission.rateOverTime) = (1e9f, int.MaxValue, 1e9f);
        for (int i = 0; i < 3; i++) system.Simulate(0.1f, false, i == 0, false);
        // The settings allow about two billion particles and ask for a hundred million per step,
        // so a ceiling of the engine itself has to hold the count in this range.
        Assert.InRange(system.particleCount, 50_000, 200_000);
    }

    /// <summary>A glow that is a single particle, which the next one follows.</summary>
    [Fact]
    public void What_dies_makes_room_for_what_is_born_in_the_same_step()
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.main.duration, system.main.startLifetime, system.main.maxParticles, system.emission.rateOverTime) = (0.5f, 0.5f, 1, 0);
        system.emission.SetBursts([new ParticleBurst(0, 1)]);
        for (int i = 0; i < 20; i++)
        {
            // Steps of 0.15 do not meet the round of 0.5: the fourth runs from 0.45 to 0.6, and in
            // it the old particle dies and the next is born. If births came before the place was
            // free, none would be left.
            system.Simulate(0.15f, false, i == 0, false);
            Assert.Equal(1, system.particleCount);
        }
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Particles_in_the_world_take_over_a_share_of_their_emitters_speed(int mode)
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.main.startSpeed, system.main.simulationSpace, system.shape.enabled) = (0, ParticleSpace.World, false);
        (system.inheritVelocity.enabled, system.inheritVelocity.mode, system.inheritVelocity.curve) = (true, mode, 0.5f);
        for (int i = 0; i < 11; i++)
        {
            // One unit per step of 0.1 s is 10 units per second. The speed never changes, so both
            // modes must lead to the same place.
            system.transform.position = Vector3.right * i;
            system.Simulate(0.1f, false, i == 0, false);
        }
        // The second particle was born at 1, a second before the end, with half of 10 units per second.
        Assert.Equal(1 + 0.9f * 5, system.Store.Living[1].Position.x, 0.6f);
    }

    sealed class FailingListener : Behaviour
    {
        void OnParticleSystemStopped() => throw new InvalidOperationException("not today");
    }

    [Fact]
    public void A_listener_that_fails_at_the_end_of_one_system_costs_the_next_no_step()
    {
        using var stage = new Stage();
        ParticleSystem ending = Add(stage), next = Add(stage);
        (ending.main.loop, ending.main.duration, ending.main.stopAction) = (false, 0.01f, ParticleStopAction.Callback);
        // Without particles the system ends with its duration, within the single step below, and
        // calls the listener there.
        ending.emission.enabled = false;
        ending.gameObject.AddComponent<FailingListener>();
        TestHost.Get().Step(0.02);
        // The time of the second system proves that it was stepped although the callback of the
        // first threw.
        Assert.Equal((true, 0.02f), (ending.isStopped, next.time));
    }

    [Fact]
    public void A_system_that_is_stopped_without_living_particles_has_come_to_its_end()
    {
        using var stage = new Stage();
        ParticleSystem system = Add(stage);
        system.main.stopAction = ParticleStopAction.Disable;
        system.emission.enabled = false;
        TestHost.Get().Step(0.02);
        // There is nothing to wait for, so the stop action has to be carried out in this call and
        // not in a later step.
        system.Stop();
        Assert.Equal((true, false), (system.isStopped, system.gameObject.activeSelf));
    }

    sealed class Leaver : Behaviour
    {
        /// <summary>
        /// Changes the list of children while Stop of the parent is going through it.
        /// </summary>
        void OnParticleSystemStopped() => transform.SetParent(null);
    }

    [Fact]
    public void All_systems_below_are_stopped_also_when_those_before_them_leave()
    {
        using var stage = new Stage();
        ParticleSystem root = Add(stage);
        var below = new ParticleSystem[3];
        // The loop variable refers to the array's own element, so the assignment fills the array.
        foreach (ref ParticleSystem system in below.AsSpan())
        {
            // Without emission each system ends inside the Stop call, so its callback runs while
            // the others still wait their turn.
            system = Add(stage, static system => (system.main.stopAction, system.emission.enabled) = (ParticleStopAction.Callback, false));
            system.gameObject.AddComponent<Leaver>();
            system.transform.SetParent(root.transform);
        }
        // A walk by index over the living list would skip: when child 0 leaves, the second moves
        // to index 0 and the walk goes on at 1.
        root.Stop();
        Assert.All(below, static system => Assert.True(system.isStopped));
    }
}
