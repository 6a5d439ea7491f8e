/*
 * Tests the helpers around engine objects: walking and editing transform hierarchies, stacked
 * requests for the loading priority, lookup of objects by number, the fixed update register and
 * the camera tracker. The host is fetched before each test, and the tests build real game objects
 * on it. Much of this state is static and outlives a test, so they destroy what they create and
 * take back the priorities they push.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base.Tests;

public class EngineUtilsTests
{
    /// <summary>
    /// The test framework creates a new instance per test, so the host exists before a test makes
    /// its first object.
    /// </summary>
    public EngineUtilsTests() => TestHost.Get();

    /// <summary>
    /// Builds a hierarchy from slash-separated paths. A common beginning is reused, because
    /// RequireChildTransform returns an existing child: "a/b/Cc" and "a/d" share one "a".
    /// </summary>
    static Transform Tree(params string[] paths)
    {
        Transform root = new GameObject("root").transform;
        foreach (string path in paths)
        {
            Transform at = root;
            foreach (string name in path.Split('/')) at = EngineUtils.RequireChildTransform(at, name);
        }
        return root;
    }

    [Fact]
    public void Hierarchies_are_named_walked_and_searched()
    {
        Transform root = Tree("a/b/Cc", "a/d", "e"), c = root.Find("a/b/Cc")!;
        // The path from an ancestor leaves that ancestor out. Depth counts the three parents of
        // Cc, depth from "a" counts just the "b" between them, and -1 says that "e" isn't an
        // ancestor.
        Assert.Equal(("root/a/b/Cc", "b/Cc", "", 3, 1, -1),
            (EngineUtils.GetHierarchyPath(c), EngineUtils.GetHierarchyPathFrom(c, root.Find("a")), EngineUtils.GetHierarchyPathFrom(c, c),
                EngineUtils.GetHierarchyDepth(c), EngineUtils.GetHierarchyDepthFrom(c, root.Find("a")!),
                EngineUtils.GetHierarchyDepthFrom(c, root.Find("e")!)));
        var seen = new List<string>();
        EngineUtils.WalkHierarchy(root, part =>
        {
            seen.Add(part.name);
            return part.name != "b";
        });
        // Siblings are visited from last to first, and returning false at "b" keeps the walk out
        // of its children, so Cc is missing.
        Assert.Equal("root e a d b", string.Join(' ', seen));
        Assert.Same(c, EngineUtils.FindChildContainsName(root, "cC", true));
        Assert.Null(EngineUtils.FindChildWithName(root, "cc", false));
        EngineUtils.SetLayerRecursively(root, 5);
        // The mask names layers that are left alone. Everything is on layer 5 already, so this
        // call changes nothing.
        EngineUtils.SetLayerRecursively(root, 7, 1 << 5);
        Assert.All(EngineUtils.GetComponentsInChildren<Transform>(root, -1), part => Assert.Equal(5, part.gameObject.layer));
        // Depth 1 means the root and its direct children "a" and "e"; -1 sets no limit.
        Assert.Equal(3, EngineUtils.GetComponentsInChildren<Transform>(root, 1).Length);
        EngineObject.DestroyImmediate(root.gameObject);
    }

    /// <summary>
    /// Destroys another object along with its own, so that a loop over siblings loses more than the
    /// one it is removing.
    /// </summary>
    sealed class Companion : Behaviour
    {
        public GameObject? Friend;
        void OnDestroy() => DestroyImmediate(Friend);
    }

    [Fact]
    public void Children_are_made_once_and_all_go_whoever_takes_others_along()
    {
        Transform root = Tree("a", "b", "c", "d"), leaf = EngineUtils.RequireChildTransform(root, "a/twig/leaf");
        Assert.Same(leaf, EngineUtils.RequireChildTransform(root, "a/twig/leaf"));
        Assert.Equal("root/a/twig/leaf", EngineUtils.GetHierarchyPath(leaf));
        // Destroying "d" takes "a" along and leaves two children, so a loop counting down to index
        // 2 would run past the end. "c" then takes "b".
        root.Find("d")!.gameObject.AddComponent<Companion>().Friend = root.Find("a")!.gameObject;
        root.Find("c")!.gameObject.AddComponent<Companion>().Friend = root.Find("b")!.gameObject;
        EngineUtils.DestroyAllChildren(root);
        Assert.Equal(0, root.childCount);
        EngineObject.DestroyImmediate(root.gameObject);
    }

    [Fact]
    public void Each_wish_for_loading_speed_is_taken_back_by_its_own_key()
    {
        Application.backgroundLoadingPriority = ThreadPriority.Normal;
        Assert.Equal(ThreadPriority.Normal, EngineUtils.BackgroundLoadingPriority.current);
        // Requests apply in the order of pushing: Replace gives High, Max with Normal leaves High,
        // and Min with Low lowers the result to Low.
        var (high, _) = EngineUtils.BackgroundLoadingPriority.Push(ThreadPriority.High, EngineUtils.BackgroundLoadingPriority.Mode.Replace);
        var (atLeast, applied) = EngineUtils.BackgroundLoadingPriority.Push(ThreadPriority.Normal, EngineUtils.BackgroundLoadingPriority.Mode.Max);
        Assert.Equal((ThreadPriority.High, ThreadPriority.High), (applied, EngineUtils.BackgroundLoadingPriority.current));
        var (atMost, _) = EngineUtils.BackgroundLoadingPriority.Push(ThreadPriority.Low, EngineUtils.BackgroundLoadingPriority.Mode.Min);
        Assert.Equal(ThreadPriority.Low, EngineUtils.BackgroundLoadingPriority.current);
        atMost.Dispose();
        // A copy of the key must become invalid together with the key itself. Popping it returns
        // false with the priority still in force, Normal, and must not remove the request of
        // atLeast.
        var stale = high;
        high.Dispose();
        Assert.False(stale);
        Assert.Equal((false, ThreadPriority.Normal), EngineUtils.BackgroundLoadingPriority.Pop(stale));
        Assert.True(atLeast);
        atLeast.Dispose();
        Assert.Equal(ThreadPriority.Normal, Application.backgroundLoadingPriority);
    }

    [Fact]
    public void Objects_are_found_by_number_until_they_die_or_another_takes_the_place()
    {
        var thing = new GameObject("thing");
        EngineObjectID<GameObject> id = thing;
        // The same number under another type must give null, not a game object posing as a camera.
        EngineObjectID<Camera> wrong = id.id;
        Assert.True(ReferenceEquals(thing, (GameObject?)id) && (Camera?)wrong is null);
        EngineObject.DestroyImmediate(thing);
        Assert.Null((GameObject?)id);
        Assert.False(id.Release(false));
        // A destroyed object gets the number 0, so it can't occupy a place again.
        Assert.Equal(0, ((EngineObjectID)thing).id);
    }

    sealed class Farewell : Behaviour
    {
        public EngineObjectID Id;

        /// <summary>
        /// Runs inside the outer Release(true) that destroys the object, so the same number is
        /// released while its release is still under way.
        /// </summary>
        void OnDestroy() => Id.Release(false);
    }

    [Fact]
    public void An_object_may_release_its_own_number_when_it_is_destroyed_by_it()
    {
        Farewell leaving = new GameObject("leaving").AddComponent<Farewell>();
        leaving.Id = leaving;
        Assert.True(leaving.Id.Release(true));
        GameObject one = new("one"), other = new("other");
        // Had the place been freed twice, both new objects would receive it and the first number
        // would lead to the second object.
        EngineObjectID<GameObject> first = one, second = other;
        Assert.Equal((one, other), ((GameObject?)first, (GameObject?)second));
        EngineObject.DestroyImmediate(one);
        EngineObject.DestroyImmediate(other);
    }

    [Fact]
    public void Half_a_register_is_never_installed()
    {
        Func<Action, int, bool> yes = (_, _) => true;
        Assert.True(EngineUtils.SetGlobalFixedUpdateRegister([yes, yes]));
        Assert.True(EngineUtils.RegisterGlobalFixedUpdate(() => { }, 0));
        // A pair with a null half is refused and the earlier pair is dropped too, so registering
        // and unregistering both fail afterwards.
        Assert.False(EngineUtils.SetGlobalFixedUpdateRegister([yes, null]));
        Assert.False(EngineUtils.RegisterGlobalFixedUpdate(() => { }, 0) || EngineUtils.UnregisterGlobalFixedUpdate(() => { }, 0));
    }

    [Fact]
    public void The_tracker_knows_which_cameras_drew()
    {
        Camera main = new GameObject("main") { tag = "MainCamera" }.AddComponent<Camera>(), off = new GameObject("off").AddComponent<Camera>();
        off.enabled = false;
        TestHost.Get().Step(0.1);
        CameraTracker tracker = CameraTracker.sharedInstance!;
        TestHost.Get().Step(0.1);
        Assert.Same(main, EngineUtils.mainCamera);
        // One that draws a map is a copy of the main one, with its tag.
        Camera map = EngineObject.Instantiate(main.gameObject).GetComponent<Camera>()!;
        map.targetTexture = new RenderTexture(8, 8, 0);
        TestHost.Get().Step(0.1);
        // The copy carries the tag of the main camera but draws into a texture, and that keeps it
        // from being chosen.
        Assert.Same(main, EngineUtils.mainCamera);
        // The main camera drew in the current frame; the disabled one has never drawn, which is
        // reported as -1.
        Assert.Equal((Time.frameCount, -1), (tracker.GetLastActiveFrame(main), tracker.GetLastActiveFrame(off)));
        var all = new List<Camera>();
        // Without a list to fill the result is 0, the length of the still empty list, although
        // cameras exist.
        Assert.Equal(all.Count, CameraTracker.GetAllCameras(null));
        CameraTracker.GetAllCameras(all);
        Assert.Contains(main, all);
        foreach (Camera camera in new[] { main, off, map }) EngineObject.DestroyImmediate(camera.gameObject);
        CameraTracker.Destroy();
    }
}
