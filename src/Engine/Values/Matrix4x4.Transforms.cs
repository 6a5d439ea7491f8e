using System;

namespace Engine;

public partial struct Matrix4x4
{
    /// <summary>Scales first, then rotates, then moves.</summary>
    public static Matrix4x4 TRS(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        float x = rotation.x * 2, y = rotation.y * 2, z = rotation.z * 2;
        float xx = rotation.x * x, yy = rotation.y * y, zz = rotation.z * z;
        float xy = rotation.x * y, xz = rotation.x * z, yz = rotation.y * z;
        float wx = rotation.w * x, wy = rotation.w * y, wz = rotation.w * z;
        return new Matrix4x4
        {
            m00 = (1 - yy - zz) * scale.x, m10 = (xy + wz) * scale.x, m20 = (xz - wy) * scale.x,
            m01 = (xy - wz) * scale.y, m11 = (1 - xx - zz) * scale.y, m21 = (yz + wx) * scale.y,
            m02 = (xz + wy) * scale.z, m12 = (yz - wx) * scale.z, m22 = (1 - xx - yy) * scale.z,
            m03 = position.x, m13 = position.y, m23 = position.z, m33 = 1,
        };
    }

    public static Matrix4x4 Translate(Vector3 v) => identity with { m03 = v.x, m13 = v.y, m23 = v.z };
    public static Matrix4x4 Rotate(Quaternion q) => TRS(Vector3.zero, q, Vector3.one);
    public static Matrix4x4 Scale(Vector3 v) => new() { m00 = v.x, m11 = v.y, m22 = v.z, m33 = 1 };

    /// <summary>Moved, rotated and scaled, with the division that a projection needs.</summary>
    public readonly Vector3 MultiplyPoint(Vector3 p)
    {
        Vector4 result = this * new Vector4(p.x, p.y, p.z, 1);
        return (Vector3)result / result.w;
    }

    /// <summary>As <see cref="MultiplyPoint"/> for a matrix that is no projection, and quicker.</summary>
    public readonly Vector3 MultiplyPoint3x4(Vector3 p) => new(
        m00 * p.x + m01 * p.y + m02 * p.z + m03,
        m10 * p.x + m11 * p.y + m12 * p.z + m13,
        m20 * p.x + m21 * p.y + m22 * p.z + m23);

    /// <summary>Rotated and scaled, not moved.</summary>
    public readonly Vector3 MultiplyVector(Vector3 v) => new(
        m00 * v.x + m01 * v.y + m02 * v.z,
        m10 * v.x + m11 * v.y + m12 * v.z,
        m20 * v.x + m21 * v.y + m22 * v.z);

    public readonly Vector3 position => new(m03, m13, m23);

    /// <summary>The lengths of the axes; x is negative when the matrix mirrors.</summary>
    public readonly Vector3 lossyScale
    {
        get
        {
            Vector3 x = new(m00, m10, m20), y = new(m01, m11, m21), z = new(m02, m12, m22);
            float side = Vector3.Dot(Vector3.Cross(x, y), z) < 0 ? -1 : 1;
            return new Vector3(x.magnitude * side, y.magnitude, z.magnitude);
        }
    }

    public readonly Quaternion rotation => Quaternion.LookRotation(new Vector3(m02, m12, m22), new Vector3(m01, m11, m21));

    /// <summary>Projection of a view that looks along -z to a clip volume from -w to w on all axes.</summary>
    public static Matrix4x4 Perspective(float verticalDegrees, float aspect, float near, float far)
    {
        float height = 1 / MathF.Tan(float.DegreesToRadians(verticalDegrees) / 2);
        return new Matrix4x4
        {
            m00 = height / aspect, m11 = height,
            m22 = (near + far) / (near - far), m23 = 2 * near * far / (near - far),
            m32 = -1,
        };
    }

    /// <summary>Parallel projection of a view that looks along -z to a clip volume from -1 to 1 on all axes.</summary>
    public static Matrix4x4 Ortho(float left, float right, float bottom, float top, float near, float far) => new()
    {
        m00 = 2 / (right - left), m03 = (left + right) / (left - right),
        m11 = 2 / (top - bottom), m13 = (bottom + top) / (bottom - top),
        m22 = 2 / (near - far), m23 = (near + far) / (near - far),
        m33 = 1,
    };
}
