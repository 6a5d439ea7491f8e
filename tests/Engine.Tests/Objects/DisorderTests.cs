using System;
using System.Collections.Generic;

namespace Engine.Tests.Objects;

/// <summary>
/// Components whose callbacks change the tree at random. Whatever they do, each hears its callbacks in their order, and the tree holds together.
/// </summary>
public sealed class DisorderTests
{
    const int Games = 100, Frames = 12, MostNested = 6, MostObjects = 60, LargestCopied = 10;

    static readonly List<string> s_faults = [];
    static readonly List<GameObject> s_objects = [];
    static System.Random s_random = new(0);
    static int s_nested, s_changesLeft;

    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void Callbacks_may_change_the_tree_in_any_way()
    {
        Application.logMessageReceived += NoteFailure;
        for (int seed = 0; seed < Games && s_faults.Count == 0; seed++) Play(seed);
        Application.logMessageReceived -= NoteFailure;
        Assert.Empty(s_faults);

        static void NoteFailure(string message, string stack, LogType type)
        {
            if (type == LogType.Exception) s_faults.Add(message + stack);
        }
    }

    void Play(int seed)
    {
        s_random = new System.Random(seed);
        for (int i = 0; i < 6; i++) s_objects.Add(new GameObject("part", typeof(Part), i % 2 == 0 ? typeof(Early) : typeof(Needy)));
        for (int frame = 0; frame < Frames; frame++)
        {
            s_changesLeft = 300;
            for (int i = 0; i < 4; i++) Change(null);
            _host.Step(0.03);
            foreach (Transform root in SceneManager.Active.Roots) Check(root, null, true, $"game {seed}, frame {frame}: {root.name}");
        }
        s_changesLeft = 0;
        s_objects.Clear();
        foreach (GameObject root in SceneManager.GetActiveScene().GetRootGameObjects())
        {
            if (root.name.StartsWith("part", StringComparison.Ordinal)) EngineObject.DestroyImmediate(root);
        }
    }

    static void Check(Transform at, Transform? parent, bool active, string place)
    {
        GameObject owner = at.gameObject;
        active &= owner.activeSelf;
        bool isInPlace = owner && ReferenceEquals(at.parent, parent) && owner.scene == SceneManager.GetActiveScene();
        if (!isInPlace || owner.activeInHierarchy != active) s_faults.Add(place);
        foreach (Component component in owner.Components)
        {
            bool takesPart = active && component.IsSwitchedOn;
            bool isOn = component is Part part ? part.IsOn : takesPart;
            if (!component || component.TakesPart != takesPart || isOn != takesPart) s_faults.Add($"{place}, {component.GetType().Name}");
        }
        foreach (Transform child in at.Children) Check(child, at, active, $"{place}/{child.name}");
    }

    static void Change(Part? caller)
    {
        s_objects.RemoveAll(static gone => gone == null);
        if (s_nested == MostNested || s_changesLeft-- <= 0 || s_objects.Count == 0) return;
        s_nested++;
        GameObject other = s_objects[s_random.Next(s_objects.Count)], target = s_objects[s_random.Next(s_objects.Count)];
        if (caller && s_random.Next(2) == 0) target = caller!.gameObject;
        switch (s_random.Next(11))
        {
            case 0: target.SetActive(!target.activeSelf); break;
            case 1: target.transform.SetParent(other.transform); break;
            case 2: target.transform.SetParent(null); break;
            case 3: target.transform.SetSiblingIndex(s_random.Next(5)); break;
            case 4 when target.Components.Length < 6: target.AddComponent(s_random.Next(2) == 0 ? typeof(Part) : typeof(Needy)); break;
            case 5 when s_objects.Count < MostObjects && target.GetComponentsInChildren<Transform>(true).Length < LargestCopied:
                s_objects.Add(EngineObject.Instantiate(target));
                break;
            case 6: EngineObject.Destroy(target); break;
            case 7 when s_random.Next(3) == 0: EngineObject.DestroyImmediate(target); break;
            case 8 when caller: caller!.enabled = !caller.enabled; break;
            case 9: EngineObject.DestroyImmediate(caller); break;
            case 10 when caller && caller!.isActiveAndEnabled: caller.StartRoutine(caller.Steps()); break;
        }
        s_nested--;
    }

    class Part : Behaviour
    {
        enum State { New, Waking, Awake, On, Off, Ended }

        State _state;
        bool _isStarted;

        internal bool IsOn => _state == State.On;

        void OnEnable() => Enter(State.On, _state is State.Awake or State.Off);
        void OnDisable() => Enter(State.Off, IsOn);
        void OnDestroy() => Enter(State.Ended, _state is State.Waking or State.Awake or State.Off);
        void Update() => Enter(_state, IsOn && _isStarted);
        void LateUpdate() => Enter(_state, IsOn && _isStarted);
        void OnParentChanged() => Enter(_state, true);
        void OnChildrenChanged() => Enter(_state, true);

        void Awake()
        {
            Enter(State.Waking, _state == State.New);
            if (_state == State.Waking) _state = State.Awake;
        }

        void Start()
        {
            bool isFirst = !_isStarted;
            _isStarted = true;
            Enter(_state, IsOn && isFirst);
        }

        internal System.Collections.IEnumerator Steps()
        {
            for (int i = 0; i < 3; i++)
            {
                Enter(_state, this && gameObject.activeInHierarchy);
                yield return null;
            }
        }

        void Enter(State next, bool isInOrder, [System.Runtime.CompilerServices.CallerMemberName] string callback = "")
        {
            if (!isInOrder) s_faults.Add($"{callback} of {name} when it was {_state}");
            _state = next;
            if (s_random.Next(4) == 0) Change(this);
        }
    }

    [ExecutionOrder(-3)] sealed class Early : Part;
    [Requires(typeof(Early))] sealed class Needy : Part;
}
