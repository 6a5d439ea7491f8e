/*
 * Checks how objects, components and messages are found in a small tree: R holds A and B, A holds
 * C, and A is switched off. The test framework makes a new instance for each test, so the
 * constructor builds the tree anew and Dispose destroys it. Ear and Family write to the log of
 * Recorder, and Recorder.Take returns the entries joined by spaces and empties the log.
 */
using System;
using System.Linq;

namespace Engine.Tests.Objects;

public sealed class SearchTests : IDisposable
{
    readonly GameObject _root = new("R");

    public SearchTests()
    {
        // The log outlives a single test, so what an earlier one left is thrown away first.
        Recorder.Take();
        // The inner call runs first, so A becomes child 0 with C below it and B becomes child 1;
        // the tests count on these indices.
        Add("C", Add("A", _root));
        Add("B", _root);
        _root.transform.GetChild(0).gameObject.SetActive(false);
    }

    public void Dispose() => EngineObject.DestroyImmediate(_root);

    [Fact]
    public void Children_are_searched_depth_first_active_ones_or_all()
    {
        Assert.Equal("RB", string.Concat(_root.GetComponentsInChildren<Transform>().Select(part => part.name)));
        Assert.Equal("RACB", string.Concat(_root.GetComponentsInChildren(typeof(Transform), inactive: true).Select(part => part.name)));
    }

    [Fact]
    public void Paths_lead_through_inactive_children_but_scenes_are_searched_for_active_objects()
    {
        Assert.Equal("C", _root.transform.Find("A/C")!.name);
        Assert.Same(_root.transform, _root.transform.Find(""));
        Assert.Null(_root.transform.Find("C"));

        // C itself is on, but its parent is off, which hides it from the scene. A leading slash
        // starts at the roots, so /B fails because B lies below R.
        Assert.Null(GameObject.Find("C"));
        Assert.Null(GameObject.Find("/B"));
        Assert.Equal("B", GameObject.Find("/R/B")!.name);
        Assert.Equal("B", GameObject.Find("R/B")!.name);
        Assert.Equal("B", GameObject.Find("B")!.name);
    }

    [Fact]
    public void Components_are_found_by_class_interface_and_name()
    {
        Ear ear = _root.AddComponent<Ear>();
        Assert.True(_root.TryGetComponent(out IHear? hears) && ReferenceEquals(hears, ear));
        Assert.Same(ear, _root.GetComponent("Recorder"));
        Assert.Same(ear, _root.transform.GetChild(1).GetComponentInParent<Ear>());
        Assert.Same(ear, EngineObject.FindObjectOfType<Ear>());
        Assert.Throws<ArgumentException>(() => _root.AddComponent(typeof(Recorder)));
        Assert.IsType<BoxCollider>(_root.AddComponent(typeof(Collider)));
    }

    [Fact]
    public void A_broadcast_reaches_active_children_and_keeps_failures_inside()
    {
        _root.AddComponent<Ear>().Fails = true;
        // The range leaves out R, which has its Ear already; of A, C and B only B is active and
        // answers.
        foreach (Transform part in _root.GetComponentsInChildren<Transform>(true)[1..]) part.gameObject.AddComponent<Ear>();
        _root.Broadcast("OnSpawned");
        Assert.Equal("R B", Recorder.Take());

        _root.AddComponent<Ear>();
        // The first Ear of R still fails, yet the second is called before the exception comes out:
        // hence two entries.
        Assert.Throws<InvalidOperationException>(() => _root.SendMessage("OnSpawned"));
        Assert.Equal("R R", Recorder.Take());
        _root.SendMessage("OnText", "hi");
        // A number does not fit the string parameter, so OnText is not called; an unknown name
        // passes without an exception.
        _root.SendMessage("OnText", 5);
        _root.SendMessage("NoSuchMethod");
        Assert.Equal("hi hi", Recorder.Take());
    }

    [Fact]
    public void Parents_hear_of_their_children_and_children_of_a_new_parent()
    {
        _root.AddComponent<Family>();
        GameObject b = _root.transform.GetChild(1).gameObject;
        b.AddComponent<Family>();
        Assert.Equal("", Recorder.Take());
        b.transform.SetParent(null);
        b.transform.SetParent(_root.transform);
        b.transform.SetSiblingIndex(0);
        EngineObject.DestroyImmediate(b);
        // Leaving and returning give B.parent and R.children each time; the new index and the
        // destruction give R.children alone.
        Assert.Equal("B.parent R.children B.parent R.children R.children R.children", Recorder.Take());
    }

    static GameObject Add(string name, GameObject parent)
    {
        var added = new GameObject(name);
        added.transform.SetParent(parent.transform);
        return added;
    }

    interface IHear;

    sealed class Ear : Recorder, IHear
    {
        internal bool Fails;

        void OnSpawned()
        {
            Log.Add(name);
            if (Fails) throw new InvalidOperationException();
        }

        void OnText(string text) => Log.Add(text);
    }

    sealed class Family : Recorder
    {
        void OnChildrenChanged() => Log.Add($"{name}.children");
        void OnParentChanged() => Log.Add($"{name}.parent");
    }
}
