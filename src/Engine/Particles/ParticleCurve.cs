namespace Engine;

/// <summary>A number that may change over time and differ between particles. A single constant or curve is the max one.</summary>
public struct ParticleCurve
{
    public ParticleCurveMode mode;
    public float curveMultiplier;
    public AnimationCurve? curveMin, curveMax;
    public float constantMin, constantMax;

    public ParticleCurve(float constant) => constantMax = constant;
    public ParticleCurve(float min, float max) => (mode, constantMin, constantMax) = (ParticleCurveMode.TwoConstants, min, max);
    public ParticleCurve(float multiplier, AnimationCurve curve) => (mode, curveMultiplier, curveMax) = (ParticleCurveMode.Curve, multiplier, curve);
    public ParticleCurve(float multiplier, AnimationCurve min, AnimationCurve max) =>
        (mode, curveMultiplier, curveMin, curveMax) = (ParticleCurveMode.TwoCurves, multiplier, min, max);

    public static implicit operator ParticleCurve(float constant) => new(constant);

    readonly bool HasCurves => mode is ParticleCurveMode.Curve or ParticleCurveMode.TwoCurves;

    /// <summary>The curve's own scale, or the upper constant: what the property's "Multiplier" reads and writes.</summary>
    internal float multiplier
    {
        readonly get => HasCurves ? curveMultiplier : constantMax;
        set
        {
            if (HasCurves) curveMultiplier = value;
            else constantMax = value;
        }
    }

    /// <param name="time">0 to 1.</param>
    /// <param name="random">0 to 1, the same for one particle's whole life.</param>
    public readonly float Evaluate(float time, float random = 1) => mode switch
    {
        ParticleCurveMode.Constant => constantMax,
        ParticleCurveMode.TwoConstants => constantMin + (constantMax - constantMin) * random,
        ParticleCurveMode.Curve => At(curveMax, time) * curveMultiplier,
        _ => (At(curveMin, time) + (At(curveMax, time) - At(curveMin, time)) * random) * curveMultiplier,
    };

    /// <summary>Three curves at one place.</summary>
    internal static Vector3 Evaluate(in ParticleCurve x, in ParticleCurve y, in ParticleCurve z, float time, float random) =>
        new(x.Evaluate(time, random), y.Evaluate(time, random), z.Evaluate(time, random));

    static float At(AnimationCurve? curve, float time) => curve == null ? 0 : curve.Evaluate(time);
}

public enum ParticleCurveMode { Constant = 0, Curve = 1, TwoCurves = 2, TwoConstants = 3 }

public enum ParticleColorMode { Color = 0, Gradient = 1, TwoColors = 2, TwoGradients = 3, RandomColor = 4 }
