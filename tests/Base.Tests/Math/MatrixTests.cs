/*
 * Checks the matrix helpers against known rotations and against the engine's own matrices. Vectors
 * are columns, so the translation stands in column 3 and the last row yields the divisor for
 * points.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Math;

public class MatrixTests
{
    [Fact]
    public void Quaternions_become_rotations()
    {
        // A quarter turn about z, which takes right to up.
        MathLib.ToMatrix4(out Matrix4x4 turn, new(0, 0, 0.70710677f, 0.70710677f));
        Assert.True(Vector3.Distance(Vector3.up, MathLib.MultiplyVector(turn, Vector3.right)) < 1e-6f);
        MathLib.ToMatrix3(out var unscaled, new(0, 0, 0, 2));
        Assert.Equal((1, 1, 1, 0), (unscaled.m00, unscaled.m11, unscaled.m22, unscaled.m01));
        // A half turn about x: y and z change sign.
        MathLib.ToMatrix3(out var half, new(1, 0, 0, 0));
        Assert.Equal((1, -1, -1), (half.m00, half.m11, half.m22));
    }

    [Fact]
    public void Products_and_parts_agree_with_the_engine()
    {
        Quaternion rotation = Quaternion.Euler(10, 20, 30);
        // Takes scale, rotation, position, the reverse of the order in Matrix4x4.TRS.
        MathLib.CreateFromSRT(out Matrix4x4 m, new(2, 3, 4), rotation, new(5, 6, 7));
        Matrix4x4 engine = Matrix4x4.TRS(new(5, 6, 7), rotation, new(2, 3, 4));
        MathLib.Mul(out Matrix4x4 square, m, m);
        Vector3 p = new(1, -2, 3);
        Assert.True(Vector3.Distance((engine * engine).MultiplyPoint(p), MathLib.MultiplyPoint(square, p)) < 1e-3f);
        Assert.True(Vector3.Distance(new(2, 3, 4), MathLib.Matrix_ExtractScale(m)) < 1e-5f);
        Assert.True(Quaternion.Angle(rotation, MathLib.Matrix_ExtractRotation(m)) < 0.05f);
        Assert.Equal(new Vector3(5, 6, 7), MathLib.Matrix_ExtractPosition(m));
        // The product may be written over one of its operands.
        Matrix4x4 copy = m;
        MathLib.Mul(out copy, copy, m);
        Assert.Equal(square, copy);
    }

    [Fact]
    public void The_last_row_divides_counts_and_stays()
    {
        Matrix4x4 m = Matrix4x4.identity;
        // This row makes the divisor equal to z, so (2, 4, 2) is divided by 2.
        m.SetRow(3, new Vector4(0, 0, 1, 0));
        Assert.Equal(new Vector3(1, 2, 1), MathLib.MultiplyPoint(m, new Vector3(2, 4, 2)));
        MathLib.Matrix_SetColumn0(ref m, new Vector4(4, 0, 0, 3));
        // The scale is the length of the whole column, last row included: the root of 16 + 9 is 5.
        Assert.Equal(5, MathLib.Matrix_ExtractScale(m).x);
        m = Matrix4x4.identity;
        MathLib.Matrix_SetColumn3(ref m, new Vector3(1, 2, 3));
        // A Vector3 leaves the last row of the column alone, so the 1 remains.
        Assert.Equal(new Vector4(1, 2, 3, 1), m.GetColumn(3));
        // The z of the point is ignored; the result takes its z of 3 from the translation.
        Assert.Equal(new Vector3(2, 4, 3), MathLib.TransformCoordXY(m, new Vector3(1, 2, 99)));
    }
}
