/*
 * Keeps what skinning needs: the bind poses in an array of their own, and the bone weights as two
 * vertex attributes, BlendIndices and BlendWeight. The weights pass through SetArray, so the
 * vertices must be there first and the lengths must match.
 */
using System;

namespace Engine;

public sealed partial class Mesh
{
    Matrix4x4[] _bindposes = [];

    /// <summary>From the mesh's space to each bone's, in the pose the mesh was made in.</summary>
    public Matrix4x4[] bindposes
    {
        // Cloned on the way out and in, so neither side sees the other's later writes to its
        // array.
        get => (Matrix4x4[])_bindposes.Clone();
        set => _bindposes = (Matrix4x4[])value.Clone();
    }

    internal ReadOnlySpan<Matrix4x4> BindPoses => _bindposes;

    public BoneWeight[] boneWeights
    {
        get
        {
            RequireReadable();
            int bones = IndexOf(VertexAttribute.BlendIndices), weights = IndexOf(VertexAttribute.BlendWeight);
            // One attribute without the other says nothing, so both must be there.
            if (bones < 0 || weights < 0) return [];
            var values = new BoneWeight[vertexCount];
            for (int i = 0; i < values.Length; i++)
            {
                var bone = VertexFormat.Read(_layout[bones], VertexBytes(bones, i));
                var weight = VertexFormat.Read(_layout[weights], VertexBytes(weights, i));
                values[i] = new BoneWeight
                {
                    boneIndex0 = (int)bone.x, boneIndex1 = (int)bone.y, boneIndex2 = (int)bone.z, boneIndex3 = (int)bone.w,
                    weight0 = weight.x, weight1 = weight.y, weight2 = weight.z, weight3 = weight.w,
                };
            }
            return values;
        }
        set
        {
            // Four bone numbers share one uint, the first in the lowest byte: bones 3 and 7 give 3
            // + 7 * 256 = 1795.
            SetArray<uint>(VertexAttribute.BlendIndices, VertexAttributeFormat.UInt8, 4,
                Array.ConvertAll(value, w => (uint)(byte)w.boneIndex0 | (uint)(byte)w.boneIndex1 << 8 | (uint)(byte)w.boneIndex2 << 16 | (uint)(byte)w.boneIndex3 << 24));
            SetArray<Vector4>(VertexAttribute.BlendWeight, VertexAttributeFormat.Float32, 4,
                Array.ConvertAll(value, w => new Vector4(w.weight0, w.weight1, w.weight2, w.weight3)));
        }
    }
}
