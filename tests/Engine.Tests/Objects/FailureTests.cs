/*
 * Lets components and listeners throw wherever the engine calls them and checks that their
 * neighbours are still called. Faulty throws from its constructor, its callbacks and a routine,
 * while Witness beside it writes the callbacks it gets to the static log of Recorder. Listen
 * gathers the logged exceptions in _failures, whose last line names the method and the path of the
 * object. A test therefore compares two lists: what the neighbour noticed and which failures were
 * reported.
 */
using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests.Objects;

/// <summary>One component fails wherever it is called; the one after it must not notice.</summary>
public sealed class FailureTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly List<string> _failures = [];

    /// <summary>
    /// The log is static and may hold notes of earlier tests, so it is emptied first.
    /// </summary>
    public FailureTests()
    {
        Recorder.Take();
        Application.logMessageReceived += Listen;
    }

    public void Dispose()
    {
        // The event is static; without this the listener would outlive the test.
        Application.logMessageReceived -= Listen;
        foreach (Faulty left in EngineObject.FindObjectsOfType<Faulty>()) EngineObject.DestroyImmediate(left.transform.root.gameObject);
    }

    void Listen(string message, string stack, LogType type)
    {
        // The last line of a logged exception has the form "in type.method of /path"; only this
        // place is kept.
        if (type == LogType.Exception) _failures.Add(message.Split('\n')[^1]);
    }

    [Fact]
    public void A_component_that_always_fails_harms_no_other_and_each_failure_names_its_object()
    {
        var root = new GameObject("parent");
        var owner = new GameObject("owner");
        owner.transform.SetParent(root.transform);
        Faulty faulty = owner.AddComponent<Faulty>();
        owner.AddComponent<Witness>();
        // With a delay of 0 and a period of 100 seconds, Pulse is due just once in the step that
        // follows.
        faulty.InvokeRepeating("Pulse", 0, 100);
        _host.Step(0.02);
        // Two moves give two calls of OnParentChanged, the first with the path /owner and the
        // second with /parent/owner.
        owner.transform.SetParent(null);
        owner.transform.SetParent(root.transform);
        _host.SetPaused(true);
        _host.SetPaused(false);
        EngineObject.Instantiate(owner);
        EngineObject.DestroyImmediate(owner);

        // The Awake and OnEnable near the end come from the copy, which gets no Start because no
        // step follows. OnDisable and OnDestroy come from the original.
        Assert.Equal(
            "Awake OnEnable Start FixedUpdate Update LateUpdate OnGUI OnParentChanged OnParentChanged OnApplicationPause OnApplicationPause "
            + "OnBeforeSerialize OnAfterDeserialize Awake OnEnable OnDisable OnDestroy", Recorder.Take());
        // Cuts each failure down to method and path, such as "Awake of /parent/owner". Distinct
        // keeps the first of equal entries, which is why the two failures of OnApplicationPause
        // count once.
        string[] places = [.. _failures.Select(failure => failure.Replace($"in {typeof(Faulty).FullName}.", "")).Distinct()];
        // The routine comes before Update because it already fails while Update is starting it.
        // The copy is still called /owner when it is constructed and loaded, and /owner(Clone)
        // when it wakes.
        Assert.Equal(
            ["constructor of /parent/owner", "Awake of /parent/owner", "OnEnable of /parent/owner", "Start of /parent/owner", "FixedUpdate of /parent/owner",
             "routine of /parent/owner", "Update of /parent/owner", "Pulse of /parent/owner", "LateUpdate of /parent/owner", "OnGUI of /parent/owner",
             "OnParentChanged of /owner", "OnParentChanged of /parent/owner", "OnApplicationPause of /parent/owner", "constructor of /owner",
             "OnBeforeSerialize of /parent/owner", "OnAfterDeserialize of /owner", "Awake of /owner(Clone)", "OnEnable of /owner(Clone)",
             "OnDisable of /parent/owner", "OnDestroy of /parent/owner"], places);
    }

    [Fact]
    public void Failing_listeners_keep_no_other_from_hearing_and_are_named_when_they_are_components()
    {
        Witness witness = new GameObject("ear").AddComponent<Witness>();
        Recorder.Take();
        int heard = 0;
        // For each of the three events the failing listener is added before the one that counts,
        // so a failure that stopped the calls would lower heard.
        Application.lowMemory += witness.Fail;
        Application.lowMemory += Hear;
        SceneManager.sceneLoaded += witness.FailAtScene;
        SceneManager.sceneLoaded += HearScene;
        Application.RaiseLowMemory();
        SceneManager.LoadScene("Off", LoadSceneMode.Additive);
        var operation = new AsyncOperation();
        operation.completed += witness.FailAtEnd;
        operation.completed += _ => heard++;
        // The operation is completed by the step, and before the scene arrives, as the order of
        // the failures below shows.
        MainThread.Post(operation.Complete);
        _host.Step(0.0001);
        Application.lowMemory -= witness.Fail;
        Application.lowMemory -= Hear;
        SceneManager.sceneLoaded -= witness.FailAtScene;
        SceneManager.sceneLoaded -= HearScene;

        Assert.Equal(3, heard);
        // FailAtEnd and FailAtScene throw by way of Fail, but the report names the method that was
        // added as listener.
        Assert.Equal(["Fail", "FailAtEnd", "FailAtScene"],
            _failures.Select(failure => failure.Replace($"in {typeof(Witness).FullName}.", "").Replace(" of /ear", "")));
        EngineObject.DestroyImmediate(witness.gameObject);
        SceneManager.UnloadScene(SceneManager.GetSceneByName("Off"));

        void Hear() => heard++;
        void HearScene(Scene scene, LoadSceneMode mode) => heard++;
    }

    [Fact]
    public void A_component_that_ends_itself_inside_a_callback_keeps_none_from_being_called()
    {
        var owner = new GameObject("owner", typeof(Leaver), typeof(Leaver), typeof(Witness));
        Recorder.Take();
        // Gaining a child calls OnChildrenChanged on three components, two of which remove
        // themselves during the call. Neither the second Leaver nor Witness may be skipped as the
        // list shrinks.
        new GameObject("child").transform.SetParent(owner.transform);
        Assert.Equal("left left OnChildrenChanged", Recorder.Take());
        EngineObject.DestroyImmediate(owner);
    }

    sealed class Leaver : Recorder
    {
        void OnChildrenChanged()
        {
            Log.Add("left");
            DestroyImmediate(this);
        }
    }

    sealed class Faulty : Behaviour
    {
        public Faulty() => Fail();

        void Awake() => Fail();
        void OnEnable() => Fail();
        void Start() => Fail();
        void FixedUpdate() => Fail();

        /// <summary>
        /// The routine's failure must not come out of StartRoutine, or Update would never reach its
        /// own.
        /// </summary>
        void Update()
        {
            StartRoutine(Steps());
            Fail();
        }

        void LateUpdate() => Fail();
        void OnGUI() => Fail();
        void OnParentChanged() => Fail();
        void OnApplicationPause(bool paused) => Fail();
        void OnBeforeSerialize() => Fail();
        void OnAfterDeserialize() => Fail();
        void OnDisable() => Fail();
        void OnDestroy() => Fail();
        void Pulse() => Fail();

        /// <summary>
        /// The body of an iterator runs only when it is first advanced, so the failure belongs to
        /// the routine and not to the call of Steps.
        /// </summary>
        static IEnumerator Steps()
        {
            Fail();
            yield return null;
        }

        static void Fail() => throw new InvalidOperationException("oops");
    }

    /// <summary>
    /// Notes bare callback names, without the type that Note would put in front. The failing
    /// methods are for use as listeners; the engine does not call them by name.
    /// </summary>
    sealed class Witness : Recorder
    {
        internal void Fail() => throw new InvalidOperationException("oops");
        internal void FailAtEnd(AsyncOperation operation) => Fail();
        internal void FailAtScene(Scene scene, LoadSceneMode mode) => Fail();

        void Awake() => Log.Add("Awake");
        void OnEnable() => Log.Add("OnEnable");
        void Start() => Log.Add("Start");
        void FixedUpdate() => Log.Add("FixedUpdate");
        void Update() => Log.Add("Update");
        void LateUpdate() => Log.Add("LateUpdate");
        void OnGUI() => Log.Add("OnGUI");
        void OnParentChanged() => Log.Add("OnParentChanged");
        void OnChildrenChanged() => Log.Add("OnChildrenChanged");
        void OnApplicationPause(bool paused) => Log.Add("OnApplicationPause");
        void OnBeforeSerialize() => Log.Add("OnBeforeSerialize");
        void OnAfterDeserialize() => Log.Add("OnAfterDeserialize");
        void OnDisable() => Log.Add("OnDisable");
        void OnDestroy() => Log.Add("OnDestroy");
    }
}
