/*
 * Checks directions, distances, angles, triangles and quaternions, with attention to input that
 * has no proper answer, such as two points in one place or a quaternion without length. Exact
 * comparison is used where the very value matters, and Near or a tolerance where rounding may
 * differ.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Math;

public class VectorTests
{
    static readonly Vector3 s_point = new(1, 2, 3);

    static void Near(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 1e-5f, $"expected {expected:F6}, was {actual:F6}");

    [Fact]
    public void Points_in_one_place_have_the_direction_that_callers_know()
    {
        // With no direction to give, a fixed vector comes back. It differs between the overloads
        // and need not have length 1, so callers cannot rely on a unit vector here.
        Assert.Equal(new Vector3(1, 1, 0), MathLib.GetDirection(s_point, s_point));
        Assert.Equal(Vector3.one, MathLib.GetDirectionFast(s_point, s_point));
        // Height is ignored, so these two points count as one place.
        Assert.Equal(Vector3.left, MathLib.GetDirection_XOZ(Vector3.zero, new(0, 5, 0)));
        Assert.Equal(Vector3.left, MathLib.GetDirection_XOZ_Fast(s_point, s_point));
        Assert.Equal(Vector2.one, MathLib.GetDirection(Vector2.up, Vector2.up));
    }

    [Fact]
    public void Directions_and_distances()
    {
        // Without the 7 the length is 5, which gives 3/5 and 4/5.
        Near(new(0.6f, 0, 0.8f), MathLib.GetDirection_XOZ(Vector3.zero, new(3, 7, 4)));
        // The fast version multiplies by the approximate InvSqrt(4): 2 * 0.49915406 = 0.99830812.
        Assert.Equal(0.99830812f, MathLib.GetDirectionFast(Vector2.zero, new Vector2(2, 0)).x);
        Assert.Equal(5, MathLib.GetDistance_XOZ(Vector3.zero, new(3, 100, 4)));
        Assert.Equal(0, MathLib.GetDistanceFast(s_point, s_point));
        Assert.Equal(3, MathLib.GetDistance(s_point, new Vector3(2, 4, 5)));
    }

    /// <summary>
    /// Both angles are kept from 0 to 2 pi. Looking down gives a small pitch, and looking up 45
    /// degrees gives 2 pi - pi / 4. Yaw runs from +z towards +x, and straight up, where it is
    /// undefined, gives pi / 2.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 0, 0, MathLib.PI_Div2)]
    [InlineData(1, 1, 0, MathLib.PI2 - MathLib.PI_Div4, MathLib.PI_Div2)]
    [InlineData(0, 0, 1, 0, 0)]
    [InlineData(-1, -1, 0, MathLib.PI_Div4, MathLib.PI2 - MathLib.PI_Div2)]
    [InlineData(0, 5, 0, MathLib.PI2 - MathLib.PI_Div2, MathLib.PI_Div2)]
    public void Pitch_and_yaw(float x, float y, float z, float pitch, float yaw)
    {
        Assert.Equal(pitch, MathLib.CalculatePitch(new(x, y, z)), 1e-3f);
        Assert.Equal(yaw, MathLib.CalculateYaw(new(x, y, z)), 1e-5f);
    }

    /// <summary>
    /// The corners are the origin, (1, 0, 0) and (0, 1, 0). The first three cases end at a corner,
    /// the next three on an edge, and the last drops straight onto the face.
    /// </summary>
    [Theory]
    [InlineData(-1, -1, 0, 0, 0, 0)]
    [InlineData(2, -1, 0, 1, 0, 0)]
    [InlineData(-1, 3, 0, 0, 1, 0)]
    [InlineData(0.5f, -1, 2, 0.5f, 0, 0)]
    [InlineData(-1, 0.5f, 2, 0, 0.5f, 0)]
    [InlineData(1, 1, 0, 0.5f, 0.5f, 0)]
    [InlineData(0.25f, 0.25f, 5, 0.25f, 0.25f, 0)]
    public void Closest_point_of_a_triangle(float x, float y, float z, float closestX, float closestY, float closestZ)
    {
        MathLib.ClosestPointOnTriangleToPoint(Vector3.zero, Vector3.right, Vector3.up, new(x, y, z), out Vector3 result);
        Near(new(closestX, closestY, closestZ), result);
    }

    [Fact]
    public void Components_may_be_changed_through_the_same_variable()
    {
        var v = new Color(1, 2, 3, 4);
        // The second argument is the variable being written. Doubling gives (2, 4, 6, 8), and
        // squaring that gives (4, 16, 36, 64).
        MathLib.AddSelf(ref v, v);
        MathLib.MulSelf(ref v, v);
        Assert.Equal(new Color(4, 16, 36, 64), v);
        // The factor is not clamped: 2 goes twice the way.
        Assert.Equal(new Vector2(2, 4), MathLib.Lerp(Vector2.zero, new Vector2(1, 2), 2));
    }

    [Fact]
    public void Quaternions()
    {
        // Quaternions too short to be normalised stay as they are, so nothing is divided by a
        // length near zero.
        foreach (Quaternion tiny in new Quaternion[] { default, new(1e-6f, 0, 0, 0) })
        {
            Quaternion q = tiny;
            MathLib.QNormalize(ref q);
            Assert.Equal(tiny, q);
        }
        var scaled = new Quaternion(0, 0, 3, 4);
        MathLib.QNormalize(ref scaled);
        Assert.Equal(new Quaternion(0, 0, 0.6f, 0.8f), scaled);
        // (0, 0, 0, -1) is the same rotation with the opposite sign, so there is nothing to turn.
        Assert.Equal(Quaternion.identity, MathLib.Slerp(Quaternion.identity, new(0, 0, 0, -1), 0.3f));
        // Half of 90 degrees is 45; z and w are the sine and cosine of 22.5 degrees.
        Quaternion half = MathLib.Slerp(Quaternion.identity, new(0, 0, 0.70710677f, 0.70710677f), 0.5f);
        Assert.Equal((0.38268343f, 0.9238795f), (half.z, half.w), (a, b) => System.Math.Abs(a.Item1 - b.Item1) + System.Math.Abs(a.Item2 - b.Item2) < 1e-6f);
    }
}
