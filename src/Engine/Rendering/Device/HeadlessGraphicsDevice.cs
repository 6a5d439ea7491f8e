using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// A device without a card: it clears and copies pixels in memory. A copy through a material
/// leaves the plain copy. Every shader and format counts as supported. Tests can have it write down what is drawn.
/// </summary>
public sealed class HeadlessGraphicsDevice : IGraphicsDevice
{
    readonly Dictionary<int, PixelGrid> _textures = [];
    readonly Dictionary<int, int> _targetTextures = [];
    readonly List<DrawRecord> _draws = [];
    int _lastId;
    int _target;
    PixelGrid _window = new(1280, 720);

    /// <summary>
    /// What was drawn since the last <see cref="ForgetDraws"/>, in order. Before the first one nothing is written down: a game that runs for hours would
    /// fill the memory.
    /// </summary>
    public IReadOnlyList<DrawRecord> Draws => _draws;
    internal bool IsRecording { get; private set; }

    /// <summary>Programs compiled so far.</summary>
    public int ProgramCount { get; private set; }
    /// <summary>Draw calls a card would have got; several records may share one.</summary>
    public int DrawCalls { get; private set; }
    /// <summary>Ranges of all these calls.</summary>
    internal int RangeCount { get; private set; }

    public Vector2Int WindowSize
    {
        get => new(_window.Width, _window.Height);
        set { if (value != WindowSize) _window = new PixelGrid(value.x, value.y); }
    }

    public bool HasCard => true;
    public int LargestTexture => 16384;
    public int UniformAlignment => 256;

    public void ForgetDraws()
    {
        IsRecording = true;
        _draws.Clear();
        (DrawCalls, RangeCount) = (0, 0);
    }

    internal void Record(in DrawRecord draw) => _draws.Add(draw);

    public bool Supports(TextureFormat format) => true;
    public bool Supports(RenderTextureFormat format) => true;

    public int CreateTexture(in TextureShape shape)
    {
        _textures[++_lastId] = new PixelGrid(shape.Width, shape.Height);
        return _lastId;
    }

    public void WriteTexture(int texture, int face, int level, RectInt area, ReadOnlySpan<byte> pixels)
    {
        if (face == 0 && level == 0) _textures[texture].Write(area, pixels);
    }

    public void GenerateMipmaps(int texture) { }
    public void SetSampling(int texture, FilterMode filter, TextureWrapMode wrap, int anisotropy) { }

    public int CreateTarget(in TargetShape shape, out int texture)
    {
        texture = CreateTexture(new TextureShape(shape.Width, shape.Height, TextureFormat.RGBA32, 1));
        _targetTextures[++_lastId] = texture;
        return _lastId;
    }

    public void ResolveTarget(int target) { }
    public int CreateBuffer(BufferKind kind) => ++_lastId;
    public void FillBuffer(int buffer, ReadOnlySpan<byte> data, BufferUse use) { }
    public void WriteBuffer(int buffer, int offset, ReadOnlySpan<byte> data) { }
    public int CreateVertexInput(ReadOnlySpan<VertexElement> elements, int indexBuffer) => ++_lastId;

    public DeviceProgram? CreateProgram(string vertexSource, string fragmentSource, out string messages)
    {
        messages = "";
        ProgramCount++;
        return new DeviceProgram(++_lastId, []);
    }

    public void Delete(DeviceObject kind, int id)
    {
        if (kind == DeviceObject.Texture) _textures.Remove(id);
        if (kind == DeviceObject.Target && _targetTextures.Remove(id, out int texture)) _textures.Remove(texture);
    }

    public void SetTarget(int target) => _target = target;

    public void Clear(bool color, bool depth, Color value, float depthValue)
    {
        if (color) Grid(_target).Fill((Color32)value);
    }

    public void FillUniforms(ReadOnlySpan<byte> data) { }
    public void SetUniforms(UniformBlock block, int offset, int size) { }
    public void SetProgram(int program) { }
    public void SetUniform(in ProgramUniform uniform, ReadOnlySpan<float> values) { }
    public void SetTexture(int unit, int texture) { }
    public void SetState(in DrawState state) { }

    public void Draw(int vertexInput, ReadOnlySpan<DrawRange> ranges, int instances)
    {
        DrawCalls++;
        RangeCount += ranges.Length;
    }

    public void Copy(int texture, int target) => Grid(target).CopyFrom(_textures[texture]);
    public void CopyWindow(int target) => Grid(target).CopyFrom(_window);
    public void ReadPixels(int target, RectInt area, Span<Color32> pixels) => Grid(target).Read(area, pixels);

    public void Dispose()
    {
        _textures.Clear();
        _targetTextures.Clear();
    }

    PixelGrid Grid(int target) => target == 0 ? _window : _textures[_targetTextures[target]];
}
