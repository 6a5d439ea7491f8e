/*
 * Checks how nested transforms work out their pose, how rotation holds up under many products, and
 * how deep a tree may grow. Each test builds its own objects, compares world and local values
 * before and after a change of parent or transform, and destroys what it made. The last one has to
 * search the scene for its roots, because its chain breaks into several trees.
 */
namespace Engine.Tests.Objects;

public sealed class TransformTests
{
    [Fact]
    public void A_child_keeps_its_world_pose_when_it_leaves_a_turned_and_scaled_parent()
    {
        Transform parent = new GameObject("parent").transform, child = new GameObject("child").transform;
        parent.localPosition = new Vector3(1, 0, 0);
        parent.localEulerAngles = new Vector3(0, 90, 0);
        parent.localScale = new Vector3(2, 2, 2);
        child.SetParent(parent, keepWorld: false);
        // The child's place is scaled, turned and then shifted: (0, 0, 3) becomes (0, 0, 6), the
        // quarter turn about y makes it (6, 0, 0), and the parent's place adds 1.
        child.localPosition = new Vector3(0, 0, 3);
        Assert.Equal("(7.00, 0.00, 0.00) (2.00, 2.00, 2.00)", $"{child.position} {child.lossyScale}");

        child.SetParent(null);
        Assert.Equal("(7.00, 0.00, 0.00) (2.00, 2.00, 2.00)", $"{child.localPosition} {child.localScale}");
        EngineObject.DestroyImmediate(parent.gameObject);
        EngineObject.DestroyImmediate(child.gameObject);
    }

    [Fact]
    public void An_object_that_is_turned_for_hours_keeps_its_size()
    {
        Transform shaken = new GameObject("shaken").transform;
        // Its length is 1, as 0.01 + 0.04 + 0.09 + 0.86 = 1, but each product rounds. Over 100,000
        // of them the error could pile up and change the object's size unless the length is held
        // at 1.
        Quaternion turn = new Quaternion(0.1f, 0.2f, 0.3f, 0.9273618f);
        for (int i = 0; i < 100_000; i++) shaken.rotation = turn * shaken.rotation;
        Assert.Equal(1, Quaternion.Dot(shaken.rotation, shaken.rotation), 0.00001f);
        EngineObject.DestroyImmediate(shaken.gameObject);
    }

    [Fact]
    public void Children_follow_an_object_that_became_part_of_a_layout()
    {
        GameObject parent = new("parent"), child = new("child");
        child.transform.SetParent(parent.transform);
        // The position is read before and after each change, so that an outdated one would show.
        Assert.Equal(Vector3.zero, child.transform.position);
        parent.transform.position = new Vector3(1, 2, 3);
        parent.AddComponent<RectTransform>();
        Assert.Equal(new Vector3(1, 2, 3), child.transform.position);
        parent.transform.position = new Vector3(3, 2, 1);
        Assert.Equal(new Vector3(3, 2, 1), child.transform.position);
        EngineObject.DestroyImmediate(parent);
    }

    [Fact]
    public void Objects_without_end_are_not_nested_in_each_other()
    {
        TestHost.Get();
        Transform first = new GameObject("first").transform, last = first;
        for (int i = 0; i < 3 * Transform.DeepestTree; i++)
        {
            Transform next = new GameObject("next").transform;
            next.SetParent(last);
            // Where SetParent refused, next is still a root and the chain goes on below it.
            last = next;
        }
        // Each began a tree anew when the one before was full.
        Assert.Equal(Transform.DeepestTree, first.root.GetComponentsInChildren<Transform>().Length);
        // Copying has to cope with a tree of the full depth as well.
        EngineObject.DestroyImmediate(EngineObject.Instantiate(first.root.gameObject));
        foreach (GameObject root in SceneManager.GetActiveScene().GetRootGameObjects())
        {
            if (root.name is "first" or "next") EngineObject.DestroyImmediate(root);
        }
    }
}
