using System;

namespace Engine;

/// <summary>
/// What the renderer needs of a graphics card. Objects are numbers of the device, 0 is none (as a target: the window).
/// Everything belongs to the main thread. Rows of pixels count from the bottom; front faces are clockwise as seen.
/// </summary>
public interface IGraphicsDevice : IDisposable
{
    /// <summary>Size of the window's picture in pixels; kept up to date by the host.</summary>
    Vector2Int WindowSize { get; set; }
    int LargestTexture { get; }
    /// <summary>False when the processor draws, which takes its time for every sample.</summary>
    bool HasCard { get; }
    /// <summary>Offsets into the uniform data must be multiples of this.</summary>
    int UniformAlignment { get; }

    bool Supports(TextureFormat format);
    bool Supports(RenderTextureFormat format);

    int CreateTexture(in TextureShape shape);
    /// <summary>Writes a rectangle of one level; what was written around it stays. Compressed levels are written as a whole.</summary>
    void WriteTexture(int texture, int face, int level, RectInt area, ReadOnlySpan<byte> pixels);
    void GenerateMipmaps(int texture);
    void SetSampling(int texture, FilterMode filter, TextureWrapMode wrap, int anisotropy);

    /// <summary>Makes a target to draw into; <paramref name="texture"/> is its colour, or its depth when it has none.</summary>
    int CreateTarget(in TargetShape shape, out int texture);
    /// <summary>Brings what was drawn into the target's texture: joins samples and makes smaller levels.</summary>
    void ResolveTarget(int target);

    int CreateBuffer(BufferKind kind);
    /// <summary>Gives the buffer new contents; the old ones may still be in use by the card.</summary>
    void FillBuffer(int buffer, ReadOnlySpan<byte> data, BufferUse use);
    void WriteBuffer(int buffer, int offset, ReadOnlySpan<byte> data);
    /// <summary>Names where the vertex attributes lie; missing ones read white, straight up or zero.</summary>
    int CreateVertexInput(ReadOnlySpan<VertexElement> elements, int indexBuffer);

    /// <summary>Compiles and links; null with the compiler's messages when that fails.</summary>
    DeviceProgram? CreateProgram(string vertexSource, string fragmentSource, out string messages);

    void Delete(DeviceObject kind, int id);

    void SetTarget(int target);
    void Clear(bool color, bool depth, Color value, float depthValue);
    /// <summary>New uniform data for the draws that follow; <see cref="SetUniforms"/> points the blocks into it.</summary>
    void FillUniforms(ReadOnlySpan<byte> data);
    void SetUniforms(UniformBlock block, int offset, int size);
    void SetProgram(int program);
    void SetUniform(in ProgramUniform uniform, ReadOnlySpan<float> values);
    void SetTexture(int unit, int texture);
    void SetState(in DrawState state);
    /// <summary>Several ranges are parts of one mesh, of one topology, and are drawn one after the other.</summary>
    void Draw(int vertexInput, ReadOnlySpan<DrawRange> ranges, int instances);

    /// <summary>Copies the whole picture of a texture into a target, scaled to fit.</summary>
    void Copy(int texture, int target);
    /// <summary>Copies what the window shows so far into a target of the same size with one sample.</summary>
    void CopyWindow(int target);
    void ReadPixels(int target, RectInt area, Span<Color32> pixels);
}

public enum DeviceObject { Texture, Target, Buffer, VertexInput, Program }

public enum BufferKind { Vertices, Indices }

public enum BufferUse { Static, Dynamic, Once }

/// <summary>The blocks of uniform data that every shader may have, by binding point.</summary>
public enum UniformBlock { Camera = 0, Objects = 1, Material = 2, Lights = 3, Bones = 4 }

public readonly record struct TextureShape(int Width, int Height, TextureFormat Format, int Levels, bool IsCube = false);

public readonly record struct TargetShape(int Width, int Height, RenderTextureFormat Format, int DepthBits, int Samples, int Levels);

public readonly record struct VertexElement(VertexAttribute Attribute, VertexAttributeFormat Format, int Dimension, int Buffer, int Stride, int Offset);

public readonly record struct DrawRange(MeshTopology Topology, IndexFormat Format, int Start, int Count, int BaseVertex);

public enum UniformType { Float, Int, Matrix, Texture }

/// <summary>A uniform outside the blocks; a texture's location is its unit. It starts with the values that the code gives it.</summary>
public readonly record struct ProgramUniform(string Name, UniformType Type, int Location, int Components, int Length, float[] Initial);

/// <summary>A linked program and the uniforms that lie outside its blocks.</summary>
public sealed record DeviceProgram(int Id, ProgramUniform[] Uniforms);

public enum BlendFactor
{
    Zero = 0, One = 1, DstColor = 2, SrcColor = 3, OneMinusDstColor = 4, SrcAlpha = 5,
    OneMinusSrcColor = 6, DstAlpha = 7, OneMinusDstAlpha = 8, SrcAlphaSaturate = 9, OneMinusSrcAlpha = 10,
}

public enum CompareFunction { Disabled = 0, Never = 1, Less = 2, Equal = 3, LessEqual = 4, Greater = 5, NotEqual = 6, GreaterEqual = 7, Always = 8 }

public enum CullMode { Off = 0, Front = 1, Back = 2 }

/// <summary>How a draw meets what is there already.</summary>
public readonly record struct DrawState(
    BlendFactor SourceBlend, BlendFactor TargetBlend, CompareFunction DepthTest, CullMode Cull,
    bool DepthWrite, byte ColorMask, bool DepthClamp, bool Mirrored);

/// <summary>One renderer slot drawn with one pass. Without a renderer it was a mesh or a copy drawn by hand.</summary>
public readonly record struct DrawRecord(
    Camera? Camera, RenderTexture? Target, Renderer? Renderer, int Slot, Material? Material, Shader Shader, int Pass, string Keywords);
