/*
 * Describes the device's resources and draws as plain values that compare by content. Creating a
 * texture or target takes a shape and returns the number by which later calls name it.
 */
namespace Engine;

/// <summary>
/// Goes with the number to Delete; for a Target the headless device also removes the texture made
/// with it.
/// </summary>
public enum DeviceObject { Texture, Target, Buffer, VertexInput, Program }

public enum BufferKind { Vertices, Indices }

public enum BufferUse { Static, Dynamic, Once }

/// <summary>The blocks of uniform data that every shader may have, by binding point.</summary>
public enum UniformBlock { Camera = 0, Objects = 1, Material = 2, Lights = 3, Bones = 4 }

public readonly record struct TextureShape(int Width, int Height, TextureFormat Format, int Levels, bool IsCube = false);

public readonly record struct TargetShape(int Width, int Height, RenderTextureFormat Format, int DepthBits, int Samples, int Levels);

public readonly record struct VertexElement(VertexAttribute Attribute, VertexAttributeFormat Format, int Dimension, int Buffer, int Stride, int Offset);

public readonly record struct DrawRange(MeshTopology Topology, IndexFormat Format, int Start, int Count, int BaseVertex);
