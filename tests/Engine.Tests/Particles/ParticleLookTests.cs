/*
 * Checks what particles and trails look like: whether they are drawn at all, and with which
 * picture, size, colour, order and bounding box. Some tests step the whole host and read the names
 * in Stage.Drawn; others call the helpers for sheets, noise and sorting directly with particles
 * made by hand. Draw stands between the two: it sets up a system with one particle, lets the test
 * change it, simulates it and measures the vertices that are written.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public class ParticleLookTests
{
    [Fact]
    public void Particles_and_trails_are_drawn()
    {
        using var stage = new Stage();
        stage.AddCamera();
        var system = stage.Add<ParticleSystem>("sparks");
        system.transform.position = new Vector3(0, 0, 10);
        system.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = new Material(Stage.MakeShader());
        var trail = stage.Add<TrailRenderer>("trail");
        trail.sharedMaterial = new Material(Stage.MakeShader());
        // The trail has to move to have a length: 20 steps of 0.03 s carry it 3.8 units to the
        // right.
        for (int i = 0; i < 20; i++)
        {
            trail.transform.position = new Vector3(i * 0.2f, 0, 10);
            TestHost.Get().Step(0.03);
        }
        Assert.Contains("sparks", Stage.Drawn);
        Assert.Contains("trail", Stage.Drawn);

        GameObject sparks = system.gameObject;
        // Only the component goes; the object stays, and a second system on it has to be drawn
        // like the first.
        EngineObject.DestroyImmediate(system);
        sparks.AddComponent<ParticleSystem>();
        TestHost.Get().Step(0.5);
        // The draws of the first system bear the same name, so without forgetting them the last
        // check would hold even if the new system drew nothing.
        Stage.Device.ForgetDraws();
        TestHost.Get().Step(0.03);
        Assert.Contains("sparks", Stage.Drawn);
    }

    [Theory]
    [InlineData(0, 0.25f)]
    [InlineData(1, 0.5f)]
    [InlineData(2, 0.75f)]
    public void Pictures_of_a_sheet_follow_age_speed_or_time(int timeMode, float left)
    {
        // Four pictures side by side are each 0.25 wide. By age, 1/3 of the life times 4 is 1.33,
        // so picture 1 at 0.25. By speed, 6 in the range 0 to 10 gives 2.4, so picture 2 at 0.5.
        // By time, 7 pictures per second after 1 s wrap around to picture 3 at 0.75.
        var sheet = new ParticleTextureSheet
        {
            enabled = true, timeMode = timeMode, numTilesX = 4, fps = 7,
            speedRange = new Vector2(0, 10), frameOverTime = new ParticleCurve(1, AnimationCurve.Linear(0, 0, 1, 1)),
        };
        var particle = new Particle { Age = 1, Lifetime = 3, Velocity = Vector3.up * 6 };
        Assert.Equal(new Rect(left, 0, 0.25f, 1), SheetCell.Of(sheet, particle));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_trail_that_has_gone_takes_its_object_along_only_when_told_to(bool autodestruct)
    {
        using var stage = new Stage();
        var trail = stage.Add<TrailRenderer>();
        (trail.time, trail.autodestruct) = (0.2f, autodestruct);
        for (int i = 0; i < 4; i++)
        {
            trail.transform.position = Vector3.right * i;
            TestHost.Get().Step(0.05);
        }
        Assert.True(trail.positionCount >= 4);
        // Six steps make 0.3 s at rest, longer than the 0.2 s that a point of the trail lasts, so
        // nothing of it is left.
        for (int i = 0; i < 6; i++) TestHost.Get().Step(0.05);
        // A destroyed component compares equal to null, although the variable still holds a
        // reference.
        Assert.Equal(autodestruct, trail == null);
    }

    [Fact]
    public void Speed_sets_size_and_colour_and_noise_leads_neighbours_the_same_way()
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        (system.sizeBySpeed.enabled, system.sizeBySpeed.range, system.sizeBySpeed.size) =
            (true, new Vector2(0, 10), new ParticleCurve(2, AnimationCurve.Linear(0, 0, 1, 1)));
        (system.colorBySpeed.enabled, system.colorBySpeed.color) = (true, new Color(1, 0, 0, 1));
        var particle = new Particle { Velocity = Vector3.up * 5, Size = Vector3.one * 3, Color = Color.white, Lifetime = 1 };
        // Speed 5 lies halfway in the range, where the curve gives 0.5 times its scale of 2, so
        // the size stays 3. White times red leaves red.
        Assert.Equal((Vector3.one * 3, new Color(1, 0, 0, 1)), (system.SizeOf(particle), system.ColorOf(particle)));

        Vector3[] ways =
            [.. new[] { 0.3f, 0.31f, 40 }.Select(x => NoiseField.At(system.noise, new Particle { Position = Vector3.right * x, Lifetime = 1 }, 0))];
        // Places 0.01 apart must be led almost alike, and places about 40 apart clearly
        // differently; a constant field would pass the first check but not the second. The vectors
        // are printed on failure.
        Assert.True((ways[0] - ways[1]).magnitude < 0.1f && (ways[0] - ways[2]).magnitude > 0.2f && ways[0].magnitude < 4, string.Join(' ', ways));
    }

    /// <summary>What reaches beyond its box vanishes at the edge of the picture.</summary>
    [Fact]
    public void The_box_holds_particles_that_grow_stretch_or_keep_their_size_under_a_small_parent()
    {
        using var stage = new Stage();
        ParticleSystem system = stage.Add<ParticleSystem>();
        var renderer = system.GetComponent<ParticleSystemRenderer>()!;
        (system.main.startSpeed, system.shape.enabled) = (0, false);
        // Without speed and shape the particle stays at the system's place, so the box gets its
        // extent from the size alone.
        system.Simulate(0.1f);
        (system.sizeOverLifetime.enabled, system.sizeOverLifetime.size) = (true, 8);
        // A particle of size 8 reaches 4 to each side of its centre.
        Assert.True(renderer.bounds.extents.x >= 4);
        Transform parent = stage.Add<MeshFilter>().transform;
        parent.localScale = Vector3.one * 0.1f;
        // The parent's scale of 0.1 must not shrink the box, because by default the particles do
        // not shrink with it either.
        system.transform.SetParent(parent, false);
        Assert.True(renderer.bounds.extents.x >= 4);
        system.sizeOverLifetime.size = 0.1f;
        (renderer.renderMode, renderer.velocityScale, system.Store.Living[0].Velocity) = (ParticleRenderMode.Stretch, 1, Vector3.right * 30);
        // The size is now only 0.1, so the streak has to make the box. Under a tenth of the scale
        // a speed of 30 is 3 in the world, which with velocityScale 1 asks for a reach of 3.
        Assert.True(renderer.bounds.extents.x >= 3);
    }

    [Theory]
    [InlineData(false, "3 1 0 2")]
    [InlineData(true, "1 0 2 3")]
    public void The_nearest_particle_is_drawn_last_and_equal_ones_keep_their_order(bool parallel, string expected)
    {
        using var stage = new Stage();
        Camera camera = stage.AddCamera();
        camera.orthographic = parallel;
        // Seen in perspective the distances are 5, 6, 5 and about 9.8, so particle 3 is farthest
        // and comes first. With parallel rays only the depth counts, and its 4 makes it the
        // nearest and last. Particles 0 and 2 are equal and show whether the sort is stable.
        Vector3[] places = [new(0, 0, 5), new(0, 0, 6), new(0, 0, 5), new(9, 0, 4)];
        Particle[] particles = Array.ConvertAll(places, static place => new Particle { Position = place });
        Assert.Equal(expected, string.Join(' ', ParticleOrder.Sort(particles, ParticleSortMode.Distance, camera, Matrix4x4.identity).ToArray()));
    }

    /// <summary>One particle at a place before the camera, as it is drawn.</summary>
    static Bounds Draw(Stage stage, Vector3 place, Action<ParticleSystem, ParticleSystemRenderer, Camera> change)
    {
        Camera camera = stage.AddCamera();
        ParticleSystem system = stage.Add<ParticleSystem>();
        var renderer = system.GetComponent<ParticleSystemRenderer>()!;
        (system.main.startSpeed, system.shape.enabled, system.emission.rateOverTime) = (0, false, 0);
        system.emission.SetBursts([new ParticleBurst(0, 1)]);
        system.transform.position = place;
        // Raised far above the sizes tested here, so that the limit does not cut what is measured.
        renderer.maxParticleSize = 100;
        // The change comes before Simulate, so it already counts when the particle is born.
        change(system, renderer, camera);
        system.Simulate(0.01f);
        var writer = new GeometryWriter(null!);
        // Quads are turned towards the camera and so need it; meshes are written without it.
        if (renderer.renderMode == ParticleRenderMode.Mesh) ParticleMeshes.Write(system, renderer, writer);
        else ParticleQuads.Write(system, renderer, camera, writer);
        // The box starts at a vertex, because one that started at the origin would always contain
        // the origin too.
        var drawn = new Bounds(writer.Vertices[0].position, Vector3.zero);
        foreach (GeometryVertex vertex in writer.Vertices) drawn.Encapsulate(vertex.position);
        return drawn;
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(true, 8)]
    [InlineData(false, 0)]
    public void Stretched_particles_are_drawn_along_the_way_that_is_seen_and_keep_their_width(bool parallel, float aside)
    {
        using var stage = new Stage();
        Bounds drawn = Draw(stage, new Vector3(aside, 0, 5), (system, renderer, camera) =>
        {
            (renderer.renderMode, renderer.lengthScale, renderer.velocityScale) = (ParticleRenderMode.Stretch, 1, 0.5f);
            (system.velocityOverLifetime.enabled, system.velocityOverLifetime.y) = (true, -10);
            camera.orthographic = parallel;
        });
        // The width stays at the size of 1. The length is 1 from lengthScale plus speed 10 times
        // 0.5, which is 6. With parallel rays a place 8 units aside must give the same picture.
        Assert.Equal(1, drawn.size.x, 0.01f);
        Assert.Equal(6, drawn.size.y, 0.01f);
    }

    [Theory]
    [InlineData(ParticleRenderMode.Mesh, ParticleScaling.Hierarchy, 6)]
    [InlineData(ParticleRenderMode.Mesh, ParticleScaling.Local, 2)]
    [InlineData(ParticleRenderMode.Mesh, ParticleScaling.Shape, 1)]
    [InlineData(ParticleRenderMode.Billboard, ParticleScaling.Hierarchy, 6)]
    [InlineData(ParticleRenderMode.Billboard, ParticleScaling.Local, 2)]
    public void Sizes_follow_the_scale_that_the_system_names(ParticleRenderMode mode, ParticleScaling scaling, float expected)
    {
        using var stage = new Stage();
        // The space in which particles are simulated must make no difference to the size drawn.
        foreach (ParticleSpace space in new[] { ParticleSpace.Local, ParticleSpace.World })
        {
            Bounds drawn = Draw(stage, Vector3.forward * 50, (system, renderer, _) =>
            {
                Transform parent = stage.Add<MeshFilter>().transform;
                parent.localScale = Vector3.one * 3;
                system.transform.SetParent(parent, true);
                // Set after SetParent, which keeps the world pose and would rewrite the local
                // scale. With the parent's 3 and its own 2, Hierarchy gives 6, Local 2 and Shape
                // leaves the size at 1.
                system.transform.localScale = Vector3.one * 2;
                (renderer.renderMode, renderer.mesh, system.main.scalingMode, system.main.simulationSpace) = (mode, BuiltinMeshes.Cube, scaling, space);
            });
            Assert.Equal(expected, drawn.size.x, 0.01f);
            // The scale must change the particle's size and not push its place away from 50.
            Assert.Equal(50, drawn.center.z, 0.01f);
        }
    }
}
