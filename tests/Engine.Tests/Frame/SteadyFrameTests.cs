using System;
using System.Collections;

namespace Engine.Tests;

public class SteadyFrameTests
{
    sealed class Mover : Behaviour
    {
        IEnumerator Start()
        {
            while (true) yield return null;
        }

        void Update() => transform.localPosition += new Vector3(0, 0, Time.deltaTime);
        void Tick() { }
        void OnEnable() => InvokeRepeating("Tick", 0, 0.1f);
    }

    [Fact]
    public void It_allocates_nothing()
    {
        var host = TestHost.Get();
        var root = new GameObject("steady");
        for (int i = 0; i < 20; i++) root.AddComponent<Mover>();
        Run(100);

        long before = GC.GetAllocatedBytesForCurrentThread();
        Run(600);
        long allocated = GC.GetAllocatedBytesForCurrentThread() - before;

        EngineObject.DestroyImmediate(root);
        Assert.Equal(0, allocated);

        void Run(int frames)
        {
            for (int i = 0; i < frames; i++) host.Step(1 / 60.0);
        }
    }
}
