namespace Engine;

/// <summary>4 x 4 floats, column by column; element mRC stands in row R and column C and multiplies column vectors.</summary>
public partial struct Matrix4x4
{
    public float m00, m10, m20, m30, m01, m11, m21, m31, m02, m12, m22, m32, m03, m13, m23, m33;
}
