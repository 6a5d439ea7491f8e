/*
 * Turns a progress t into an eased share of the way and applies it to a start and an end or
 * change. Both Ease methods end in Shape, which splits the number of the type into a family and a
 * side. Each family is written once in In, as the curve that starts slowly; the other sides are
 * mirrored from it. The order of the members of EaseType is therefore part of the calculation.
 */
using System;

namespace Engine;

/// <summary>The standard easing equations. Any thread.</summary>
public static class Easing
{
    /// <summary>From start to end while t goes from 0 to 1. <see cref="EaseType.None"/> is at the end at once.</summary>
    public static float Ease(EaseType type, float start, float end, float t) => start + (end - start) * Shape(type, t);

    /// <summary>From start by a change, while the elapsed time goes from 0 to the duration.</summary>
    public static float Ease(TweenType type, float start, float change, float elapsed, float duration)
    {
        // TweenType has no None and no Spring, so the numbers are shifted: EaseOutCubic is 5 there
        // and 3 + 4 = 7 here.
        EaseType shape = type == TweenType.Linear ? EaseType.Linear : EaseType.EaseInQuad + (type - TweenType.EaseInQuad);
        // Without a duration the value is at its end at once. The elapsed time is not clamped.
        return start + change * Shape(shape, duration > 0 ? elapsed / duration : 1);
    }

    static float Shape(EaseType type, float t)
    {
        // None, Linear and Spring stand before the groups of three and are handled apart.
        // EaseOutSine is 16: 16 - 3 = 13 gives family 4, side 1.
        if (type < EaseType.EaseInQuad) return type switch { EaseType.Linear => t, EaseType.Spring => Spring(t), _ => 1 };
        (int family, int side) = Math.DivRem(type - EaseType.EaseInQuad, 3);
        // Out is In turned by half a circle; InOut runs In at double speed to the middle and then
        // its mirror image.
        return side switch
        {
            0 => In(family, t, false),
            1 => 1 - In(family, 1 - t, false),
            _ => t < 0.5f ? In(family, t * 2, true) / 2 : 1 - In(family, 2 - t * 2, true) / 2,
        };
    }

    /// <summary>
    /// The cases follow the order of the families in EaseType. Only the last two use isHalf, for a
    /// stronger swing when the curve is squeezed into half the time.
    /// </summary>
    static float In(int family, float t, bool isHalf) => family switch
    {
        0 => t * t,
        1 => t * t * t,
        2 => t * t * t * t,
        3 => t * t * t * t * t,
        4 => 1 - MathF.Cos(t * MathF.PI / 2),
        5 => t <= 0 ? 0 : MathF.Pow(2, 10 * (t - 1)),
        6 => 1 - MathF.Sqrt(MathF.Max(0, 1 - t * t)),
        7 => 1 - Bounce(1 - t),
        8 => Back(t, isHalf ? 1.70158f * 1.525f : 1.70158f),
        9 => Elastic(t, isHalf ? 0.45f : 0.3f),
        _ => 1,
    };

    /// <summary>
    /// Negative until t reaches overshoot / (overshoot + 1), about 0.63 for the plain curve: the
    /// value first runs back behind its start.
    /// </summary>
    static float Back(float t, float overshoot) => t * t * ((overshoot + 1) * t - overshoot);

    /// <summary>
    /// The formula does not quite reach 0 at the start, so both ends are set by hand.
    /// </summary>
    static float Elastic(float t, float period) =>
        t <= 0 ? 0 : t >= 1 ? 1 : -MathF.Pow(2, 10 * (t - 1)) * MathF.Sin((t - 1 - period / 4) * MathF.Tau / period);

    static float Bounce(float t)
    {
        const float Height = 7.5625f, Width = 2.75f;
        // Four parabolas that meet at 1, where the bounces touch. Each t -= runs before the t to
        // its right is read, so the shifted value is squared.
        return t switch
        {
            < 1 / Width => Height * t * t,
            < 2 / Width => Height * (t -= 1.5f / Width) * t + 0.75f,
            < 2.5f / Width => Height * (t -= 2.25f / Width) * t + 0.9375f,
            _ => Height * (t -= 2.625f / Width) * t + 0.984375f,
        };
    }

    static float Spring(float t)
    {
        // Beyond 1 the power would get a negative base and yield NaN. The result may pass 1 on the
        // way but ends on it exactly.
        t = Math.Clamp(t, 0, 1);
        return (MathF.Sin(t * MathF.PI * (0.2f + 2.5f * t * t * t)) * MathF.Pow(1 - t, 2.2f) + t) * (1 + 1.2f * (1 - t));
    }
}
