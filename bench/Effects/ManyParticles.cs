/*
 * Times one step of 1/60 second for 10,000 falling particles, once through ParticleSystem.Simulate
 * and once through a loop over three arrays. Setup fills the system with a single burst before
 * anything is measured. Both sides carry their state on from call to call, so ages and distances
 * keep growing during a run.
 */
using BenchmarkDotNet.Attributes;
using Engine;

namespace Bench;

/// <summary>One frame of 10,000 particles that fall and grow older, against a plain loop over arrays that does the same.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class ManyParticles
{
    const int Count = 10_000;
    /// <summary>
    /// At 1/60 second a step, a particle needs about 60 million steps to reach this age, so the
    /// system keeps its 10,000 during a run.
    /// </summary>
    const float Step = 1 / 60f, LifeTime = 1e6f;

    readonly Vector3[] _places = new Vector3[Count], _speeds = new Vector3[Count];
    readonly float[] _ages = new float[Count];
    ParticleSystem _system = null!;

    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        MainThread.Bind();
        var random = new RandomStream(1);
        for (int i = 0; i < Count; i++) _speeds[i] = new Vector3(random.Range(-1f, 1f), random.Range(0f, 4f), random.Range(-1f, 1f));
        _system = new GameObject("Particles").AddComponent<ParticleSystem>();
        _system.main.maxParticles = Count;
        _system.main.startLifetime = LifeTime;
        _system.main.gravityModifier = 1;
        _system.main.simulationSpace = ParticleSpace.World;
        _system.main.loop = false;
        _system.emission.SetBursts([new ParticleBurst(0, Count)]);
        // Passes true as third argument, while the measured call passes false and goes on from the
        // state left here.
        _system.Simulate(Step, false, true, false);
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_system.gameObject);

    [Benchmark(Baseline = true, Description = "plain loop")]
    public void PlainLoop()
    {
        for (int i = 0; i < Count; i++)
        {
            _ages[i] += Step;
            _speeds[i].y -= 9.81f * Step;
            _places[i] += _speeds[i] * Step;
        }
    }

    [Benchmark(Description = "particle system")]
    public void Particles() => _system.Simulate(Step, false, false, false);
}
