/*
 * Checks when and in what order components get Awake, OnEnable and OnDisable. They log each
 * callback through Note under the name of their own class, so B, which only inherits from A,
 * appears as B.Awake. Each test starts with a new active object and an emptied log, and compares
 * what Recorder.Take returns.
 */
using System;

namespace Engine.Tests.Objects;

public sealed class WakeTests : IDisposable
{
    readonly GameObject _object = new("Object");

    public WakeTests() => Recorder.Take();

    public void Dispose() => EngineObject.DestroyImmediate(_object);

    [Fact]
    public void Components_wake_inside_the_add_or_at_the_first_activation()
    {
        _object.AddComponent<A>();
        Assert.Equal("A.Awake A.OnEnable", Recorder.Take());

        _object.SetActive(false);
        // Drops the A.OnDisable that the line before caused.
        Recorder.Take();
        _object.AddComponent<B>();
        Assert.Equal("", Recorder.Take());

        _object.SetActive(true);
        _object.SetActive(false);
        _object.SetActive(true);
        // Awake comes once in a lifetime: A had its own in the add, B gets its at the first
        // activation, directly before its OnEnable and after A is enabled.
        Assert.Equal("A.OnEnable B.Awake B.OnEnable A.OnDisable B.OnDisable A.OnEnable B.OnEnable", Recorder.Take());
    }

    [Fact]
    public void A_component_may_switch_its_object_off_and_on_while_it_wakes()
    {
        _object.SetActive(false);
        _object.AddComponent<Binder>();
        _object.AddComponent<C>();
        _object.SetActive(true);
        // The inner SetActive(true) wakes C and B while Binder is still in its Awake, and the
        // outer one does not wake them again. Binder was not enabled yet, so switching off logs no
        // Binder.OnDisable.
        Assert.Equal("Binder.Awake C.Awake C.OnEnable B.Awake B.OnEnable Binder.OnEnable", Recorder.Take());
    }

    [Fact]
    public void The_most_derived_callback_of_a_name_runs_alone()
    {
        _object.AddComponent<Hider>();
        Assert.Equal("Hider.Awake:own Hider.OnEnable", Recorder.Take());
    }

    [Fact]
    public void Several_wake_by_execution_order_then_parents_first()
    {
        var child = new GameObject("child");
        child.transform.SetParent(_object.transform);
        _object.SetActive(false);
        child.AddComponent<Early>();
        child.AddComponent<C>();
        _object.AddComponent<B>();
        _object.SetActive(true);
        // Early has order -1 and goes first although it sits on the child. B and C share the
        // default order, so the parent's B precedes the child's C, which was added earlier.
        Assert.Equal("Early.Awake Early.OnEnable B.Awake B.OnEnable C.Awake C.OnEnable", Recorder.Take());
    }

    class A : Recorder
    {
        void Awake() => Note("Awake");
        void OnEnable() => Note("OnEnable");
        void OnDisable() => Note("OnDisable");
    }

    sealed class B : A;
    sealed class C : A;

    [ExecutionOrder(-1)] sealed class Early : A;

    sealed class Hider : A
    {
        void Awake() => Note("Awake:own");
        /// <summary>
        /// With its parameter this is no callback, so the OnEnable of A still runs and logs
        /// Hider.OnEnable.
        /// </summary>
        void OnEnable(int unrelated) => Note($"{unrelated}");
    }

    sealed class Binder : Recorder
    {
        void Awake()
        {
            Note("Awake");
            gameObject.SetActive(false);
            gameObject.AddComponent<B>();
            gameObject.SetActive(true);
        }

        void OnEnable() => Note("OnEnable");
        void OnDisable() => Note("OnDisable");
    }
}
