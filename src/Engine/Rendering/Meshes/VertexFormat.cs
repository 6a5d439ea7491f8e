/*
 * Measures and decodes single vertex attributes: SizeOf gives the byte count from which
 * MeshVertices builds strides, offsets and slices, and Read relies on the same widths, so a new
 * format has to be added to both.
 */
using System;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Measures and reads single vertex attributes in any of their formats.</summary>
static class VertexFormat
{
    /// <summary>
    /// The switch is worked out before the product, so three Float16 numbers take 3 * 2 = 6 bytes,
    /// without padding.
    /// </summary>
    internal static int SizeOf(in VertexAttributeDescriptor attribute) => attribute.Dimension * attribute.Format switch
    {
        VertexAttributeFormat.Float32 => 4,
        VertexAttributeFormat.Float16 or VertexAttributeFormat.UInt16 => 2,
        _ => 1,
    };

    internal static Vector4 Read(in VertexAttributeDescriptor attribute, ReadOnlySpan<byte> bytes)
    {
        // Numbers the attribute lacks keep these values; a color of three numbers thus gets alpha
        // 1.
        Vector4 value = new(0, 0, 0, attribute.Attribute == VertexAttribute.Color ? 1 : 0);
        for (int i = 0; i < attribute.Dimension; i++)
            value[i] = attribute.Format switch
            {
                VertexAttributeFormat.Float32 => MemoryMarshal.Read<float>(bytes[(i * 4)..]),
                VertexAttributeFormat.Float16 => (float)MemoryMarshal.Read<Half>(bytes[(i * 2)..]),
                VertexAttributeFormat.UInt16 => MemoryMarshal.Read<ushort>(bytes[(i * 2)..]),
                VertexAttributeFormat.UNorm8 => bytes[i] / 255f,
                _ => bytes[i],
            };
        return value;
    }
}
