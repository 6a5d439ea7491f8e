using System.Runtime.CompilerServices;

namespace Engine.Tests;

public class MatrixTests
{
    static void Near(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 1e-4f, $"expected {expected:F5}, was {actual:F5}");

    static readonly Matrix4x4 s_parent = Matrix4x4.TRS(new(1, 0, 0), Quaternion.Euler(0, 90, 0), new(2, 2, 2));

    [Fact]
    public void Trs_scales_rotates_moves()
    {
        Near(new(7, 0, 0), s_parent.MultiplyPoint3x4(new(0, 0, 3)));
        Near(new(6, 0, 0), s_parent.MultiplyVector(new(0, 0, 3)));
        Near(new(0, 0, 3), s_parent.inverse.MultiplyPoint3x4(new(7, 0, 0)));
        Near(new(0, 90, 0), s_parent.rotation.eulerAngles);
        Near(new(2, 2, 2), s_parent.lossyScale);
        Assert.Equal(1, s_parent.m03);
        Assert.Equal(Matrix4x4.zero, Matrix4x4.Scale(new(1, 0, 1)).inverse);
    }

    [Fact]
    public void Product_applies_the_right_hand_side_first()
    {
        Matrix4x4 child = Matrix4x4.Translate(new(0, 0, 3));
        Near(new(7, 0, 0), (s_parent * child).position);
        Near(s_parent * (child * new Vector4(1, 2, 3, 1)), s_parent * child * new Vector4(1, 2, 3, 1));
    }

    [Fact]
    public void Bits_are_those_of_the_numerics_matrix_column_by_column()
    {
        var numerics = (System.Numerics.Matrix4x4)s_parent;
        Assert.Equal(s_parent.m03, numerics.M41);
        Assert.Equal(s_parent.m20, numerics.M13);
        Assert.Equal(64, Unsafe.SizeOf<Matrix4x4>());
        Assert.Equal(new Vector4(s_parent.m00, s_parent.m01, s_parent.m02, s_parent.m03), s_parent.GetRow(0));
    }

    [Fact]
    public void Projections_fill_the_clip_volume_from_minus_W_to_W()
    {
        Matrix4x4 view = Matrix4x4.Perspective(90, 2, 1, 100);
        Near(new(1, 1, -1), view.MultiplyPoint(new(2, 1, -1)));
        Near(new(-1, 0, 1), view.MultiplyPoint(new(-200, 0, -100)));
        Matrix4x4 flat = Matrix4x4.Ortho(-4, 4, -2, 2, 1, 11);
        Near(new(1, -1, -1), flat.MultiplyPoint(new(4, -2, -1)));
        Near(new(0, 0, 1), flat.MultiplyPoint(new(0, 0, -11)));
    }
}
