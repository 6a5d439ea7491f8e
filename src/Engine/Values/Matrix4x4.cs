/*
 * Stores a 4 x 4 matrix and leaves products, transposing, inverting and comparing to
 * System.Numerics, which reads the same 64 bytes through the two implicit conversions. Access by
 * element, row or column rests on GetColumn and SetColumn, which map an index to the fields.
 * Numerics multiplies row vectors, so there the same bits act as the transposed matrix; the
 * product therefore swaps its operands.
 */
using System;
using System.Runtime.CompilerServices;
using Numerics = System.Numerics;

namespace Engine;

/// <summary>4 x 4 floats, column by column; element mRC stands in row R and column C and multiplies column vectors.</summary>
/// <remarks>The bits are those of <see cref="System.Numerics.Matrix4x4"/>, which multiplies row vectors: its product is written the other way round.</remarks>
public partial struct Matrix4x4 : IEquatable<Matrix4x4>
{
    /// <summary>
    /// The order is the memory layout that the bit casts rely on: m00, m10, m20, m30 become M11,
    /// M12, M13, M14. Moving or adding a field breaks whatever goes through Numerics.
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
            // GetColumn returns a copy, so the changed element must be written back. A bad column
            // throws here, before anything has changed.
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
    /// Row R is column R of the transpose, so a bad row index throws the message about a column.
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
        // A row is spread over all four columns, so each step reads and rewrites one of them.
        for (int column = 0; column < 4; column++) this[index, column] = value[column];
    }

    public readonly Matrix4x4 transpose => Numerics.Matrix4x4.Transpose(this);
    /// <summary>
    /// A matrix and its transpose have the same determinant, so the row-vector reading needs no
    /// correction.
    /// </summary>
    public readonly float determinant => ((Numerics.Matrix4x4)this).GetDeterminant();

    /// <summary>All zero when the matrix cannot be inverted.</summary>
    public readonly Matrix4x4 inverse => Numerics.Matrix4x4.Invert(this, out var result) ? result : zero;

    /// <summary>
    /// The result applies b first, then a. Translate by 1 times Scale by 2 takes x = 3 to 6, then
    /// to 7.
    /// </summary>
    public static Matrix4x4 operator *(Matrix4x4 a, Matrix4x4 b) => Numerics.Matrix4x4.Multiply(b, a);
    public static Vector4 operator *(Matrix4x4 m, Vector4 v) => Numerics.Vector4.Transform(v, m);
    public static bool operator ==(Matrix4x4 a, Matrix4x4 b) => (Numerics.Matrix4x4)a == (Numerics.Matrix4x4)b;
    public static bool operator !=(Matrix4x4 a, Matrix4x4 b) => !(a == b);

    /// <summary>
    /// Copies the bits without transposing; BitCast demands that both types have the same size.
    /// </summary>
    public static implicit operator Numerics.Matrix4x4(Matrix4x4 m) => Unsafe.BitCast<Matrix4x4, Numerics.Matrix4x4>(m);
    public static implicit operator Matrix4x4(Numerics.Matrix4x4 m) => Unsafe.BitCast<Numerics.Matrix4x4, Matrix4x4>(m);

    public readonly bool Equals(Matrix4x4 other) => ((Numerics.Matrix4x4)this).Equals(other);
    public override readonly bool Equals(object? other) => other is Matrix4x4 m && Equals(m);
    public override readonly int GetHashCode() => ((Numerics.Matrix4x4)this).GetHashCode();

    /// <summary>One line per row.</summary>
    public override readonly string ToString() => $"{GetRow(0):F5}\n{GetRow(1):F5}\n{GetRow(2):F5}\n{GetRow(3):F5}";
}
