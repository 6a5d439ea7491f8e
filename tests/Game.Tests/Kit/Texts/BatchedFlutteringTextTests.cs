/*
 * Runs the batched text renderer in a headless host and reads the result back from the meshes
 * below its owner. A test calls Warmup, which makes the fonts known, hands in texts through Show
 * and moves time on with _host.Step; Shown and Mesh then look at the enabled renderers. The number
 * behind _count rises with a text that is taken and falls when it ends. A pixel is 0.02 units
 * here, so a letter is 0.2 wide and the next starts 0.24 further on.
 */
using System;
using System.Linq;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Game.Tests.Kit.Texts;

public sealed unsafe class BatchedFlutteringTextTests : IDisposable
{
    const float Step = 0.125f;

    readonly HeadlessHost _host = TestHost.Get();
    readonly long _memory = UnsafeMemoryStat.GetSize();
    readonly GameObject _owner = new("texts");
    readonly GOU_BatchedFlutteringTextRenderer _texts;
    readonly int* _count = (int*)NativeMemory.AllocZeroed(sizeof(int));
    readonly FixedText32* _text = (FixedText32*)NativeMemory.AllocZeroed((nuint)sizeof(FixedText32));

    public BatchedFlutteringTextTests()
    {
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        _texts = _owner.AddComponent<GOU_BatchedFlutteringTextRenderer>()!;
        _texts.fonts.Add(SmallFont.Make());
        _texts.sortingOrder = 5;
    }

    public void Dispose()
    {
        // The owner goes before the buffers are freed, because the renderer still writes to _count
        // when it is destroyed.
        EngineObject.DestroyImmediate(_owner);
        Assert.Equal(_memory, UnsafeMemoryStat.GetSize());
        NativeMemory.Free(_count);
        NativeMemory.Free(_text);
    }

    MeshRenderer[] Shown => [.. _owner.GetComponentsInChildren<MeshRenderer>(true).Where(static renderer => renderer.enabled)];
    Mesh Mesh => Shown[0].GetComponent<MeshFilter>()!.sharedMesh!;

    bool Show(string text, float life = 1, Color color = default)
    {
        *_text = new FixedText32(text);
        return _texts.AddText(_text, Vector3.zero, life, 0, color, 1, _count);
    }

    static void Near(Vector3 expected, Vector3 actual) => Assert.True((expected - actual).magnitude < 1e-4f, $"{actual} instead of {expected}");

    [Fact]
    public void An_icon_swells_behind_its_text()
    {
        _texts.Warmup();
        Assert.True(Show("`12", color: new Color(1, 0.5f, 0, 1)));
        Assert.Equal(1, *_count);
        _host.Step(Step);
        Assert.Equal(0, *_count);
        SubMeshDescriptor shown = Mesh.GetSubMesh(0);
        Assert.Equal((12, 18), (shown.vertexCount, shown.indexCount));
        // An eighth of the life has gone. The text has risen by 0.8 * (1 - 0.875^8) = 0.5251 and
        // is 1.5 times its final size: the letters start at -0.22 * 1.5 = -0.33, with their top at
        // 0.2 * 1.5 + 0.5251 = 0.8251. The icon has the first four corners, and its alpha fades
        // like theirs, 255 * 0.875 = 223.
        Near(new Vector3(-0.495f, 1.0201f, 0), Mesh.vertices[0]);
        Near(new Vector3(-0.33f, 0.8251f, 0), Mesh.vertices[4]);
        Assert.Equal([new Color32(255, 255, 255, 223), new Color32(255, 128, 0, 223)], new[] { 0, 4 }.Select(corner => (Color32)Mesh.colors[corner]));
        _host.Step(Step);
        Near(new Vector3(-0.22f, 0.2f + 0.8f * (1 - MathF.Pow(0.75f, 8)), 0), Mesh.vertices[4]);
    }

    [Theory]
    [InlineData("1212121", 24, -0.7f, 0.2f)]
    [InlineData("`1212121", 24, -0.87f, 0.87f)]
    [InlineData("12\n1", 12, -0.22f, 0.4f)]
    [InlineData("1é2", 8, -0.22f, 0.2f)]
    [InlineData("1伤", 8, -0.22f, 0.2f)]
    [InlineData("1 2", 12, -0.34f, 0.2f)]
    [InlineData("`", 4, -0.3f, 0.3f)]
    public void A_text_lies_around_its_place(string text, int corners, float left, float top)
    {
        // Six signs are kept at most, the icon among them, so seven letters give 24 corners with
        // or without it. A sign that the font lacks leaves no gap, yet a space takes four corners
        // and its width: "1 2" starts at -(2 * 0.24 + 0.2) / 2 = -0.34.
        _texts.Warmup();
        Show(text, life: Step);
        _host.Step(Step);
        Assert.Equal(corners, Mesh.GetSubMesh(0).vertexCount);
        // With a life of one step the text is at its end but still shown, at its final size and
        // risen by the whole 0.8.
        Near(new Vector3(left, top + 0.8f, 0), Mesh.vertices[0]);
    }

    [Theory]
    [InlineData("`1", 60, 1.2f, 0.6f)]
    [InlineData("`1212", 60, 1.38f, 0.69f)]
    [InlineData("`1212", 15, 1.38f, 2.76f)]
    public void An_icon_keeps_its_proportions_behind_any_text(string text, int iconWidth, float width, float height)
    {
        _texts.fonts[0] = SmallFont.Make(iconWidth: iconWidth);
        _texts.Warmup();
        Show(text, life: Step);
        _host.Step(Step);
        // The icon is 1.5 times as wide as the letters, (3 * 0.24 + 0.2) * 1.5 = 1.38 for "1212",
        // but not narrower than its own 60 * 0.02 = 1.2, which decides behind "1". The height
        // follows from the icon's shape.
        Near(new Vector3(width, height, 0), Mesh.vertices[3] - Mesh.vertices[1]);
    }

    [Fact]
    public void A_font_without_the_icon_shows_the_text_alone()
    {
        _texts.fonts[0] = SmallFont.Make(hasIcon: false);
        _texts.Warmup();
        Show("`12");
        _host.Step(Step);
        Assert.Equal(8, Mesh.GetSubMesh(0).vertexCount);
    }

    [Fact]
    public void A_font_that_was_loaded_anew_has_its_own_letters()
    {
        _texts.Warmup();
        // Both fonts are named "Small 30", so the name cannot tell the new one from the one that
        // was warmed up.
        _texts.fonts[0] = SmallFont.Make(size: 2);
        Show("1", life: Step);
        _host.Step(Step);
        Near(new Vector3(0.4f, 0.8f, 0), Mesh.vertices[3] - Mesh.vertices[1]);
    }

    [Fact]
    public void What_cannot_be_shown_keeps_no_text()
    {
        Assert.False(Show(""));
        // No font is known before the warm-up.
        Assert.True(Show("1", life: Step));
        _host.Step(Step);
        Assert.Equal((1, 0), (*_count, Shown.Length));
        _host.Step(Step);
        Assert.Equal(0, *_count);
        _texts.Warmup();
        Show("1", life: 0);
        Show("1", life: -1);
        _host.Step(Step);
        _host.Step(Step);
        Assert.Empty(Shown);
        Show("1");
        EngineObject.DestroyImmediate(_texts);
        Assert.Equal(0, *_count);
        Assert.Empty(_owner.GetComponentsInChildren<MeshRenderer>(true));
    }

    [Fact]
    public void Thousands_float_without_new_memory_in_as_many_meshes_as_it_takes()
    {
        _texts.Warmup();
        for (int i = 0; i < 2501; i++) Show("12", life: 100);
        for (int i = 0; i < 30; i++) _host.Step(0.01);
        // 2501 texts of two letters need 20,008 corners. A mesh takes 20,000, and the last eight
        // go to a second one, drawn one sortingOrder higher.
        Assert.Equal(
            [(5, 20_000), (6, 8)],
            Shown.Select(static renderer => (renderer.sortingOrder, renderer.GetComponent<MeshFilter>()!.sharedMesh!.GetSubMesh(0).vertexCount)));
        long before = GC.GetAllocatedBytesForCurrentThread();
        _host.Step(0.01);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        EngineObject.DestroyImmediate(Shown[0].GetComponent<MeshFilter>()!.sharedMesh);
        _host.Step(0.01);
        Assert.Equal(2, Shown.Length);
    }

    [Fact]
    public void A_mesh_among_the_texts_leaves_them_whole()
    {
        _texts.Warmup();
        Material ink = _texts.fonts[0].material!;
        Mesh triangle = new() { vertices = [Vector3.zero, Vector3.up, Vector3.right] };
        triangle.SetIndices([2, 1, 0], MeshTopology.Triangles, 0);
        _texts.AppendMesh(triangle, ink);
        _texts.AppendMesh(triangle, ink);
        Assert.Equal([2, 1, 0, 5, 4, 3], Mesh.GetIndices(0));
        Assert.Equal(Vector3.right, Mesh.vertices[5]);
        Show("1");
        _host.Step(Step);
        Assert.Equal([0, 3, 1, 1, 3, 2], Mesh.GetIndices(0));

        // Whatever the time of the frame, it is in the next picture, and only there.
        var giver = _owner.AddComponent<Giver>()!;
        (giver.Texts, giver.Shape, giver.Ink) = (_texts, triangle, ink);
        // Update and LateUpdate give a triangle each, which makes six indices beside the six of
        // the letter. The second turn would find more if the triangles of the first picture had
        // stayed.
        for (int i = 0; i < 2; i++)
        {
            _host.Step(Step);
            Assert.Equal([6, 6], Shown.Select(static renderer => renderer.GetComponent<MeshFilter>()!.sharedMesh!.GetIndices(0).Length).Order());
        }
        EngineObject.DestroyImmediate(giver);
        _host.Step(Step);
        Assert.Single(Shown);

        triangle.vertices = new Vector3[20_001];
        Assert.Throws<ArgumentOutOfRangeException>(() => _texts.AppendMesh(triangle, ink));
        Assert.Single(Shown);
    }

    sealed class Giver : Behaviour
    {
        internal GOU_BatchedFlutteringTextRenderer Texts = null!;
        internal Mesh Shape = null!;
        internal Material Ink = null!;

        void Update() => Texts.AppendMesh(Shape, Ink);
        void LateUpdate() => Texts.AppendMesh(Shape, Ink);
    }
}
