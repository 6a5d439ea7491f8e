/*
 * Compares a frame update of 10,000 engine components with a loop of virtual calls over 10,000
 * plain objects. Both sides add or subtract 1 in a float field, so the difference lies in how the
 * Update methods are reached.
 */
using BenchmarkDotNet.Attributes;
using Engine;

namespace Bench;

/// <summary>One update of 10,000 components of two classes, against a loop of virtual calls that does the same work.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Components
{
    const int Count = 10_000;

    readonly Plain[] _plain = new Plain[Count];
    GameObject _root = null!;

    [GlobalSetup]
    public void Setup()
    {
        _root = new GameObject("root");
        // Even places get the class that counts up, odd ones the class that counts down: 5,000 of
        // each, in turns, on both sides.
        for (int i = 0; i < Count; i++)
        {
            new GameObject("part", i % 2 == 0 ? typeof(Up) : typeof(Down)).transform.SetParent(_root.transform);
            _plain[i] = i % 2 == 0 ? new PlainUp() : new PlainDown();
        }
        // Deals with the starts of the new components here, so that they do not fall into the
        // first measured update.
        LifeCycle.RunStarts();
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_root);

    [Benchmark(Baseline = true, Description = "virtual calls")]
    public void VirtualCalls()
    {
        foreach (Plain plain in _plain) plain.Update();
    }

    [Benchmark(Description = "components")]
    public void Update()
    {
        LifeCycle.RunStarts();
        LifeCycle.RunUpdate();
    }

    abstract class Plain
    {
        protected float Height;

        internal abstract void Update();
    }

    sealed class PlainUp : Plain
    {
        internal override void Update() => Height += 1;
    }

    sealed class PlainDown : Plain
    {
        internal override void Update() => Height -= 1;
    }

    sealed class Up : Behaviour
    {
        float _height;

        /// <summary>
        /// Private and not an override: it is reached through LifeCycle.RunUpdate, not by a call in
        /// this class.
        /// </summary>
        void Update() => _height += 1;
    }

    sealed class Down : Behaviour
    {
        float _height;

        void Update() => _height -= 1;
    }
}
