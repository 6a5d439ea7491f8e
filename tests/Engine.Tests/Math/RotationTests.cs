/*
 * Checks rotations by applying them to known directions and comparing the outcome with
 * hand-computed vectors or with turns built by AngleAxis. The two Near helpers carry the
 * comparisons that allow for rounding, while results that must be the identity are compared
 * exactly.
 */
using System;

namespace Engine.Tests;

public class RotationTests
{
    static void Near(Vector3 expected, Vector3 actual, float within = 1e-4f) =>
        Assert.True(Vector3.Distance(expected, actual) <= within, $"expected {expected:F5}, was {actual:F5}");

    static void Near(Quaternion expected, Quaternion actual) =>
        Assert.True(Quaternion.Angle(expected, actual) < 0.01f, $"expected {expected}, was {actual}");

    [Fact]
    public void Euler_turns_about_Z_then_X_then_Y_and_reads_back()
    {
        Quaternion q = Quaternion.Euler(10, 20, 30);
        Assert.Equal("(0.12768, 0.14488, 0.23930, 0.95155)", q.ToString());
        // Z leaves forward alone, X tilts it to (0, -sin 10, cos 10), and Y spreads 0.98481 into
        // 0.98481 * sin 20 = 0.33682 and 0.98481 * cos 20 = 0.92542.
        Near(new Vector3(0.33682f, -0.17365f, 0.92542f), q * Vector3.forward, 1e-5f);
        Near(new Vector3(10, 20, 30), q.eulerAngles);
        // In a product the rightmost turn applies first, hence Z stands last.
        Near(Quaternion.AngleAxis(20, Vector3.up) * Quaternion.AngleAxis(10, Vector3.right) * Quaternion.AngleAxis(30, Vector3.forward), q);
        Near(Vector3.right, Quaternion.Euler(0, 90, 0) * Vector3.forward);
        Near(new Vector3(0, -0.70711f, 0.70711f), Quaternion.Euler(45, 0, 0) * Vector3.forward);
    }

    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(0, 180, 0)]
    [InlineData(90, 40, 0)]
    [InlineData(270, 40, 0)]
    [InlineData(300, 359, 181)]
    [InlineData(89.9f, 10, 20)]
    public void Euler_angles_read_back_from_zero_to_360(float x, float y, float z)
    {
        Vector3 read = Quaternion.Euler(x, y, z).eulerAngles;
        // At x = 90 or 270 the Y and Z turns share one axis, so only their combination is defined;
        // these rows expect all of it in y. Near there, small rounding moves the angles far, hence
        // the wider tolerance.
        Near(new Vector3(x, y, z), read, 0.05f);
        Near(Quaternion.Euler(x, y, z), Quaternion.Euler(read));
    }

    [Fact]
    public void Look_rotation_keeps_up_and_survives_parallel_or_missing_input()
    {
        Quaternion q = Quaternion.LookRotation(new Vector3(1, -1, 0), Vector3.up);
        Near(new Vector3(1, -1, 0).normalized, q * Vector3.forward);
        // Forward is not at a right angle to up here; right is still level, as up × (1, -1, 0)
        // gives (0, 0, -1).
        Near(new Vector3(0, 0, -1), q * Vector3.right);
        Near(Vector3.up, Quaternion.LookRotation(Vector3.up, Vector3.up) * Vector3.forward);
        Near(Vector3.back, Quaternion.LookRotation(Vector3.back, Vector3.up) * Vector3.forward);
        Assert.Equal(Quaternion.identity, Quaternion.LookRotation(Vector3.zero, Vector3.up));
    }

    [Fact]
    public void From_to_takes_the_shortest_turn_also_between_opposite_directions()
    {
        Near(Quaternion.AngleAxis(90, Vector3.up), Quaternion.FromToRotation(Vector3.forward * 3, Vector3.right));
        // Between opposite directions many axes are equally short, so the turned vector is checked
        // rather than the rotation.
        foreach (Vector3 v in new[] { Vector3.up, Vector3.right, Vector3.forward, new(1, 2, 3) })
            Near(-v.normalized, Quaternion.FromToRotation(v, -v) * v.normalized);
        Assert.Equal(Quaternion.identity, Quaternion.FromToRotation(Vector3.zero, Vector3.up));
    }

    [Theory]
    [InlineData(-1, -60)]
    [InlineData(0.5f, 30)]
    [InlineData(2, 120)]
    public void Slerp_goes_on_outside_the_ends_unless_clamped(float t, float degrees)
    {
        Quaternion end = Quaternion.AngleAxis(60, Vector3.up);
        Near(Quaternion.AngleAxis(degrees, Vector3.up), Quaternion.SlerpUnclamped(Quaternion.identity, end, t));
        // Clamping t to 0..1 equals clamping the angle: t = 2 gives 60 degrees here and 120 above.
        Near(Quaternion.AngleAxis(Math.Clamp(degrees, 0, 60), Vector3.up), Quaternion.Slerp(Quaternion.identity, end, t));
    }
}
