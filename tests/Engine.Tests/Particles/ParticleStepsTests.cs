/*
 * Runs random steps on a real particle system and on Model, a plain restatement of the rules in
 * whole ticks, and compares both after each step. A check takes the living particles as pairs of
 * age and place, then the playing, paused and emitting states. Do applies a step to both sides, so
 * a new Act needs a case there, a rule in the model and a wider range in the random pick. A second
 * system, the parent, exists only to set off the first as its sub emitter.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>Random use of a particle system, against a model that goes tick by tick.</summary>
public class ParticleStepsTests
{
    enum Act { Run, Play, Stop, Pause, Clear, Switch, SetOff }

    readonly record struct Step(Act Act, int Ticks)
    {
        /// <summary>
        /// Shows the ticks only for Run, the one act that uses them.
        /// </summary>
        public override string ToString() => Act == Act.Run ? $"Run {Ticks}" : $"{Act}";
    }

    /// <summary>
    /// A power of two, so that whole numbers of ticks add up in float without rounding.
    /// </summary>
    const float Tick = 1 / 64f;
    /// <summary>
    /// All but Elsewhere are in ticks. A life of 15 outlasts a round of 12, so particles of two
    /// rounds can live side by side. Elsewhere is the x where the parent stands and marks what was
    /// born there; the system's own particles are born at 0.
    /// </summary>
    const int Delay = 2, Duration = 12, Lifetime = 15, Elsewhere = 100;

    static readonly (int Time, int Count)[] s_bursts = [(0, 3), (7, 2)];

    /// <summary>What is known of each particle is its age in ticks and the place of its birth.</summary>
    sealed class Model(bool loops)
    {
        internal readonly List<(int Age, int Place)> Living = [];
        /// <summary>
        /// A system plays from the moment it is added, so the model starts in that state too.
        /// </summary>
        internal bool IsOn = true, IsPlaying = true, IsPaused, IsEnding;
        int _delay = Delay, _time;

        /// <summary>
        /// A stopped system can still be playing while its last particles live, but it emits no
        /// more.
        /// </summary>
        internal bool IsEmitting => IsPlaying && !IsEnding && (loops || _time < Duration);

        internal void Start() => (IsPlaying, IsPaused, IsEnding, _delay, _time) = (true, false, false, Delay, 0);

        /// <summary>
        /// Without living particles a stop is the end at once; otherwise Run ends it when the last
        /// one has died.
        /// </summary>
        internal void Stop() => (IsEnding, IsPaused, IsPlaying) = (true, false, Living.Count > 0);

        internal void SetOff()
        {
            // An object that is switched off takes no particles from the parent.
            if (!IsOn) return;
            if (!IsPlaying && !IsPaused)
            {
                Start();
                // A system that was at rest runs only for the particles it was handed: it plays,
                // but its own bursts stay silent.
                IsEnding = true;
            }
            // Being set off gives both bursts at once, 3 + 2 = 5 particles, whatever their times.
            foreach (var (_, count) in s_bursts) Living.AddRange(Enumerable.Repeat((0, Elsewhere), count));
        }

        internal void Run(int ticks)
        {
            if (!IsPlaying) return;
            for (int i = 0; i < ticks; i++)
            {
                // A tick spent on the delay emits nothing, so with a delay of 2 the first burst
                // comes in the third tick.
                if (_delay > 0) _delay--;
                else if (IsEmitting)
                {
                    foreach (var (time, count) in s_bursts) Living.AddRange(Enumerable.Repeat((0, 0), time == _time ? count : 0));
                    if (++_time == Duration && loops) _time = 0;
                }
                // What was born in this tick ages with it, so after the tick a new particle has
                // age 1.
                for (int at = 0; at < Living.Count; at++) Living[at] = (Living[at].Age + 1, Living[at].Place);
            }
            // Removing once after the loop is enough, since nothing in it depends on how many
            // live.
            Living.RemoveAll(static particle => particle.Age >= Lifetime);
            if (Living.Count == 0 && (IsEnding || (!loops && _time == Duration))) IsPlaying = false;
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Systems_play_pause_end_and_are_set_off_as_told(bool loops)
    {
        using var stage = new Stage();
        RandomSteps.Check(80, 50, static random =>
        {
            // Half of them run.
            int pick = random.Next(-6, 7);
            // Of the 13 picks from -6 to 6, the seven up to 0 become Run and the others name one
            // act each. The ticks lie between 1 and 11.
            return new Step((Act)Math.Max(pick, 0), random.Next(1, 12));
        }, Play);

        string? Play(IReadOnlyList<Step> steps)
        {
            // The parent has one particle at time 0 and the system no burst yet; its real ones are
            // set below.
            ParticleSystem system = Add(stage, (0, 0)), parent = Add(stage, (0, 1));
            system.main.loop = loops;
            system.main.startDelay = Delay * Tick;
            system.emission.SetBursts(Array.ConvertAll(s_bursts, static burst => new ParticleBurst(burst.Time * Tick, burst.Count)));
            parent.transform.position = Vector3.right * Elsewhere;
            parent.subEmitters.enabled = true;
            parent.subEmitters.AddSubEmitter(new ParticleSubEmitter { system = system, emitProbability = 1 });
            var model = new Model(loops);
            foreach (Step step in steps)
            {
                Do(step, system, parent, model);
                (int, int)[] living = Array.ConvertAll(
                    system.Store.Living.ToArray(), static particle => ((int)MathF.Round(particle.Age / Tick), (int)particle.Position.x));
                // Both sides are sorted, so the order in the store plays no part here. A returned
                // text reports the failure, null a full agreement.
                if (!living.Order().SequenceEqual(model.Living.Order())) return $"{string.Join(' ', living)} instead of {string.Join(' ', model.Living)}";
                var (state, expected) = ((system.isPlaying, system.isPaused, system.isEmitting), (model.IsPlaying, model.IsPaused, model.IsEmitting));
                if (state != expected) return $"playing, paused, emitting: {state} instead of {expected}";
            }
            return null;
        }
    }

    static ParticleSystem Add(Stage stage, (int Time, int Count) burst)
    {
        var system = stage.Add<ParticleSystem>();
        (system.main.duration, system.main.startLifetime, system.main.startSpeed) = (Duration * Tick, Lifetime * Tick, 0);
        (system.shape.enabled, system.emission.rateOverTime) = (false, 0);
        system.emission.SetBursts([new ParticleBurst(burst.Time, burst.Count)]);
        return system;
    }

    static void Do(Step step, ParticleSystem system, ParticleSystem parent, Model model)
    {
        switch (step.Act)
        {
            case Act.Run:
                system.Advance(step.Ticks * Tick);
                model.Run(step.Ticks);
                break;
            case Act.Play:
                system.Play();
                // Play resumes a paused system where it was, starts one anew that no longer emits,
                // and changes nothing for one that emits or is switched off. A new start keeps the
                // living particles.
                if (model.IsPaused) (model.IsPlaying, model.IsPaused) = (true, false);
                else if (model.IsOn && !model.IsEmitting) model.Start();
                break;
            case Act.Stop:
                system.Stop();
                model.Stop();
                break;
            case Act.Pause:
                system.Pause();
                if (model.IsPlaying) (model.IsPlaying, model.IsPaused) = (false, true);
                break;
            case Act.Clear:
                system.Clear();
                // Clearing takes the particles only; clock and state stay as they are.
                model.Living.Clear();
                break;
            case Act.Switch:
                // The argument flips IsOn, and the lines below rely on the new value. Start sets
                // IsPlaying to true, so it is corrected afterwards.
                system.gameObject.SetActive(model.IsOn = !model.IsOn);
                model.Living.Clear();
                model.Start();
                model.IsPlaying = model.IsOn;
                break;
            case Act.SetOff:
                // Simulate starts the parent anew each time, so its burst at 0 bears one particle,
                // which sets off the system.
                parent.Simulate(Tick);
                model.SetOff();
                break;
        }
    }
}
