/*
 * Follows singletons of two kinds from their first use to their end, together with the root object
 * and the delayed calls it runs. Reading sharedInstance finds or creates a Service, while TryGet
 * and valid only look. Instances and s_log are static and outlive a test, so the constructor
 * clears the log, and a test that leaves a Service behind would break the first assertion of
 * another.
 */
using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using Engine;

namespace Morvek.Base.Tests;

public class SingletonTests
{
    static readonly List<string> s_log = [];

    sealed class Service : BehaviourSingleton<Service>
    {
        protected override void OnInitialize() => s_log.Add($"{name} starts");
        protected override void OnUninitialize() => s_log.Add("ends");
    }

    sealed class Plain : Singleton<Plain>
    {
        protected override void OnInitialize() => throw new InvalidOperationException();
        protected override void OnUninitialize() => s_log.Add("plain ends");
    }

    public SingletonTests()
    {
        TestHost.Get();
        s_log.Clear();
    }

    [Fact]
    public void One_instance_lives_below_the_root_and_a_second_never_starts()
    {
        Assert.False(Service.TryGet(out _));
        Service first = Service.sharedInstance!;
        Assert.Equal(("[Service]", Root.root), (first.name, first.transform.parent));
        var other = new GameObject("other");
        // The second component is gone from its object at once, and its OnInitialize wrote nothing
        // to the log.
        other.AddComponent<Service>();
        Assert.Null(other.GetComponent<Service>());
        Assert.Same(first, Service.sharedInstance);
        Assert.Equal(["[Service] starts"], s_log);

        BehaviourSingletonSaver.DeleteAll();
        Assert.False(Service.valid);
        Assert.Equal("ends", s_log[^1]);
        // Reading it after the deletion makes a new instance, which is why Destroy has to follow.
        Assert.NotSame(first, Service.sharedInstance);
        Service.Destroy();
        EngineObject.DestroyImmediate(other);
    }

    [Fact]
    public void A_singleton_of_a_scene_is_adopted_and_a_lost_root_made_anew()
    {
        var placed = new GameObject("placed").AddComponent<Service>();
        Assert.Same(placed, Service.sharedInstance);
        Service.Destroy();
        Transform root = Root.root!;
        Assert.Same(root, Root.root);
        EngineObject.DestroyImmediate(root.gameObject);
        Assert.Equal(Root.Name, Root.root!.name);
    }

    [Fact]
    public void One_of_the_first_scene_outlives_it_and_one_of_a_place_is_not_kept_in_memory()
    {
        var scene = new GameObject("scene");
        Service placed = new GameObject("placed").AddComponent<Service>();
        placed.transform.SetParent(scene.transform);
        // The component sits below scene at this point; KeepAll is what lets it survive when scene
        // is destroyed.
        BehaviourSingletonSaver.KeepAll();
        EngineObject.DestroyImmediate(scene);
        Assert.Same(placed, Service.sharedInstance);
        Service.Destroy();

        WeakReference gone = PlaceAndDestroy();
        GC.Collect();
        Assert.False(gone.IsAlive);
    }

    /// <summary>
    /// Kept out of line so that no local in the caller's frame still holds the object when the
    /// collector runs; only the weak reference comes back.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    static WeakReference PlaceAndDestroy()
    {
        var place = new GameObject("place");
        place.AddComponent<Service>();
        EngineObject.DestroyImmediate(place);
        return new WeakReference(place);
    }

    [Fact]
    public void A_plain_one_counts_as_started_after_a_failure_and_stays_gone()
    {
        // OnInitialize threw, yet the instance is there, and Destroy calls its OnUninitialize.
        // Unlike a Service, it is not made again by the next read.
        Assert.NotNull(Plain.sharedInstance);
        Plain.Destroy();
        Assert.Equal(["plain ends"], s_log);
        Assert.Null(Plain.sharedInstance);
    }

    [Fact]
    public void Calls_wait_for_their_time_and_can_be_cancelled()
    {
        // Even a delay of 0 waits for a step, as the empty log shows. Five steps of 0.1 reach 0.5,
        // past both 0.25 and 0.1, so "never" would be in the log if it had not been cancelled.
        Root.PostCall(s_log.Add, "now", 0);
        Root.PostCall(s_log.Add, "later", 0.25f);
        var cancelled = Root.PostCall(s_log.Add, "never", 0.1f);
        Assert.Empty(s_log);
        Assert.True(Root.coro!.KillCoroutine(cancelled));
        for (int i = 0; i < 5; i++) TestHost.Get().Step(0.1);
        Assert.Equal(["now", "later"], s_log);
    }
}
