/*
 * Tests how faces with more than three corners are cut into triangles. Each row is written as a
 * model with a single face, built and loaded, and the area of the resulting triangles is compared
 * with that of the outline.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public sealed class ModelFaceTests : IDisposable
{
    readonly ContentFolder _content = new();

    public ModelFaceTests() => TestHost.Get();

    public void Dispose()
    {
        AssetBundle.UnloadAll(true);
        _content.Dispose();
    }

    /// <summary>
    /// The doorway takes 1 by 2 from a wall of 4 by 3, which leaves 10. The window's outline goes
    /// in to the hole and back along the same edge, so two corners occur twice, and 9 less 1 gives
    /// 8.
    /// </summary>
    [Theory]
    [InlineData("an L-shaped floor", 3, "0 0 2", "1 0 2", "1 0 1", "2 0 1", "2 0 0", "0 0 0")]
    [InlineData("a wall with a doorway", 10, "0 0 0", "1 0 0", "1 2 0", "2 2 0", "2 0 0", "4 0 0", "4 3 0", "0 3 0")]
    [InlineData("a wall with a window", 8, "0 0 0", "3 0 0", "3 3 0", "0 3 0", "0 0 0", "1 1 0", "1 2 0", "2 2 0", "2 1 0", "1 1 0")]
    [InlineData("an arrow of four corners", 2, "0 0 0", "0 2 2", "0 0 4", "0 1 2")]
    [InlineData("an edge with a corner on it", 4, "0 0 0", "1 0 0", "2 0 0", "2 2 0", "0 2 0")]
    public void A_face_covers_what_its_outline_holds(string name, float area, params string[] corners)
    {
        _content.Write("Resources/M.obj", $"o {name}\nv {string.Join("\nv ", corners)}\nf {string.Join(' ', Enumerable.Range(1, corners.Length))}\n");
        Mesh mesh = _content.BuildAndOpen().LoadAsset<GameObject>("Resources/M.obj")!.GetComponent<MeshFilter>()!.sharedMesh!;
        // The length of each cross product is twice the triangle's area, hence the halving below,
        // and its direction tells which way the triangle faces.
        Vector3[] triangles = [.. mesh.GetIndices(0).Select(index => mesh.vertices[index]).Chunk(3).Select(static c => Vector3.Cross(c[1] - c[0], c[2] - c[0]))];
        // Triangles beyond the outline would add to the first sum, and those that look back take from the second.
        Assert.Equal(area, triangles.Sum(static triangle => triangle.magnitude) / 2, 1e-4f);
        Assert.Equal(area, triangles.Aggregate(static (sum, triangle) => sum + triangle).magnitude / 2, 1e-4f);
    }
}
