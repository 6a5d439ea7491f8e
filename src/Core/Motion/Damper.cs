using System;
using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>Approaches a value in steps that fit any frame rate.</summary>
public static class Damper
{
    public const float Epsilon = 1e-4f;

    /// <summary>The part of the way that is left after the damp time.</summary>
    const float NegligibleResidual = 0.01f;
    const float LogNegligibleResidual = -4.6051702f;

    /// <summary>How far to go in this step; after dampTime, all but a hundredth of the way is done.</summary>
    public static float Damp(float initial, float dampTime, float deltaTime)
    {
        if (dampTime < Epsilon || MathF.Abs(initial) < Epsilon) return initial;
        return deltaTime < Epsilon ? 0 : initial * (1 - MathF.Exp(LogNegligibleResidual / dampTime * deltaTime));
    }

    public static Vector3 Damp(Vector3 initial, float dampTime, float deltaTime) => Damp(initial, Vector3.one * dampTime, deltaTime);

    public static Vector3 Damp(Vector3 initial, Vector3 dampTime, float deltaTime) => new(
        Damp(initial.x, dampTime.x, deltaTime), Damp(initial.y, dampTime.y, deltaTime), Damp(initial.z, dampTime.z, deltaTime));

    public static float DecayConstant(float time, float residual = NegligibleResidual) => MathF.Log(1 / residual) / time;

    public static float DecayedRemainder(float initial, float decayConstant, float deltaTime) => initial / MathF.Exp(decayConstant * deltaTime);
}
