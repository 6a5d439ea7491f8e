/*
 * Tests components that place objects in relation to something else in the scene, a camera or the
 * ground, along with a camera callback and a triangle count. The placement tests set up
 * transforms, step the host once or more and compare world positions. The other two call Render or
 * RecalculateTriangleCount directly and need no step.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Tests.Scenes;

public sealed class SceneNodeTests : IDisposable
{
    readonly TestObjects _objects = new();

    public void Dispose() => _objects.Dispose();

    [Fact]
    public void A_node_finds_the_camera_by_its_path_and_stays_before_it()
    {
        GameObject rig = _objects.Add("rig"), other = _objects.Add("other");
        // Both cameras are called "eye" and the wrong one is made first, so neither the name alone
        // nor the order of creation leads to the right one.
        foreach (GameObject parent in new[] { other, rig })
        {
            var eye = new GameObject("eye");
            eye.transform.SetParent(parent.transform);
            eye.AddComponent<Camera>();
        }
        rig.transform.localScale = new Vector3(2, 2, 2);
        rig.transform.position = new Vector3(5, 0, 0);
        rig.transform.rotation = Quaternion.Euler(0, 90, 0);
        GameObject holder = _objects.Add("holder"), owner = new("node");
        holder.transform.localScale = new Vector3(4, 4, 4);
        owner.transform.SetParent(holder.transform);
        var node = owner.AddComponent<CameraSpaceNode>()!;
        (node.m_autoSearch, node.m_followScale, node.m_searchPattern, node.m_excludePattern, node.m_offset) =
            (true, true, "*rig/*", "rig", new Vector3(0, 0, 2));
        // The path "rig/eye" fits the search pattern, and the exclusion "rig" does not strike it
        // for containing that word. Turned by 90 degrees, the offset (0, 0, 2) becomes (2, 0, 0),
        // so the node lands at 5 + 2 = 7; the rig's scale does not stretch the offset. The
        // camera's scale of 2 under a holder of 4 leaves a local scale of 0.5.
        _objects.Host.Step(0.01);
        Assert.Equal(rig.transform.GetChild(0), node.m_target);
        AssertNear(new Vector3(7, 0, 0), node.transform.position);
        AssertNear(new Vector3(0.5f, 0.5f, 0.5f), node.transform.localScale);
    }

    /// <summary>It used to fly away with it.</summary>
    [Fact]
    public void A_node_that_carries_its_camera_stays_where_it_is()
    {
        var node = _objects.Add<CameraSpaceNode>();
        var eye = new GameObject("eye");
        eye.transform.SetParent(node.transform);
        eye.AddComponent<Camera>();
        (node.m_offset, eye.transform.localPosition) = (new Vector3(0, 0, 2), Vector3.up);
        // If the node followed its own child, each step would move the camera along and the node
        // after it, so several steps make any drift plain.
        for (int i = 0; i < 3; i++) _objects.Host.Step(0.01);
        AssertNear(Vector3.zero, node.transform.position);
    }

    /// <summary>It used to show nothing.</summary>
    [Fact]
    public void A_camera_whose_picture_nobody_wants_to_change_shows_it()
    {
        var camera = _objects.Add<Camera>();
        // Nobody subscribes to the callback, so the rendered picture has to reach the target
        // unchanged.
        camera.gameObject.AddComponent<BehaviourCallback_OnRenderImage>();
        (camera.clearFlags, camera.backgroundColor, camera.targetTexture) = (CameraClearFlags.SolidColor, Color.red, new RenderTexture(1, 1, 0));
        camera.Render();
        Color32 seen = default;
        Graphics.Device.ReadPixels(camera.targetTexture.RequireTarget(), new RectInt(0, 0, 1, 1), new Span<Color32>(ref seen));
        Assert.Equal(255, seen.r);
    }

    /// <summary>
    /// A limit of 0 means no limit, which is why 50 degrees is followed in the last case and
    /// refused at a limit of 45.
    /// </summary>
    [Theory]
    [InlineData(30, 45, true)]
    [InlineData(50, 45, false)]
    [InlineData(50, 0, true)]
    public void A_vehicle_stands_on_the_ground_and_leans_with_it_unless_that_is_too_steep(float slope, float steepest, bool follows)
    {
        GameObject ground = _objects.Add("ground");
        ground.layer = LayerMask.NameToLayer("Ground");
        ground.AddComponent<BoxCollider>()!.size = new Vector3(50, 1, 50);
        ground.transform.rotation = Quaternion.Euler(0, 0, slope);
        var vehicle = _objects.Add<VehicleCaster>();
        vehicle.m_maxSlop = steepest;
        vehicle.transform.position = new Vector3(0, 5, 0);
        _objects.Host.Step(0.01);
        // Over the origin the tilted top of the box is 0.5 / cos(slope) high, about 0.58 at 30
        // degrees and 0.78 at 50. A vehicle below 2 has therefore come down from 5, and one that
        // leans has an up.y of cos(slope), for instance 0.87.
        Assert.Equal(follows, vehicle.transform.position.y < 2);
        Assert.Equal(follows, vehicle.transform.up.y < 0.9999f);
        // The ground is only 50 wide, so there is nothing beneath the vehicle here and it must
        // keep its place.
        vehicle.transform.position = new Vector3(500, 5, 0);
        _objects.Host.Step(0.01);
        AssertNear(new Vector3(500, 5, 0), vehicle.transform.position);
    }

    [Fact]
    public void A_mesh_that_cannot_be_read_counts_by_its_name()
    {
        GameObject owner = _objects.Add();
        // The mesh has no triangles to count. The digits in its name, read together as 1, 3, 0, 0,
        // give 1300.
        owner.AddComponent<MeshFilter>()!.sharedMesh = new Mesh { name = "lod1_t3x00" };
        var tree = _objects.Add<ABTreeData>();
        Assert.Equal(0, tree.RecalculateTriangleCount());
        owner.AddComponent<MeshRenderer>();
        // front and back are indices into the same array, with -1 for no child. The root leads to
        // node 1, which holds the target and receives the count.
        tree.m_nodes = [new ABTNode { front = 1, back = -1 }, new ABTNode { front = -1, back = -1, target = owner.transform }];
        Assert.Equal(1300, tree.RecalculateTriangleCount());
        Assert.Equal(1300, tree.m_nodes[1].triangles);
    }

    /// <summary>
    /// Compares by distance, since rotations leave small rounding errors in the coordinates.
    /// </summary>
    static void AssertNear(Vector3 expected, Vector3 actual) => Assert.True((expected - actual).magnitude < 1e-3, $"{actual} instead of {expected}");
}
