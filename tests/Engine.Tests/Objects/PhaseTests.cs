/*
 * Checks in which order the phases of a frame call the components, and what happens when
 * components are made, switched or destroyed in the middle of a phase. The components write their
 * calls to the static log of Recorder; Frame runs one short step and returns what was written, so
 * a test compares one line of text per frame. The last test calls the phases directly instead, to
 * measure their allocations.
 */
using System;

namespace Engine.Tests.Objects;

public sealed class PhaseTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _object = new("Object");

    /// <summary>
    /// Runs after the field initialisers and drops whatever earlier tests left in the log.
    /// </summary>
    public PhaseTests() => Recorder.Take();

    public void Dispose() => EngineObject.DestroyImmediate(_object);

    // Shorter than a fixed step, which would only clutter the record.
    string Frame()
    {
        _host.Step(0.0001);
        return Recorder.Take();
    }

    [Fact]
    public void What_update_creates_starts_and_gets_late_update_in_the_same_frame()
    {
        // Child is made while the updates are running, so it misses Update in that frame but still
        // gets Start and LateUpdate. Make is cleared after its first use, so the second frame adds
        // no other Child.
        _object.AddComponent<Maker>().Make = () => _object.AddComponent<Child>();
        Assert.Equal("Maker.Update Child.Start Child.LateUpdate", Frame());
        Assert.Equal("Maker.Update Child.Update Child.LateUpdate", Frame());
    }

    [Fact]
    public void Callbacks_follow_execution_order_and_the_order_of_enabling()
    {
        // Added in the order 5, -5, 0, -5, but called from the lowest number to the highest, so
        // the sequence of adding decides only between the two of type Early.
        _object.AddComponent<Late>();
        Early disabled = _object.AddComponent<Early>();
        _object.AddComponent<Child>();
        _object.AddComponent<Early>();
        // The first frame is not compared; it lets the starts pass.
        Frame();
        Assert.Equal("Early.Update Early.Update Child.Update Late.Update Child.LateUpdate", Frame());

        // Switched off by an earlier callback of the phase, and on again for the next one.
        disabled.Then = () =>
        {
            _object.GetComponent<Child>()!.enabled = false;
            _object.GetComponent<Child>()!.enabled = true;
            _object.GetComponent<Late>()!.enabled = false;
        };
        // Child loses its turn in this Update phase although it is switched on again, and is back
        // for LateUpdate. The other Early, which nobody touched, keeps its turn.
        Assert.Equal("Early.Update Early.Update Child.LateUpdate", Frame());
    }

    [Fact]
    public void A_failing_callback_stops_nothing_else()
    {
        string logged = "";
        void Listen(string message, string stack, LogType type) => logged += $"{type}: {message}";
        Application.logMessageReceived += Listen;
        Early failing = _object.AddComponent<Early>();
        failing.Then = () =>
        {
            // Destroyed before it throws, so the report has to name the object of a component that
            // no longer exists.
            EngineObject.DestroyImmediate(failing);
            throw new InvalidOperationException("oops");
        };
        _object.AddComponent<Early>();
        _object.AddComponent<Late>();
        Assert.Equal("Early.Update Early.Update Late.Update", Frame());
        Application.logMessageReceived -= Listen;
        Assert.StartsWith("Exception: InvalidOperationException: oops", logged);
        Assert.EndsWith("Early.Update of /Object", logged);
    }

    [Fact]
    public void Components_that_switch_themselves_off_and_on_allocate_nothing()
    {
        for (int i = 0; i < 100; i++) new GameObject("part", typeof(Toggler)).transform.SetParent(_object.transform);
        // Running in first lets lists reach their size and methods be compiled, so that neither
        // counts in the measurement.
        for (int i = 0; i < 50; i++) RunPhases();
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 50; i++) RunPhases();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);

        // Starts run again between the two updates, so that what Update creates is started before
        // LateUpdate. Calling the phases directly keeps the rest of a host step out of the
        // measurement.
        static void RunPhases()
        {
            LifeCycle.RunStarts();
            LifeCycle.RunUpdate();
            LifeCycle.RunStarts();
            LifeCycle.RunLateUpdate();
            Destruction.Flush();
        }
    }

    sealed class Maker : Recorder
    {
        internal Action? Make;

        void Update()
        {
            Note("Update");
            Make?.Invoke();
            Make = null;
        }
    }

    sealed class Child : Recorder
    {
        void Start() => Note("Start");
        void Update() => Note("Update");
        void LateUpdate() => Note("LateUpdate");
    }

    /// <summary>
    /// Below the 0 that a type without the attribute counts as, so it comes before Child; Late with
    /// 5 comes after it.
    /// </summary>
    [ExecutionOrder(-5)]
    sealed class Early : Recorder
    {
        internal Action? Then;

        void Update()
        {
            Note("Update");
            Then?.Invoke();
        }
    }

    [ExecutionOrder(5)]
    sealed class Late : Recorder
    {
        void Update() => Note("Update");
    }

    /// <summary>
    /// Switches itself off in Update and back on from within OnDisable, so each round goes through
    /// both changes and the component is still enabled for LateUpdate.
    /// </summary>
    sealed class Toggler : Behaviour
    {
        void Update() => enabled = false;
        void OnDisable() => enabled = true;
        void LateUpdate() => transform.localPosition += Vector3.up;
    }
}
