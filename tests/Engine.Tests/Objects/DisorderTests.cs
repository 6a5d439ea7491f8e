/*
 * Plays random games against the object tree to find callbacks that come in a wrong order or a
 * tree that no longer agrees with itself. Choose draws changes, and Play steps the frames while
 * each Part offers its current callback to the list of pending changes, so a change may run deep
 * inside another one. Parts check their own order of callbacks in Enter, and Check compares the
 * tree after each frame. Both only add to s_faults, and Play returns the first fault. The lists
 * are static because the components reach them without knowing the test.
 */
using System;
using System.Collections;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Engine.Tests.Objects;

/// <summary>
/// Components whose callbacks change the tree at random. Whatever they do, each hears its callbacks in their order, once a frame where it
/// should, and the tree holds together.
/// </summary>
public sealed class DisorderTests
{
    /// <summary>
    /// Choose draws from 0 up to Broadcast, so Broadcast has to stay last or later acts are never
    /// drawn.
    /// </summary>
    enum Act
    {
        Switch, Enable, MoveBelow, MoveToRoot, Reorder, AddPart, AddNeedy, Make, Copy,
        Destroy, DestroyNow, DestroyPart, DestroyPartNow, StartRoutine, Broadcast,
    }

    /// <param name="Target">Place of an object, or the caller's own from <see cref="Places"/> on.</param>
    /// <param name="Callback">Where it happens: inside a callback of that name that comes when its turn is near, else between two frames.</param>
    readonly record struct Change(Act Act, int Target, int Other, string Callback)
    {
        public override string ToString() => $"{Act} {Target} {Other} in {Callback}";
    }

    /// <summary>
    /// MostNested bounds how deep changes run inside each other, LargestCopied stops copies of
    /// copies from growing without end, and Ahead is how many pending changes a callback looks
    /// through.
    /// </summary>
    const int MostNested = 6, Places = 12, LargestCopied = 10, Ahead = 40;

    /// <summary>
    /// Update stands here twice and is thus drawn twice as often. The names must match the methods
    /// of Part, since Enter passes on its caller's name to be compared.
    /// </summary>
    static readonly string[] s_callbacks =
        ["Awake", "OnEnable", "Start", "Update", "Update", "LateUpdate", "OnDisable", "OnDestroy", "OnParentChanged", "OnChildrenChanged", "Steps", "Hear"];

    static readonly List<string> s_faults = [];
    /// <summary>What is changed. Each keeps its place, so that games can be played without some of their changes.</summary>
    static readonly GameObject?[] s_objects = new GameObject?[Places];
    static readonly List<Change> s_left = [];
    /// <summary>
    /// Objects queued for destruction since the last check; each must be dead once the next step is
    /// over.
    /// </summary>
    static readonly List<GameObject> s_doomed = [];
    static int s_nested;

    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void Callbacks_may_change_the_tree_in_any_way()
    {
        // Logged exceptions become faults too, so a game also fails when a callback throws and the
        // engine merely reports it.
        Application.logMessageReceived += NoteFailure;
        RandomSteps.Check(250, 300, Choose, Play);
        Application.logMessageReceived -= NoteFailure;

        static void NoteFailure(string message, string stack, LogType type)
        {
            if (type == LogType.Exception) s_faults.Add(message + stack);
        }
    }

    /// <summary>
    /// Targets run from 0 to 23. Inside a callback 15 means the caller itself; between frames,
    /// without a caller, it means place 15 % 12 = 3.
    /// </summary>
    static Change Choose(System.Random random) =>
        new((Act)random.Next((int)Act.Broadcast + 1), random.Next(2 * Places), random.Next(Places), s_callbacks[random.Next(s_callbacks.Length)]);

    string? Play(IReadOnlyList<Change> changes)
    {
        s_left.AddRange(changes);
        // Half of the places are filled, alternating between parts with an Early and with a Needy,
        // which brings its own Early. The rest stay empty for Make and Copy.
        for (int i = 0; i < Places / 2; i++) s_objects[i] = new GameObject("part", typeof(Part), i % 2 == 0 ? typeof(Early) : typeof(Needy));
        while (s_left.Count > 0 && s_faults.Count == 0)
        {
            _host.Step(0.03);
            if (s_doomed.Exists(static doomed => doomed)) s_faults.Add($"frame {Time.frameCount}: an object outlived its frame");
            s_doomed.Clear();
            foreach (Transform root in SceneManager.Active.Roots) Check(root, null, true, $"frame {Time.frameCount}: {root.name}");
            // Takes the first change whatever its callback, so each round uses up at least one and
            // the game ends even if no callback matches.
            if (s_left.Count > 0) Take(0, null);
        }
        // Emptied before the objects go, or their last callbacks would take further changes during
        // the clearing up. Faults are read only afterwards, so those found while clearing up count
        // as well.
        s_left.Clear();
        Array.Clear(s_objects);
        foreach (GameObject root in SceneManager.GetActiveScene().GetRootGameObjects())
        {
            // Copies have "(Clone)" after the name, hence the comparison of the start only.
            if (root.name.StartsWith("part", StringComparison.Ordinal)) EngineObject.DestroyImmediate(root);
        }
        string? fault = s_faults.Count > 0 ? s_faults[0] : null;
        s_faults.Clear();
        return fault;
    }

    /// <summary>
    /// Works out from the top what each object should be and compares it with what the engine
    /// reports. An object counts as active only if it and all above it are switched on, so the flag
    /// is narrowed on the way down.
    /// </summary>
    static void Check(Transform at, Transform? parent, bool active, string place)
    {
        GameObject owner = at.gameObject;
        active &= owner.activeSelf;
        bool isInPlace = owner && ReferenceEquals(at.parent, parent) && owner.scene == SceneManager.GetActiveScene();
        if (!isInPlace || owner.activeInHierarchy != active) s_faults.Add(place);
        foreach (Component component in owner.Components)
        {
            bool takesPart = active && component.IsSwitchedOn;
            // A Part knows from its callbacks whether it is on, which tests that these really
            // came. Other components keep no such record and are judged by TakesPart alone.
            bool isOn = component is Part part ? part.IsOn : takesPart;
            if (!component || component.TakesPart != takesPart || isOn != takesPart) s_faults.Add($"{place}, {component.GetType().Name}");
            if (component is Part { HasMissedFrame: true }) s_faults.Add($"{place}, {component.GetType().Name} was not updated");
        }
        foreach (Transform child in at.Children) Check(child, at, active, $"{place}/{child.name}");
    }

    static void Offer(Part caller, string callback)
    {
        for (int i = 0; s_nested < MostNested && i < Math.Min(Ahead, s_left.Count);)
        {
            // Taking removes the entry, and the next one moves to the same index, so i advances
            // only past entries that stay. Nested calls may shorten the list as well, which is why
            // its length is read anew each round.
            if (s_left[i].Callback == callback) Take(i, caller);
            else i++;
        }
    }

    /// <summary>
    /// The change leaves the list before it runs, or a callback it causes could take it again. A
    /// destroyed object compares equal to null, so its place can be filled anew by Make.
    /// </summary>
    static void Take(int index, Part? caller)
    {
        Change change = s_left[index];
        s_left.RemoveAt(index);
        s_nested++;
        ref GameObject? target = ref s_objects[change.Target % Places];
        if (change.Target >= Places && caller) Make(change, caller!.gameObject);
        else if (target != null) Make(change, target);
        else if (change.Act == Act.Make) target = new GameObject("part", typeof(Early), typeof(Part));
        s_nested--;
    }

    /// <summary>
    /// Carries out one change. Where a guard fails, as for a missing part or an occupied place to
    /// copy into, the change is used up without effect.
    /// </summary>
    static void Make(Change change, GameObject target)
    {
        ref GameObject? other = ref s_objects[change.Other];
        Part? part = target.GetComponents<Part>() is { Length: > 0 } parts ? parts[change.Other % parts.Length] : null;
        switch (change.Act)
        {
            case Act.Switch: target.SetActive(!target.activeSelf); break;
            case Act.Enable when part: part!.enabled = !part.enabled; break;
            case Act.MoveBelow when other != null: target.transform.SetParent(other.transform); break;
            case Act.MoveToRoot: target.transform.SetParent(null); break;
            case Act.Reorder: target.transform.SetSiblingIndex(change.Other % 5); break;
            case Act.AddPart when target.Components.Length < 6: target.AddComponent<Part>(); break;
            case Act.AddNeedy when target.Components.Length < 6: target.AddComponent<Needy>(); break;
            case Act.Copy when other == null && target.GetComponentsInChildren<Transform>(true).Length < LargestCopied:
                other = EngineObject.Instantiate(target);
                break;
            case Act.Destroy:
                EngineObject.Destroy(target);
                s_doomed.Add(target);
                break;
            case Act.DestroyNow when change.Other % 2 == 0: EngineObject.DestroyImmediate(target); break;
            case Act.DestroyPart: EngineObject.Destroy(part); break;
            case Act.DestroyPartNow: EngineObject.DestroyImmediate(part); break;
            case Act.StartRoutine when part && part!.isActiveAndEnabled: part.StartRoutine(part.Steps()); break;
            case Act.Broadcast: target.Broadcast("Hear"); break;
        }
    }

    class Part : Behaviour
    {
        /// <summary>
        /// The usual path is New, Waking, Awake, then On and Off in turn, and Ended. A part may
        /// also end from Waking or Awake, when it is destroyed before it was ever enabled.
        /// </summary>
        enum State { New, Waking, Awake, On, Off, Ended }

        State _state;
        bool _isStarted;
        int _onSince, _updated, _lateUpdated;
        /// <summary>
        /// The latest turn of any part, shared by all so that order between different components
        /// can be checked.
        /// </summary>
        static (int Frame, bool IsLate, bool IsUsual) s_turn;

        internal bool IsOn => _state == State.On;

        /// <summary>It was on for the whole of the last frame, and did not hear of it.</summary>
        internal bool HasMissedFrame => IsOn && _onSince < Time.frameCount && (_updated != Time.frameCount || _lateUpdated != Time.frameCount);

        void OnEnable()
        {
            _onSince = Time.frameCount;
            Enter(State.On, _state is State.Awake or State.Off);
        }

        void OnDisable() => Enter(State.Off, IsOn);
        void OnDestroy() => Enter(State.Ended, _state is State.Waking or State.Awake or State.Off);
        void OnParentChanged() => Enter(_state, true);
        void OnChildrenChanged() => Enter(_state, true);
        void Hear() => Enter(_state, this);

        void Update()
        {
            bool isFirst = _updated != Time.frameCount;
            // Noted before Enter runs further changes, so a second Update in the same frame is
            // recognised even if it comes from within this one.
            _updated = Time.frameCount;
            Enter(_state, IsOn && _isStarted && isFirst && IsInTurn(false));
        }

        void LateUpdate()
        {
            bool isFirst = _lateUpdated != Time.frameCount;
            _lateUpdated = Time.frameCount;
            Enter(_state, IsOn && _isStarted && isFirst && IsInTurn(true));
        }

        /// <summary>Those with an earlier order come first.</summary>
        bool IsInTurn(bool isLate)
        {
            // Tuples compare from left to right with false before true: frame, then Update before
            // LateUpdate, then Early before the others. After (7, false, true) an Early's (7,
            // false, false) is smaller and thus out of turn.
            var (before, now) = (s_turn, (Time.frameCount, isLate, this is not Early));
            s_turn = now;
            return now.CompareTo(before) >= 0;
        }

        void Awake()
        {
            Enter(State.Waking, _state == State.New);
            // Changes made within Enter may already have ended this part; setting Awake regardless
            // would hide that.
            if (_state == State.Waking) _state = State.Awake;
        }

        void Start()
        {
            bool isFirst = !_isStarted;
            _isStarted = true;
            Enter(_state, IsOn && isFirst);
        }

        internal IEnumerator Steps()
        {
            for (int i = 0; i < 3; i++)
            {
                // A routine must not go on once its component is dead or its object inactive.
                // Being disabled alone does not count against it.
                Enter(_state, this && gameObject.activeInHierarchy);
                yield return null;
            }
        }

        /// <summary>
        /// Callers judge the order by the old state. The new one is set before changes are offered,
        /// because these can call back into this same part, which then has to find its current
        /// state.
        /// </summary>
        void Enter(State next, bool isInOrder, [CallerMemberName] string callback = "")
        {
            if (!isInOrder) s_faults.Add($"{callback} of {name}'s {GetType().Name} when it was {_state}");
            _state = next;
            Offer(this, callback);
        }
    }

    /// <summary>
    /// IsInTurn relies on this order being earlier than that of the other parts.
    /// </summary>
    [ExecutionOrder(-3)] sealed class Early : Part;
    [Requires(typeof(Early))] sealed class Needy : Part;
}
