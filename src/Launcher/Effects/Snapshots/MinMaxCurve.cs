/*
 * Stores a curve setting of the engine in plain fields that depend on its mode, and turns it back
 * when a module is applied. The two implicit operators let the modules assign between both types
 * without a visible conversion.
 */
using Engine;

namespace Morvek.Core.Gfx;

/// <summary>A number of a particle system's module, which may change over time and differ between particles.</summary>
public struct MinMaxCurve
{
    public ParticleCurveMode mode;
    public float curveMultiplier;
    public AnimationCurve? curveMin, curveMax;
    public float constantMin, constantMax;

    /// <summary>Keeps what the mode uses; the rest is zero or none.</summary>
    public MinMaxCurve(in ParticleCurve curve)
    {
        mode = curve.mode;
        // Fields that no case sets get their default: a constant of 5 leaves constantMax at 5 and
        // everything else at zero or null.
        switch (mode)
        {
            case ParticleCurveMode.Constant: constantMax = curve.constantMax; break;
            case ParticleCurveMode.TwoConstants: (constantMin, constantMax) = (curve.constantMin, curve.constantMax); break;
            case ParticleCurveMode.Curve: (curveMultiplier, curveMax) = (curve.curveMultiplier, curve.curveMax); break;
            case ParticleCurveMode.TwoCurves: (curveMultiplier, curveMin, curveMax) = (curve.curveMultiplier, curve.curveMin, curve.curveMax); break;
        }
    }

    public static implicit operator MinMaxCurve(in ParticleCurve curve) => new(curve);

    /// <summary>
    /// Reads just the fields that the constructor fills for the same mode. A constant and any mode
    /// not named here become the constant constantMax, which is 0 if the constructor didn't know
    /// the mode.
    /// </summary>
    public static implicit operator ParticleCurve(in MinMaxCurve curve) => curve.mode switch
    {
        ParticleCurveMode.Curve => new ParticleCurve(curve.curveMultiplier, curve.curveMax!),
        ParticleCurveMode.TwoCurves => new ParticleCurve(curve.curveMultiplier, curve.curveMin!, curve.curveMax!),
        ParticleCurveMode.TwoConstants => new ParticleCurve(curve.constantMin, curve.constantMax),
        _ => new ParticleCurve(curve.constantMax),
    };
}
