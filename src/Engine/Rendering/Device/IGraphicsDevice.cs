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
    void Draw(int vertexInput, in DrawRange range, int instances);

    /// <summary>Copies the whole picture of a texture into a target, scaled to fit.</summary>
    void Copy(int texture, int target);
    /// <summary>Copies what the window shows so far into a target of the same size with one sample.</summary>
    void CopyWindow(int target);
    void ReadPixels(int target, RectInt area, Span<Color32> pixels);
}
