/*
 * Checks how objects end: when queued destruction takes effect, in which order callbacks come, and
 * what a callback may do to a tree that is being destroyed. The recording components append to
 * Recorder's static log, and the tests compare the whole log as one text, so order and absence
 * count as much as presence. Each test therefore starts from an emptied log and removes the
 * objects it made.
 */
using System;
using System.Collections.Generic;

namespace Engine.Tests.Objects;

public sealed class DestructionTests
{
    readonly HeadlessHost _host = TestHost.Get();

    public DestructionTests() => Recorder.Take();

    [Fact]
    public void Destroyed_objects_equal_null_but_stay_findable_as_keys()
    {
        var queued = new GameObject("queued");
        var now = new GameObject("now");
        Transform place = now.transform;
        var map = new Dictionary<EngineObject, int> { [queued] = 1, [place] = 2 };
        // The camera makes the watcher hear OnPreCull. Its Update queues the target, which is
        // still live in LateUpdate and dead by the time of drawing, so the queue is worked off in
        // between.
        var watcher = new GameObject("watcher", typeof(Camera)).AddComponent<Watcher>();
        watcher.Target = queued;

        _host.Step(0.0001);
        Assert.Equal("Watcher.late:live Watcher.drawn:dead", Recorder.Take());

        EngineObject.DestroyImmediate(now);
        // Typed as object, the comparison can only go through the overridden Equals; the ==
        // operators beside it are chosen at compile time.
        object hidden = place!;
        Assert.Equal((true, true, true), (queued == null, place == null, hidden.Equals(null)));
        // A destroyed object equals null and still itself. Together with an unchanged hash this
        // keeps it usable as a dictionary key.
        Assert.True(hidden!.Equals(hidden));
        Assert.Equal((1, 2, "now"), (map[queued!], map[place!], now.name));
        Assert.Null(now.GetComponent<Transform>());
        EngineObject.DestroyImmediate(watcher.gameObject);
    }

    [Fact]
    public void All_of_a_tree_is_disabled_first_and_reads_as_live_until_its_last_callback()
    {
        GameObject root = Tree("root", "child");
        // Runs inside the root's OnDestroy, when the child is already disabled but not ended, so
        // the tree must still be readable.
        root.GetComponent<Part>()!.OnEnd = part => Recorder.Log.Add($"{part.gameObject != null}:{part.transform.childCount}:{part.transform.GetChild(0).name}");
        EngineObject.DestroyImmediate(root);
        Assert.Equal("off:root off:child end:root True:1:child end:child", Recorder.Take());
    }

    [Fact]
    public void A_parent_may_end_move_and_switch_its_children_while_it_is_destroyed()
    {
        GameObject root = Tree("pool", "a", "b", "saved", "c");
        Transform all = root.transform;
        GameObject saved = all.GetChild(2).gameObject, a = all.GetChild(0).gameObject;
        // The children a, b, saved, c become c, a, b, saved, and then saved leaves and is enabled
        // at the root. Once a has ended, c and b remain, which explains the count of 2 and the
        // order of the last two entries.
        root.GetComponent<Part>()!.OnEnd = _ =>
        {
            all.GetChild(3).SetSiblingIndex(0);
            saved.transform.SetParent(null);
            EngineObject.DestroyImmediate(a);
            Recorder.Log.Add($"a:{(a == null ? "dead" : "live")}:{all.childCount}");
            // Destroying or switching the object that is already ending must add no entry to the
            // log.
            EngineObject.DestroyImmediate(root);
            root.SetActive(false);
            root.SetActive(true);
        };
        EngineObject.DestroyImmediate(root);
        Assert.Equal("off:pool off:a off:b off:saved off:c end:pool on:saved end:a a:dead:2 end:c end:b", Recorder.Take());
        Assert.True(saved.activeInHierarchy);
        EngineObject.DestroyImmediate(saved);
    }

    [Fact]
    public void Components_that_others_require_go_last_and_not_alone()
    {
        var owner = new GameObject("owner");
        owner.AddComponent<Mover>();
        Wheel wheel = owner.GetComponent<Wheel>()!;
        // Mover requires Wheel and brought it along, so Wheel alone is refused and stays alive.
        EngineObject.DestroyImmediate(wheel);
        Assert.True(wheel);

        // Wheel is queued first on purpose: the flush must still end Mover before the component it
        // needs.
        EngineObject.Destroy(wheel);
        EngineObject.Destroy(owner.GetComponent<Mover>());
        Destruction.Flush();
        Assert.Equal("Mover.end Wheel.end", Recorder.Take());

        owner.AddComponent<Mover>();
        EngineObject.DestroyImmediate(owner);
        Assert.Equal("Mover.end Wheel.end", Recorder.Take());
    }

    [Fact]
    public void A_component_may_destroy_itself_or_copy_itself_without_end_while_it_wakes()
    {
        var owner = new GameObject("owner");
        // AddComponent hands back a component that ended during its own Awake, so it compares
        // equal to null.
        Assert.True(owner.AddComponent<Suicide>() == null);
        Assert.Equal("Suicide.Awake Suicide.end", Recorder.Take());
        EngineObject.DestroyImmediate(owner);

        // Ends at the limit of the stack, as one logged failure.
        EngineObject.DestroyImmediate(new GameObject("first", typeof(Breeder)));
        // Every Awake copies its object, and the copy wakes inside that call, so the calls nest
        // until the engine stops them. The exact depth depends on the stack, hence the wide range.
        Assert.InRange(Breeder.Count, 100, 1_000_000);
        foreach (Breeder breeder in EngineObject.FindObjectsOfType<Breeder>()) EngineObject.DestroyImmediate(breeder.gameObject);
    }

    /// <summary>
    /// Builds a root with one level of children, each with a Part. The log is emptied last, because
    /// making the parts has already written "on:" entries.
    /// </summary>
    static GameObject Tree(string root, params string[] children)
    {
        var top = new GameObject(root, typeof(Part));
        foreach (string name in children) new GameObject(name, typeof(Part)).transform.SetParent(top.transform);
        Recorder.Take();
        return top;
    }

    sealed class Part : Recorder
    {
        /// <summary>
        /// Called after the "end:" entry is written, so whatever it logs or destroys appears behind
        /// that entry.
        /// </summary>
        internal Action<Part>? OnEnd;

        void OnEnable() => Log.Add($"on:{name}");
        void OnDisable() => Log.Add($"off:{name}");

        void OnDestroy()
        {
            Log.Add($"end:{name}");
            OnEnd?.Invoke(this);
        }
    }

    sealed class Watcher : Recorder
    {
        internal GameObject? Target;

        void Update() => Destroy(Target);
        void LateUpdate() => Note($"late:{(Target == null ? "dead" : "live")}");
        void OnPreCull() => Note($"drawn:{(Target == null ? "dead" : "live")}");
    }

    sealed class Wheel : Recorder
    {
        void OnDestroy() => Note("end");
    }

    [Requires(typeof(Wheel))]
    sealed class Mover : Recorder
    {
        void OnDestroy() => Note("end");
    }

    sealed class Suicide : Recorder
    {
        void Awake()
        {
            Note("Awake");
            DestroyImmediate(this);
        }

        void OnDestroy() => Note("end");
    }

    sealed class Breeder : Behaviour
    {
        internal static int Count;

        void Awake()
        {
            Count++;
            Instantiate(gameObject);
        }
    }
}
