/*
 * Puts things that cannot be drawn among sound ones, and checks that the sound ones still appear
 * and that each fault is reported once, not in every frame. The constructor subscribes Listen to
 * the static log event, so _log holds what the engine says during a test, and Dispose unsubscribes
 * before the Stage goes. A second test empties and refills parts of a mesh.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>Things that cannot be drawn, beside others that can.</summary>
public sealed class FaultyThingTests : IDisposable
{
    readonly Stage _stage = new();
    readonly List<string> _log = [];

    public FaultyThingTests() => Application.logMessageReceived += Listen;

    public void Dispose()
    {
        Application.logMessageReceived -= Listen;
        _stage.Dispose();
    }

    void Listen(string message, string stackTrace, LogType type) => _log.Add(message);

    [Fact]
    public void Are_told_once_and_take_nothing_with_them()
    {
        var sound = new Material(Stage.MakeShader());
        _stage.AddCube("first", new Vector3(0, 0, 5), sound);
        // The cube itself is still drawn; only its texture, with no pixels, is at fault. The image
        // below uses the same material, yet the texture is to be named just once.
        var pictured = new Material(Stage.MakeShader("@property _MainTex texture white")) { mainTexture = new RenderTexture(0, 0, 0) { name = "no pixels" } };
        _stage.AddCube("without a picture", new Vector3(0, 0, 5), pictured);
        var empty = new Mesh { vertices = [Vector3.zero], subMeshCount = 0 };
        _stage.AddCube("without parts", new Vector3(0, 0, 5), sound).GetComponent<MeshFilter>()!.sharedMesh = empty;
        _stage.AddCube("beyond the parts", new Vector3(0, 0, 5), sound).firstStaticSubMesh = 7;
        var unfinished = _stage.Add<HalfWritten>("half written");
        (unfinished.sharedMaterial, unfinished.bounds) = (sound, new Bounds(new Vector3(0, 0, 5), Vector3.one));
        // A part index of -1 draws nothing and, unlike the culprits listed below, is passed over
        // without a message.
        Graphics.DrawMesh(BuiltinMeshes.Cube, Matrix4x4.identity, sound, 0, null, -1);
        _stage.AddCube("bare cube", new Vector3(0, 0, 5), [null]);
        var bare = _stage.Add<ParticleSystem>("bare particles");
        bare.GetComponent<ParticleSystemRenderer>()!.bounds = unfinished.bounds;
        bare.Simulate(1);
        _stage.AddCube("last", new Vector3(0, 0, 5), sound);
        var image = _stage.Add<Image>("image");
        image.rectTransform.SetParent(_stage.Add<Canvas>("canvas").transform, false);
        image.material = pictured;
        UiLayout.Update();
        _stage.AddCamera();
        // Its depth of -1 puts this camera before the sound one, so its failure comes while the
        // rest of the frame is still to be drawn.
        var lost = _stage.AddCamera(-1);
        (lost.name, lost.targetTexture) = ("lost camera", new RenderTexture(0, 4, 0));

        for (int frame = 0; frame < 3; frame++)
        {
            Stage.Device.ForgetDraws();
            CameraRendering.RenderAll();
            Assert.Equal(["canvas", "first", "last", "without a picture"], Stage.Drawn.Order());
        }
        string[] culprits = ["/bare cube", "/bare particles", "/beyond the parts", "/half written", "/lost camera", "'no pixels'"];
        Assert.All(culprits, name => Assert.Single(_log, message => message.Contains(name)));
        // Equal counts rule out any further message, such as one about the mesh without parts.
        Assert.Equal(culprits.Length, _log.Count);
    }

    /// <summary>Fails after it has asked for room.</summary>
    sealed class HalfWritten : DynamicRenderer
    {
        protected internal override void WriteGeometry(Camera camera, GeometryWriter writer)
        {
            writer.Begin(sharedMaterial);
            writer.AddQuads(1);
            // By now a quad has been reserved but not filled; what is drawn after it must not
            // suffer from that.
            throw new InvalidOperationException("on purpose");
        }
    }

    [Fact]
    public void An_emptied_part_of_a_mesh_reads_as_empty()
    {
        var mesh = new Mesh { vertices = [Vector3.zero, Vector3.up, Vector3.one], subMeshCount = 3 };
        for (int i = 0; i < 3; i++) mesh.SetIndices([0, 1, 2], MeshTopology.Triangles, i);
        mesh.SetIndices(ReadOnlySpan<int>.Empty, MeshTopology.Triangles, 2);
        // Part 0 lies before part 1 in the index buffer, so emptying it must leave part 1 reading
        // the same three indices.
        mesh.SetIndices(ReadOnlySpan<int>.Empty, MeshTopology.Triangles, 0);
        Assert.Equal(["", "0 1 2", ""], Enumerable.Range(0, 3).Select(i => string.Join(' ', mesh.GetIndices(i))));
        // Only three indices are left, so even an empty part has to start within 0 to 3.
        Assert.All(Enumerable.Range(0, 3), i => Assert.InRange(mesh.GetSubMesh(i).indexStart, 0, 3));
        mesh.SetIndices([2, 1, 0], MeshTopology.Triangles, 0);
        mesh.SetIndices([1, 1, 1], MeshTopology.Triangles, 2);
        // Refilling the outer parts must make room again without overwriting the middle one.
        Assert.Equal(["2 1 0", "0 1 2", "1 1 1"], Enumerable.Range(0, 3).Select(i => string.Join(' ', mesh.GetIndices(i))));
    }
}
