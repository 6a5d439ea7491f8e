/*
 * Stores trail settings; lifetime and widthOverTrail start from 1 and both colours from white, and
 * the two multiplier properties pass through to their curves.
 */
namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleTrails
{
    public bool enabled;
    public int mode;
    public float ratio = 1;
    public ParticleCurve lifetime = 1;
    public float minVertexDistance = 0.2f;
    public int textureMode;
    public bool worldSpace;
    /// <summary>
    /// Each name has its own initialiser, so of these four sizeAffectsLifetime alone starts false.
    /// </summary>
    public bool dieWithParticles = true, sizeAffectsWidth = true, sizeAffectsLifetime, inheritParticleColor = true;
    public ParticleColor colorOverLifetime = Color.white;
    public ParticleCurve widthOverTrail = 1;
    public ParticleColor colorOverTrail = Color.white;
    public bool generateLightingData;
    public int ribbonCount = 1;
    public float shadowBias = 0.5f;
    public bool splitSubEmitterRibbons, attachRibbonsToTransform;

    public float lifetimeMultiplier { get => lifetime.multiplier; set => lifetime.multiplier = value; }
    public float widthOverTrailMultiplier { get => widthOverTrail.multiplier; set => widthOverTrail.multiplier = value; }
}
