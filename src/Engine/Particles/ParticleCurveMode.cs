/*
 * Selects how ParticleCurve and ParticleColor evaluate; a default value is constant.
 */
namespace Engine;

public enum ParticleCurveMode { Constant = 0, Curve = 1, TwoCurves = 2, TwoConstants = 3 }

public enum ParticleColorMode { Color = 0, Gradient = 1, TwoColors = 2, TwoGradients = 3, RandomColor = 4 }
