using System;

namespace Engine;

public enum MeshTopology { Triangles = 0, Lines = 3, LineStrip = 4, Points = 5 }

public enum IndexFormat { UInt16 = 0, UInt32 = 1 }

/// <summary>What the numbers of a vertex mean; the numbers are those of the shader attributes.</summary>
public enum VertexAttribute { Position = 0, Normal = 1, Tangent = 2, Color = 3, TexCoord0 = 4, TexCoord1 = 5, BlendIndices = 6, BlendWeight = 7, Custom = 8 }

public enum VertexAttributeFormat { Float32 = 0, Float16 = 1, UNorm8 = 2, UInt8 = 6, UInt16 = 8 }

public readonly record struct VertexAttributeDescriptor(
    VertexAttribute Attribute, VertexAttributeFormat Format = VertexAttributeFormat.Float32, int Dimension = 3, int Stream = 0);

/// <summary>Checks and notices that a mesh change may leave out.</summary>
[Flags]
public enum MeshUpdateFlags { Default = 0, DontValidateIndices = 1, DontResetBoneBounds = 2, DontNotifyMeshUsers = 4, DontRecalculateBounds = 8, All = -1 }

/// <summary>A range of a mesh's indices that is drawn with one material.</summary>
public struct SubMeshDescriptor
{
    public Bounds bounds;
    public MeshTopology topology;
    public int indexStart, indexCount, baseVertex, firstVertex, vertexCount;

    public SubMeshDescriptor(int indexStart, int indexCount, MeshTopology topology = MeshTopology.Triangles) =>
        (this.indexStart, this.indexCount, this.topology) = (indexStart, indexCount, topology);
}

/// <summary>Up to four bones that move a vertex; the weights add up to 1.</summary>
public struct BoneWeight
{
    public float weight0, weight1, weight2, weight3;
    public int boneIndex0, boneIndex1, boneIndex2, boneIndex3;
}
