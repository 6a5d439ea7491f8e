/*
 * Checks what rays hit among colliders of several kinds, and that a ray sees changes to them at
 * once. Most tests place shapes on a stage, cast a ray, change something and cast again without a
 * physics step in between, so the queries themselves must take up new places, layers, sizes and
 * meshes. The rest cover meshes without triangles, flat, huge and very distant shapes, the order
 * of hits, and rays that meet a mesh right at its corners.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public class RayTests
{
    /// <summary>
    /// Place and scale are set after the collider exists, so each shape made here has already
    /// changed once before the first ray.
    /// </summary>
    static T Shape<T>(Stage stage, string name, Vector3 position, Vector3 scale) where T : Collider
    {
        var shape = stage.Add<T>(name);
        (shape.transform.position, shape.transform.localScale) = (position, scale);
        return shape;
    }

    [Fact]
    public void What_moved_in_this_frame_is_hit_where_it_is_now()
    {
        using var stage = new Stage();
        var ground = Shape<BoxCollider>(stage, "ground", new Vector3(0, -0.5f, 0), new Vector3(10, 1, 10));
        Vector3 eye = new(0, 5, 0);
        Assert.True(Physics.Raycast(eye, Vector3.down, out RaycastHit hit, 10));
        ground.transform.position += Vector3.up;
        Assert.True(Physics.Raycast(eye, Vector3.down, out hit, 10));
        // The top of the ground was at 0 and is now at 1, so from 5 the distance is 4. No step was
        // run after the move.
        Assert.Equal((4f, Vector3.up, new Vector3(0, 1, 0), (Collider?)ground), (hit.distance, hit.normal, hit.point, hit.collider));
        Assert.False(Physics.Raycast(eye, Vector3.down, 10, 1 << 3));
        ground.gameObject.layer = 3;
        Assert.True(Physics.Raycast(eye, Vector3.down, 10, 1 << 3));
        // Three misses: a ray that ends 0.1 short of the top, one without length, and one that
        // points away.
        Assert.False(Physics.Raycast(eye, Vector3.down, 3.9f) || Physics.Raycast(eye, Vector3.down, 0) || Physics.Raycast(eye, Vector3.up));
        ground.enabled = false;
        Assert.False(Physics.Raycast(eye, Vector3.down, 10));
    }

    /// <summary>Each shape reaches from -1 to 1 along z at x = 0, seen from z = -5.</summary>
    [Theory]
    [InlineData(typeof(BoxCollider), 2, 4)]
    [InlineData(typeof(SphereCollider), 2, 4)]
    [InlineData(typeof(CapsuleCollider), 2, 4)]
    [InlineData(typeof(MeshCollider), 2, 4)]
    public void Every_shape_is_hit_from_outside_only(Type type, float scale, float expected)
    {
        using var stage = new Stage();
        // The mesh filter only provides an object, as the collider's type is known at run time
        // only.
        var shape = (Collider)stage.Add<MeshFilter>().gameObject.AddComponent(type);
        if (shape is MeshCollider mesh) mesh.sharedMesh = BuiltinMeshes.Cube;
        shape.transform.localScale = Vector3.one * scale;
        Assert.True(Physics.Raycast(new Vector3(0, 0, -5), Vector3.forward, out RaycastHit hit));
        Assert.Equal(expected, hit.distance, 0.001f);
        Assert.True(Vector3.Dot(hit.normal, Vector3.back) > 0.999f, $"{hit.normal}");
        // A ray that starts within a shape does not hit it from inside. The next one passes at x =
        // 1.5, beyond the half width of 1.
        Assert.False(Physics.Raycast(Vector3.zero, Vector3.forward));
        Assert.False(Physics.Raycast(new Vector3(1.5f, 0, -5), Vector3.forward));
    }

    /// <summary>As ground that players dig in.</summary>
    [Fact]
    public void A_mesh_that_was_changed_is_hit_where_it_is_now_when_it_is_set_again()
    {
        using var stage = new Stage();
        var ground = stage.Add<MeshCollider>();
        var mesh = new Mesh();
        mesh.SetVertices([new(-1, 0, -1), new(-1, 0, 1), new(1, 0, 1), new(1, 0, -1)]);
        mesh.subMeshCount = 2;
        mesh.SetIndices([0, 1, 2, 0, 2, 3], MeshTopology.Triangles, 0);
        // These lines use the corners in reverse. Read as a triangle they would face down and stop
        // the ray from below, which must pass.
        mesh.SetIndices([0, 2, 1], MeshTopology.LineStrip, 1);
        ground.sharedMesh = mesh;
        Assert.True(Physics.Raycast(Vector3.up * 5, Vector3.down, out RaycastHit hit));
        Assert.Equal(5, hit.distance);
        Assert.False(Physics.Raycast(Vector3.down * 5, Vector3.up));
        mesh.SetVertices([new(-1, -2, -1), new(-1, -2, 1), new(1, -2, 1), new(1, -2, -1)]);
        // The same mesh object is set again, and this has to read the corners anew. Skipping it
        // because the reference is equal would leave the distance at 5 instead of 7.
        ground.sharedMesh = mesh;
        Assert.True(Physics.Raycast(Vector3.up * 5, Vector3.down, out hit));
        Assert.Equal(7, hit.distance);
        ground.sharedMesh = null;
        Assert.False(Physics.Raycast(Vector3.up * 5, Vector3.down));
    }

    [Fact]
    public void A_mesh_with_emptied_parts_keeps_no_ray_from_other_things()
    {
        using var stage = new Stage();
        var mesh = new Mesh();
        mesh.SetVertices([new(-1, 0, -1), new(-1, 0, 1), new(1, 0, 1)]);
        mesh.subMeshCount = 2;
        mesh.SetIndices([0, 1, 2], MeshTopology.Triangles, 0);
        mesh.SetIndices([0, 1, 2], MeshTopology.Triangles, 1);
        // The mesh keeps its corners but loses all triangles, so there is nothing left to hit,
        // though the collider stays enabled.
        mesh.SetIndices(Array.Empty<int>(), MeshTopology.Triangles, 1);
        mesh.SetIndices(Array.Empty<int>(), MeshTopology.Triangles, 0);
        var emptied = stage.Add<MeshCollider>("emptied");
        emptied.sharedMesh = mesh;
        Shape<BoxCollider>(stage, "ground", Vector3.down, Vector3.one);
        // The second pass casts again after the empty shape was moved and switched off and on,
        // which must not disturb the ground either.
        for (int i = 0; i < 2; i++)
        {
            Assert.True(Physics.Raycast(Vector3.up * 5, Vector3.down, out RaycastHit hit));
            Assert.Equal("ground", hit.collider!.name);
            emptied.transform.position += Vector3.right;
            emptied.enabled = false;
            emptied.enabled = true;
        }
    }

    /// <summary>As by a <see cref="Vector2"/>.</summary>
    [Theory]
    [InlineData(typeof(BoxCollider), 5)]
    [InlineData(typeof(SphereCollider), 4)]
    [InlineData(typeof(MeshCollider), 5)]
    public void One_that_is_scaled_flat_is_hit_and_touched(Type type, float expected)
    {
        using var stage = new Stage();
        var flat = (Collider)stage.Add<MeshFilter>("flat").gameObject.AddComponent(type);
        if (flat is MeshCollider mesh) mesh.sharedMesh = BuiltinMeshes.Cube;
        (flat.transform.position, flat.transform.localScale) = (new Vector3(0, 0, 5), new Vector2(2, 2));
        Assert.True(Physics.Raycast(Vector3.zero, Vector3.forward, out RaycastHit hit));
        Assert.Equal(expected, hit.distance, 0.001f);
        var ball = stage.Add<SphereCollider>("ball");
        ball.transform.position = new Vector3(0.5f, 0, 5.2f);
        // Touches is asked directly, without a ray or a step, so Follow has to come after the ball
        // was placed. The ball reaches from 4.7 to 5.7 along z and so crosses the sheet.
        PhysicsWorld.Follow();
        Assert.True(flat.Touches(ball, out _, out _));
    }

    [Fact]
    public void One_that_is_endlessly_far_away_stands_in_no_other_ones_way()
    {
        using var stage = new Stage();
        var boxes = new BoxCollider[30];
        for (int i = 0; i < boxes.Length; i++) boxes[i] = Shape<BoxCollider>(stage, $"{i}", Vector3.right * (i * 3), Vector3.one);
        // Counts the boxes that are hit by a ray from 5 above their own centre. The ray moves
        // along with its box, so boxes that were lifted still count.
        int Hits() => boxes.Count(static box =>
            Physics.Raycast(box.transform.position + Vector3.up * 5, Vector3.down, out RaycastHit hit) && hit.collider == box);
        Assert.Equal(30, Hits());
        // Still finite as a float, but its square is not. Only this box may be lost; the other 29
        // must be found, before and after a step, and all 30 once it is back at 9.
        boxes[3].transform.position = Vector3.right * 1e30f;
        Assert.Equal(29, Hits());
        for (int i = 10; i < 20; i++) boxes[i].transform.position += Vector3.up;
        PhysicsWorld.Step();
        Assert.Equal(29, Hits());
        boxes[3].transform.position = Vector3.right * 9;
        Assert.Equal(30, Hits());
    }

    [Fact]
    public void One_that_is_far_too_large_harms_no_other_and_is_found_once_it_fits()
    {
        using var stage = new Stage();
        var box = Shape<BoxCollider>(stage, "box", Vector3.zero, Vector3.one);
        var large = Shape<BoxCollider>(stage, "large", Vector3.right * 9, Vector3.one * 1e9f);
        bool IsFound(BoxCollider wanted) =>
            Physics.Raycast(wanted.transform.position + Vector3.up * 5, Vector3.down, out RaycastHit hit) && hit.collider == wanted;
        // Takes the box out, puts it back and moves it while it is too large. Its span of 1e9 also
        // covers the small box, which must still be found.
        large.enabled = false;
        large.enabled = true;
        large.transform.position += Vector3.right;
        Assert.Equal((true, false), (IsFound(box), IsFound(large)));
        large.transform.localScale = Vector3.one;
        Assert.Equal((true, true), (IsFound(box), IsFound(large)));
    }

    [Fact]
    public void The_nearest_hits_fill_the_buffer_and_triggers_only_when_asked_for()
    {
        using var stage = new Stage();
        // Made out of order, so that the order of creation cannot pass for that of distance. They
        // stand at z = 6, 2, 8 and 4, and the one named 1 is a trigger.
        foreach (int z in new[] { 3, 1, 4, 2 }) Shape<SphereCollider>(stage, $"{z}", new Vector3(0, 0, z * 2), Vector3.one).isTrigger = z == 1;
        var hits = new RaycastHit[2];
        Assert.Equal(2, Physics.RaycastNonAlloc(Vector3.zero, Vector3.forward, hits));
        // Three solid balls lie on the ray, but the buffer holds two: the nearest come first and 4
        // is left out. With triggers, 1 moves to the front and pushes 3 out.
        Assert.Equal("2 3", string.Join(' ', hits.Select(hit => hit.collider!.name)));
        Assert.Equal(2, Physics.RaycastNonAlloc(Vector3.zero, Vector3.forward, hits, triggers: true));
        Assert.Equal("1 2", string.Join(' ', hits.Select(hit => hit.collider!.name)));
    }

    [Fact]
    public void Shapes_follow_the_objects_above_them()
    {
        using var stage = new Stage();
        Transform car = stage.Add<MeshFilter>().transform;
        var wheel = new GameObject("wheel").AddComponent<SphereCollider>();
        wheel.transform.SetParent(car);
        for (int x = 1; x < 4; x++)
        {
            car.position = Vector3.right * (x * 10);
            Assert.True(Physics.Raycast(new Vector3(x * 10, 0, -5), Vector3.forward));
            // The place before the last move must be empty: for x = 1 that is 0, where the wheel
            // was made.
            Assert.False(Physics.Raycast(new Vector3(x * 10 - 10, 0, -5), Vector3.forward));
            Assert.Equal(x * 10, wheel.bounds.center.x);
        }
        car.gameObject.SetActive(false);
        Assert.False(Physics.Raycast(new Vector3(30, 0, -5), Vector3.forward));
    }

    [Fact]
    public void Hilly_ground_is_hit_everywhere_also_where_its_triangles_meet()
    {
        const int Side = 60;
        const float Step = 0.1f;
        using var stage = new Stage();
        static float Height(int x, int z) => MathF.Sin(x * 0.7f) * MathF.Cos(z * 0.4f);
        var corners = new Vector3[Side * Side];
        // Corners are numbered row by row: x is the remainder by Side, z the quotient, so 61 is
        // the second corner of the second row.
        for (int i = 0; i < corners.Length; i++) corners[i] = new Vector3(i % Side * Step, Height(i % Side, i / Side), i / Side * Step);
        // Each corner outside the last row and column starts a square of two triangles, 0 60 1 and
        // 1 60 61 for the first. This order makes them face up; reversed, rays from above would
        // pass through.
        int[] triangles = [.. Enumerable.Range(0, corners.Length - Side).Where(static i => i % Side < Side - 1)
            .SelectMany(static i => new[] { i, i + Side, i + 1, i + 1, i + Side, i + Side + 1 })];
        var mesh = new Mesh();
        mesh.SetVertices(corners);
        mesh.SetIndices(triangles, MeshTopology.Triangles, 0);
        var ground = stage.Add<MeshCollider>("ground");
        ground.sharedMesh = mesh;
        ground.transform.localScale = new Vector3(1, 2, 1);

        // Down onto each corner; then along the hills, where the first slope hides the next.
        for (int z = 1; z < Side - 1; z++)
        {
            // The rim is left out. At each inner corner six triangles meet, and a ray right onto
            // it must not slip through between them. The scale doubles the heights.
            for (int x = 1; x < Side - 1; x++)
            {
                Assert.True(Physics.Raycast(new Vector3(x * Step, 10, z * Step), Vector3.down, out RaycastHit hit), $"{x}, {z}");
                Assert.Equal(2 * Height(x, z), hit.point.y, 0.001f);
            }
        }
        Assert.True(Physics.Raycast(new Vector3(-1, 0.5f, 0.02f), Vector3.right, out RaycastHit slope));
        Assert.Equal(0.5f, slope.point.y, 0.001f);
        // The first slope climbs from 0 to about 1.29 within one step of 0.1, so height 0.5 is met
        // near x = 0.04. A hit on a later hill would lie well beyond 0.2.
        Assert.InRange(slope.point.x, 0, 2 * Step);
    }
}
