using System.Runtime.InteropServices;

namespace Engine;

/// <summary>What the vertex stage knows of one object: three rows of its matrix, then its place in the lightmap.</summary>
[StructLayout(LayoutKind.Sequential)]
struct ObjectBlock
{
    /// <summary>Objects that fit the smallest block every device has room for.</summary>
    internal const int MostObjects = 256;
    internal const int Size = MostObjects * 64;

    internal Vector4 Row0, Row1, Row2, LightmapScaleOffset;

    internal ObjectBlock(in Matrix4x4 m, Vector4 lightmap)
    {
        Row0 = new Vector4(m.m00, m.m01, m.m02, m.m03);
        Row1 = new Vector4(m.m10, m.m11, m.m12, m.m13);
        Row2 = new Vector4(m.m20, m.m21, m.m22, m.m23);
        LightmapScaleOffset = lightmap;
    }
}
