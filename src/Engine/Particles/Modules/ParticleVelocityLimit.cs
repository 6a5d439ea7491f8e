/*
 * Holds the settings by which ParticleSystem.Limit pulls velocity back towards a limit, and then
 * applies drag.
 */
namespace Engine;

/// <summary>Slows particles that are too fast.</summary>
public sealed class ParticleVelocityLimit
{
    public bool enabled;
    public ParticleCurve limitX = 1;
    public ParticleCurve limitY = 1;
    public ParticleCurve limitZ = 1;
    public ParticleCurve limit = 1;
    /// <summary>
    /// Clamped to 0 to 1 on use: 1 cuts straight to the limit, 0 leaves the speed alone.
    /// </summary>
    public float dampen = 1;
    /// <summary>
    /// When set, limitX, limitY and limitZ replace limit, and space picks their axes.
    /// </summary>
    public bool separateAxes;
    public ParticleSpace space;
    public ParticleCurve drag;
    public bool multiplyDragByParticleSize = true, multiplyDragByParticleVelocity = true;

    public float limitXMultiplier { get => limitX.multiplier; set => limitX.multiplier = value; }
    public float limitYMultiplier { get => limitY.multiplier; set => limitY.multiplier = value; }
    public float limitZMultiplier { get => limitZ.multiplier; set => limitZ.multiplier = value; }
    public float limitMultiplier { get => limit.multiplier; set => limit.multiplier = value; }
    public float dragMultiplier { get => drag.multiplier; set => drag.multiplier = value; }
}
