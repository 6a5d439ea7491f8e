/*
 * Builds one template hierarchy and times instantiating it, destroying the copy and running the
 * pending starts, so that nothing enabled piles up between runs. Mover and Label give the copy
 * references, plain values and a list to carry over.
 */
using System.Collections.Generic;
using BenchmarkDotNet.Attributes;
using Engine;

/// <summary>Copying a template of 20 objects with 40 components.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Clones
{
    GameObject _template = null!;

    [GlobalSetup]
    public void Setup()
    {
        _template = new GameObject("template");
        for (int i = 0; i < 20; i++)
        {
            // The first turn uses the root itself, so 20 turns make the root and 19 children, each
            // with two components.
            GameObject part = i == 0 ? _template : new GameObject("part");
            if (i > 0) part.transform.SetParent(_template.transform);
            part.AddComponent<Mover>().Target = _template.transform;
            part.AddComponent<Label>();
        }
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_template);

    [Benchmark(Description = "copy, wake, destroy")]
    public void Copy()
    {
        EngineObject.DestroyImmediate(EngineObject.Instantiate(_template));
        // Between two phases of a frame the engine keeps what was enabled.
        LifeCycle.RunStarts();
    }

    sealed class Mover : Behaviour
    {
        /// <summary>
        /// Set to the template's root, so each part holds a reference into the hierarchy being
        /// copied.
        /// </summary>
        public Transform? Target;
        public Vector3 Speed = new(1, 2, 3);
        public float Delay = 0.5f;
        public bool Loop;

        void Update() => transform.localPosition += Speed;
    }

    sealed class Label : Behaviour
    {
        public string Text = "label";
        public int Size = 12;
        public Color Tint;
        public List<int> Marks = [1, 2, 3];

        void Awake() => Size++;
    }
}
