/*
 * Compares building a tree of objects in code with instantiating a finished template of the same
 * shape. Both results go through End, so destroying the tree and running the pending starts costs
 * time on both sides, and nothing piles up from call to call.
 */
using System.Collections.Generic;
using BenchmarkDotNet.Attributes;
using Engine;

namespace Bench;

/// <summary>Copying a template of 20 objects with 40 components.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Clones
{
    GameObject _template = null!;

    [GlobalSetup]
    public void Setup() => _template = Build();

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_template);

    [Benchmark(Baseline = true, Description = "built by code")]
    public void Code() => End(Build());

    [Benchmark(Description = "copied")]
    public void Copy() => End(EngineObject.Instantiate(_template));

    /// <summary>
    /// The root is itself the first of the 20 objects and the other 19 hang below it. Each gets a
    /// Mover and a Label, which makes 40 components.
    /// </summary>
    static GameObject Build()
    {
        var root = new GameObject("template");
        for (int i = 0; i < 20; i++)
        {
            GameObject part = i == 0 ? root : new GameObject("part");
            if (i > 0) part.transform.SetParent(root.transform, keepWorld: false);
            // Points back into the same tree, on the root even to itself.
            part.AddComponent<Mover>().Target = root.transform;
            part.AddComponent<Label>();
        }
        return root;
    }

    static void End(GameObject root)
    {
        EngineObject.DestroyImmediate(root);
        // What was enabled is kept until the next phase of the frame.
        LifeCycle.RunStarts();
    }

    /// <summary>
    /// Together with Label this covers several kinds of field: a reference, structs, numbers, a
    /// string and a list.
    /// </summary>
    sealed class Mover : Behaviour
    {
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
