/*
 * Provides the matrices that move, turn, scale and project points. Products, inverse, transpose
 * and determinant are left to System.Numerics through conversions that reinterpret the same 64
 * bytes, while building and taking apart a transform is done here element by element. Points go
 * through MultiplyPoint or MultiplyPoint3x4, directions through MultiplyVector. TRS builds a
 * transform; position, rotation and lossyScale read one back, as far as it has no shear.
 */
using System;
using System.Runtime.CompilerServices;
using Numerics = System.Numerics;

namespace Engine;

/// <summary>4 x 4 floats, column by column; element mRC stands in row R and column C and multiplies column vectors.</summary>
/// <remarks>The bits are those of <see cref="System.Numerics.Matrix4x4"/>, which multiplies row vectors: its product is written the other way round.</remarks>
public struct Matrix4x4 : IEquatable<Matrix4x4>
{
    /// <summary>
    /// The order of the fields is what the casts to and from Numerics rely on: each column here
    /// lies where Numerics keeps a row, so m03, m13, m23 are its M41, M42, M43. Moving a field
    /// breaks every operation that goes through them.
    /// </summary>
    public float m00, m10, m20, m30, m01, m11, m21, m31, m02, m12, m22, m32, m03, m13, m23, m33;

    public Matrix4x4(Vector4 column0, Vector4 column1, Vector4 column2, Vector4 column3)
    {
        (m00, m10, m20, m30) = (column0.x, column0.y, column0.z, column0.w);
        (m01, m11, m21, m31) = (column1.x, column1.y, column1.z, column1.w);
        (m02, m12, m22, m32) = (column2.x, column2.y, column2.z, column2.w);
        (m03, m13, m23, m33) = (column3.x, column3.y, column3.z, column3.w);
    }

    public static Matrix4x4 zero => default;
    public static Matrix4x4 identity => new() { m00 = 1, m11 = 1, m22 = 1, m33 = 1 };

    public float this[int row, int column]
    {
        readonly get => GetColumn(column)[row];
        set
        {
            // GetColumn returns a copy, so the changed column has to be written back.
            Vector4 changed = GetColumn(column);
            changed[row] = value;
            SetColumn(column, changed);
        }
    }

    public readonly Vector4 GetColumn(int index) => index switch
    {
        0 => new(m00, m10, m20, m30),
        1 => new(m01, m11, m21, m31),
        2 => new(m02, m12, m22, m32),
        3 => new(m03, m13, m23, m33),
        _ => throw new IndexOutOfRangeException($"Matrix4x4 has no column {index}"),
    };

    /// <summary>
    /// Transposes the whole matrix for one row; columns are the cheaper way to read.
    /// </summary>
    public readonly Vector4 GetRow(int index) => transpose.GetColumn(index);

    public void SetColumn(int index, Vector4 value)
    {
        switch (index)
        {
            case 0: (m00, m10, m20, m30) = (value.x, value.y, value.z, value.w); break;
            case 1: (m01, m11, m21, m31) = (value.x, value.y, value.z, value.w); break;
            case 2: (m02, m12, m22, m32) = (value.x, value.y, value.z, value.w); break;
            case 3: (m03, m13, m23, m33) = (value.x, value.y, value.z, value.w); break;
            default: throw new IndexOutOfRangeException($"Matrix4x4 has no column {index}");
        }
    }

    public void SetRow(int index, Vector4 value)
    {
        // Each step reads and writes a whole column, changing just the element in this row.
        for (int column = 0; column < 4; column++) this[index, column] = value[column];
    }

    public readonly Matrix4x4 transpose => Numerics.Matrix4x4.Transpose(this);
    /// <summary>
    /// A matrix and its transpose have the same determinant, so the other layout makes no
    /// difference here.
    /// </summary>
    public readonly float determinant => ((Numerics.Matrix4x4)this).GetDeterminant();

    /// <summary>All zero when the matrix cannot be inverted.</summary>
    public readonly Matrix4x4 inverse => Numerics.Matrix4x4.Invert(this, out var result) ? result : zero;

    /// <summary>
    /// The operands are swapped for Numerics, so a * b applies b first and then a, as column
    /// vectors need it: parent * child takes a point from the child to the parent's surroundings.
    /// </summary>
    public static Matrix4x4 operator *(Matrix4x4 a, Matrix4x4 b) => Numerics.Matrix4x4.Multiply(b, a);
    /// <summary>
    /// Numerics multiplies a row vector from the left; with rows and columns exchanged in memory
    /// that is this matrix times a column vector.
    /// </summary>
    public static Vector4 operator *(Matrix4x4 m, Vector4 v) => Numerics.Vector4.Transform(v, m);
    public static bool operator ==(Matrix4x4 a, Matrix4x4 b) => (Numerics.Matrix4x4)a == (Numerics.Matrix4x4)b;
    public static bool operator !=(Matrix4x4 a, Matrix4x4 b) => !(a == b);

    /// <summary>
    /// BitCast copies the bits and demands that both types have the same size, so no field may be
    /// added to this struct.
    /// </summary>
    public static implicit operator Numerics.Matrix4x4(Matrix4x4 m) => Unsafe.BitCast<Matrix4x4, Numerics.Matrix4x4>(m);
    public static implicit operator Matrix4x4(Numerics.Matrix4x4 m) => Unsafe.BitCast<Numerics.Matrix4x4, Matrix4x4>(m);

    public readonly bool Equals(Matrix4x4 other) => ((Numerics.Matrix4x4)this).Equals(other);
    public override readonly bool Equals(object? other) => other is Matrix4x4 m && Equals(m);
    public override readonly int GetHashCode() => ((Numerics.Matrix4x4)this).GetHashCode();

    /// <summary>One line per row.</summary>
    public override readonly string ToString() => $"{GetRow(0):F5}\n{GetRow(1):F5}\n{GetRow(2):F5}\n{GetRow(3):F5}";

    /// <summary>Scales first, then rotates, then moves.</summary>
    public static Matrix4x4 TRS(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        // Expects a rotation of length 1; another length would also scale and distort. The factor
        // 2 of the formula is taken in here once. A quarter turn about z has z = w = 0.7071, so zz
        // and wz are 1, m00 is 0 and m10 is 1: the x axis turns to y.
        float x = rotation.x * 2, y = rotation.y * 2, z = rotation.z * 2;
        float xx = rotation.x * x, yy = rotation.y * y, zz = rotation.z * z;
        float xy = rotation.x * y, xz = rotation.x * z, yz = rotation.y * z;
        float wx = rotation.w * x, wy = rotation.w * y, wz = rotation.w * z;
        // Each scale multiplies a whole column, the image of one axis, and so acts before the
        // rotation. The last row stays 0, 0, 0, 1, which MultiplyPoint3x4 takes for granted.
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
    /// <summary>
    /// Set up from zero rather than identity, so m33 has to be given; without it no point could be
    /// moved.
    /// </summary>
    public static Matrix4x4 Scale(Vector3 v) => new() { m00 = v.x, m11 = v.y, m22 = v.z, m33 = 1 };

    /// <summary>Moved, rotated and scaled, with the division that a projection needs.</summary>
    public readonly Vector3 MultiplyPoint(Vector3 p)
    {
        // The 1 as fourth part lets the last column move the point. A projection leaves the depth
        // in w, and a point with w = 0 has no finite result.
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
            // The columns are the images of the three axes, so their lengths are the scales.
            Vector3 x = new(m00, m10, m20), y = new(m01, m11, m21), z = new(m02, m12, m22);
            // The sign of the volume they span tells a mirrored matrix, but not which axis was
            // mirrored. It is put on x by agreement: a scale of (1, -1, 1) comes back as (-1, 1,
            // 1).
            float side = Vector3.Dot(Vector3.Cross(x, y), z) < 0 ? -1 : 1;
            return new Vector3(x.magnitude * side, y.magnitude, z.magnitude);
        }
    }

    /// <summary>
    /// Looks along the z axis with the y axis as up. The x axis is not read, so mirroring along it
    /// does not show.
    /// </summary>
    public readonly Quaternion rotation => Quaternion.LookRotation(new Vector3(m02, m12, m22), new Vector3(m01, m11, m21));

    /// <summary>Projection of a view that looks along -z to a clip volume from -w to w on all axes.</summary>
    public static Matrix4x4 Perspective(float verticalDegrees, float aspect, float near, float far)
    {
        // Half the angle counts, from the middle to the upper edge: 90 degrees give 1 / tan 45 =
        // 1.
        float height = 1 / MathF.Tan(float.DegreesToRadians(verticalDegrees) / 2);
        // The -1 in m32 puts the distance in front of the viewer into w. With near 1 and far 3,
        // m22 is -2 and m23 is -3: z = -1 gives -1 / 1 = -1 and z = -3 gives 3 / 3 = 1. Near and
        // far must differ, and aspect must not be 0.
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
