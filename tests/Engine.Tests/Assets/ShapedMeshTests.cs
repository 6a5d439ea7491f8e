/*
 * Builds meshes from descriptions of shapes and compares the winding of their triangles with their
 * normals; a misspelt shape has to stop the build with the name of its file. Each case has its own
 * content folder, and the bundles opened from it are unloaded before it is disposed.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public sealed class ShapedMeshTests : IDisposable
{
    readonly ContentFolder _content = new();

    public ShapedMeshTests() => TestHost.Get();

    public void Dispose()
    {
        AssetBundle.UnloadAll(true);
        _content.Dispose();
    }

    [Theory]
    [InlineData("""{"outline": [[0, 0], [1, 0.5], [0, 1]]}""")]
    [InlineData("""{"box": [1, 2, 3], "turn": [0, 0, 90], "scale": [1, 0.5, 1]}""")]
    [InlineData("""{"ground": {"hollow": [2, 2, 5, 1], "path": [[0, 0], [9, 9]]}}""")]
    [InlineData("""{"grass": {"tufts": 20}, "colors": ["#000000", "#ffffff"]}""")]
    public void Every_face_looks_where_its_normals_point(string shape)
    {
        _content.Write("Resources/M.mesh.asset", $$"""{"shapes": [{{shape}}]}""");
        Mesh mesh = _content.BuildAndOpen().LoadAsset<Mesh>("Resources/M.mesh.asset")!;

        var (vertices, normals) = (mesh.vertices, mesh.normals);
        bool isGrass = shape.Contains("grass");   // its blades are lit like the ground and seen from the south
        foreach (int[] corners in mesh.GetIndices(0).Chunk(3))
        {
            // The cross product of two edges points to the side from which the corners wind as
            // they should; its sign against the wanted direction is all that counts.
            Vector3 a = vertices[corners[0]], face = Vector3.Cross(vertices[corners[1]] - a, vertices[corners[2]] - a);
            Vector3 wanted = isGrass ? new Vector3(0, 0, -1) : normals[corners[0]] + normals[corners[1]] + normals[corners[2]];
            // The small negative limit leaves room for rounding, and a triangle without area gives
            // 0 and passes.
            Assert.InRange(Vector3.Dot(face, wanted), -1e-5f, float.MaxValue);
        }
    }

    [Fact]
    public void An_unknown_word_in_a_shape_is_told_with_its_file()
    {
        _content.Write("Resources/M.mesh.asset", """{"shapes": [{"sphere": 1}]}""");
        Assert.Contains("M.mesh.asset", Assert.ThrowsAny<Exception>(() => _content.Build()).Message);
    }
}
