/*
 * Runs the simple text renderer in a headless host and reads the one mesh that it fills on its
 * owner. Show hands in a text at x = 100, and the next _host.Step brings it into the mesh. With
 * pixelsPerUnit and size at 0 a pixel is one unit, so corners can be compared in the pixels of
 * SmallFont.
 */
using System;
using System.Linq;
using Engine;
using ZUVovadar;

namespace Game.Tests.Kit.Texts;

public sealed class SimpleFlutteringTextTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _owner = new("texts");
    readonly GOU_SimpleFlutteringTextRenderer _texts;

    public SimpleFlutteringTextTests()
    {
        _owner.AddComponent<MeshFilter>();
        _owner.AddComponent<MeshRenderer>();
        _texts = _owner.AddComponent<GOU_SimpleFlutteringTextRenderer>()!;
        _texts.m_font = SmallFont.Make();
    }

    public void Dispose() => EngineObject.DestroyImmediate(_owner);

    Mesh Mesh => _owner.GetComponent<MeshFilter>()!.sharedMesh!;

    void Show(string text, float life = 1, int pixelsPerUnit = 0, float size = 0) =>
        _texts.Generate(text, new Vector3(100, 0, 0), Vector3.zero, Vector3.one * size, new Color32(10, 20, 30, 40), life, pixelsPerUnit);

    [Theory]
    [InlineData("12", 8, -11, 10)]
    [InlineData("12121212", 20, -29, 10)]
    [InlineData("1x2", 8, -11, 10)]
    [InlineData("1 2", 12, -17, 10)]
    [InlineData(@"1\n2", 8, -5, 20)]
    [InlineData("1伤", 8, -11, 10)]
    public void A_text_lies_around_its_place(string text, int corners, float left, float top)
    {
        // Five signs are kept at most, so eight letters give 20 corners and start at -(4 * 12 +
        // 10) / 2 = -29. A backslash followed by an n breaks the line.
        Show(text);
        _host.Step(0.25);
        Assert.Equal(corners, Mesh.vertexCount);
        Assert.Equal(corners / 4 * 6, Mesh.GetIndices(0).Length);
        Assert.Equal(new Vector3(100 + left, top + 0.25f, 0), Mesh.vertices[0]);
        Assert.Equal(100 - left, Mesh.vertices.Max(static corner => corner.x));
        Color32 ink = Mesh.colors[0];
        // The alpha of 40 that was handed in plays no part: three quarters of the life are left,
        // and 255 * 0.75 = 191.
        Assert.Equal(new Color32(10, 20, 30, 191), ink);
    }

    [Fact]
    public void Pixels_are_scaled_and_the_text_is_in_view_wherever_it_is()
    {
        Show("1", life: 0.5f, pixelsPerUnit: 10, size: 2);
        _host.Step(0.25);
        // Ten pixels, at 10 to the unit and size 2, are 2 units wide, half of them left of 100.
        // The rise of 0.25 is not scaled.
        Assert.Equal(new Vector3(99, 2.25f, 0), Mesh.vertices[0]);
        Assert.True(Mesh.bounds.Contains(Mesh.vertices[0]));
        Assert.Equal(128, ((Color32)Mesh.colors[0]).a);
    }

    [Fact]
    public void Each_ends_in_its_time_and_the_mesh_comes_back_when_it_was_cleared()
    {
        foreach (float life in new[] { 0, -1, 0.3f, 0.5f }) Show("12", life);
        Show("", 9);
        _host.Step(0.2);
        // The two texts with life left have 8 corners each; the lives of 0 and -1 and the empty
        // text add none.
        Assert.Equal(16, Mesh.vertexCount);
        _host.Step(0.2);
        Assert.Equal((8, true), (Mesh.vertexCount, _owner.GetComponent<MeshRenderer>()!.enabled));
        _host.Step(0.2);
        Assert.Equal((0, false), (Mesh.vertexCount, _owner.GetComponent<MeshRenderer>()!.enabled));
        Show("1");
        _texts.Clear();
        Assert.True(Mesh == null);
        Show("2");
        _host.Step(0.2);
        Assert.Equal(("<SimpleFlutteringTextRenderer>", 4), (Mesh!.name, Mesh.vertexCount));
        _texts.enabled = false;
        _host.Step(0.1);
        Assert.True(Mesh == null);
    }

    [Fact]
    public void Texts_float_without_new_memory_and_none_overruns_the_mesh()
    {
        for (int i = 0; i < 2001; i++) Show("12121", 100);
        for (int i = 0; i < 30; i++) _host.Step(0.01);
        long before = GC.GetAllocatedBytesForCurrentThread();
        _host.Step(0.01);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        // 2001 texts of five letters would need 40,020 corners, so the last one finds no room.
        Assert.Equal(40_000, Mesh.vertexCount);
    }
}
