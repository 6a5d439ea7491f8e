/*
 * Checks what Instantiate copies, what it shares and when the copy wakes. Most tests hang
 * components on one source object, instantiate it, and compare the copy's fields or the callback
 * log kept by Recorder. The nested classes at the end supply one difficulty each, such as a
 * throwing constructor, an endless-looking chain or fields that are kept or dropped. Recorder's
 * log is static, so it is emptied before each test.
 */
using System;
using System.Collections.Generic;

namespace Engine.Tests.Objects;

public sealed class CloneTests : IDisposable
{
    readonly GameObject _source = new("Source");

    /// <summary>
    /// Take returns the log and empties it, so entries left by earlier tests cannot reach these
    /// assertions.
    /// </summary>
    public CloneTests() => Recorder.Take();

    /// <summary>
    /// Copies are found by name until none is left. They must go immediately, because a queued
    /// object would still be found and the loop would not end.
    /// </summary>
    public void Dispose()
    {
        EngineObject.DestroyImmediate(_source);
        while (GameObject.Find("Source(Clone)") is { } copy) EngineObject.DestroyImmediate(copy);
    }

    [Fact]
    public void References_inside_the_tree_lead_to_the_copies_and_assets_are_shared()
    {
        var child = new GameObject("child");
        child.transform.SetParent(_source.transform);
        var holder = _source.AddComponent<Holder>();
        holder.Child = child.transform;
        holder.Data = DataAsset.Create<Note>();
        holder.Runtime = 5;
        holder.Shapes.Add(new Circle { Name = "c", Radius = 2 });
        // The same circle stands in the list twice, to show that the copy's list again holds one
        // object twice and not two equal ones.
        holder.Shapes.Add(holder.Shapes[0]);
        // A field that cannot be assigned refers to an object that others refer to, too.
        (holder.Fixed.Name, holder.Present, holder.Kept) = ("f", holder.Fixed, 7);

        // Copying a component copies its whole object and returns the counterpart on the copy,
        // which is why the child can be looked up below.
        Holder copy = EngineObject.Instantiate(holder);

        Assert.Same(copy.transform.GetChild(0), copy.Child);
        Assert.Same(holder.Data, copy.Data);
        // Runtime is internal and unmarked, so the copy starts at 0; the private field behind Kept
        // has the Stored attribute and carries its 7 over.
        Assert.Equal((0, 7), (copy.Runtime, copy.Kept));
        Assert.Equal(2, ((Circle)copy.Shapes[0]).Radius);
        Assert.NotSame(holder.Shapes[0], copy.Shapes[0]);
        Assert.Same(copy.Shapes[0], copy.Shapes[1]);
        Assert.Equal(("f", "f"), (copy.Present!.Name, copy.Fixed.Name));
        Assert.Same(Holder.SharedCurve, copy.Curve);
        // The source is told first, its Trace is then copied as "saved", and only the filled copy
        // adds " loaded". Any other order gives another text.
        Assert.Equal("saved loaded", copy.Trace);
    }

    [Fact]
    public void A_nested_object_that_fails_to_be_made_costs_its_component_only()
    {
        // The source uses the constructor with a number; making the nested copy runs the one
        // without parameters, which throws. Part then stays null while the other component still
        // wakes.
        _source.AddComponent<Fragile>().Part = new Breaking(7);
        _source.AddComponent<Waker>();
        Assert.Null(EngineObject.Instantiate(_source).GetComponent<Fragile>()!.Part);
        Assert.Equal("Waker.Awake:Source Waker.Awake:Source(Clone)", Recorder.Take());
    }

    [Fact]
    public void A_chain_of_nested_objects_that_is_too_long_costs_its_component_only()
    {
        var chain = _source.AddComponent<Chain>();
        // Each link wraps the one before, giving 100,000 levels. Copying them by unlimited
        // recursion would overflow the stack, which ends the process and cannot be caught.
        for (int i = 0; i < 100_000; i++) chain.First = new Link { Next = chain.First };
        Assert.Null(EngineObject.Instantiate(chain).First);
    }

    [Fact]
    public void A_copy_wakes_at_the_scene_root_even_when_its_source_hangs_under_an_inactive_object()
    {
        var store = new GameObject("store");
        store.SetActive(false);
        _source.transform.SetParent(store.transform);
        _source.AddComponent<Waker>();
        Assert.Equal("", Recorder.Take());

        // The copy does not join the source's parent. Under the inactive store it would stay
        // asleep, and no Awake would be logged.
        GameObject copy = EngineObject.Instantiate(_source, new Vector3(1, 2, 3), Quaternion.identity);

        Assert.Equal("Waker.Awake:Source(Clone)", Recorder.Take());
        Assert.Equal(("Source(Clone)", true, null, new Vector3(1, 2, 3)), (copy.name, copy.activeInHierarchy, copy.transform.parent, copy.transform.position));

        // The source's own switch is copied, unlike the inactivity it inherited from the store, so
        // this copy stays asleep even at the root.
        _source.SetActive(false);
        Assert.False(EngineObject.Instantiate(_source).activeSelf);
        Assert.Equal("", Recorder.Take());
        EngineObject.DestroyImmediate(store);
    }

    [Fact]
    public void Copied_assets_have_their_own_content()
    {
        var texture = new Texture2D(2, 1, mipmaps: false);
        texture.SetPixels32([new Color32(1, 2, 3, 4), new Color32(5, 6, 7, 8)]);
        var curve = new AnimationCurve(new Keyframe(0, 1), new Keyframe(2, 3));
        var clip = new AnimationClip();
        clip.SetCurve("", typeof(Transform), "localPosition.y", curve);
        Mesh mesh = BuiltinMeshes.Cube;

        Texture2D textureCopy = EngineObject.Instantiate(texture);
        AnimationClip clipCopy = EngineObject.Instantiate(clip);
        Mesh meshCopy = EngineObject.Instantiate(mesh);
        // Both originals change after copying; contents shared with the copies would show up below
        // as empty pixels or a lost key.
        texture.SetPixels32([default, default]);
        curve.keys = [];

        Assert.Equal(new Color32(5, 6, 7, 8), textureCopy.GetPixels32()[1]);
        Assert.Equal((2, 3), (clipCopy.length, clipCopy.Tracks[0].Evaluate(2).y));
        Assert.Equal((mesh.vertexCount, mesh.bounds, mesh.name + "(Clone)"), (meshCopy.vertexCount, meshCopy.bounds, meshCopy.name));
        Assert.Equal("text", EngineObject.Instantiate(new TextAsset("text")).text);
        Assert.Null(EngineObject.Instantiate(new ComputeShader()));
    }

    sealed class Note : DataAsset;

    class Shape { public string Name = ""; }
    sealed class Circle : Shape { public float Radius; }

    sealed class Breaking
    {
        public int Number;

        public Breaking() => throw new InvalidOperationException("oops");
        internal Breaking(int number) => Number = number;
    }

    sealed class Fragile : Behaviour
    {
        public Breaking? Part;
    }

    sealed class Link
    {
        public Link? Next;
    }

    sealed class Chain : Behaviour
    {
        public Link? First;
    }

    sealed class Waker : Recorder
    {
        void Awake() => Note($"Awake:{name}");
    }

    sealed class Holder : Behaviour
    {
        internal static readonly AnimationCurve SharedCurve = new();

        public Transform? Child;
        public Note? Data;
        public List<Shape> Shapes = [];
        public Shape? Present;
        [Stored] public readonly Shape Fixed = new();
        public AnimationCurve Curve = SharedCurve;
        public string Trace = "";
        [Stored] int _kept;
        internal int Runtime;

        internal int Kept { get => _kept; set => _kept = value; }

        void OnBeforeSerialize() => Trace = "saved";
        void OnAfterDeserialize() => Trace += " loaded";
    }
}
