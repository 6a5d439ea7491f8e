/*
 * Copies a scene's stored lighting, fog and reflection values into the engine's global
 * RenderSettings. Awake calls Load, which writes all of them when valid is set and otherwise
 * leaves the current settings untouched. The field initializers matter because Load does not check
 * single fields: one that was never filled in is written with its initial value. Save is empty and
 * stores nothing.
 */
using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Gfx;

/// <summary>
/// Ambient light, fog, sky and sun of a scene, put in place when the scene wakes. What a scene leaves out is as in the engine's new scenes.
/// </summary>
public sealed class RenderSettingsSavedData : Behaviour
{
    /// <summary>Of a new scene.</summary>
    internal static readonly Color NewSky = new(0.21f, 0.23f, 0.26f, 1), NewEquator = new(0.11f, 0.13f, 0.13f, 1), NewGround = new(0.05f, 0.04f, 0.04f, 1);

    public Color ambientEquatorColor = NewEquator, ambientGroundColor = NewGround;
    public float ambientIntensity = 1;
    public Color ambientLight = NewSky;
    /// <summary>
    /// Without an initializer this stays at the enum's zero value until set, as does
    /// defaultReflectionMode.
    /// </summary>
    public AmbientMode ambientMode;
    public SHL2 ambientProbe;
    public Color ambientSkyColor = NewSky;
    public Texture? customReflection;
    public DefaultReflectionMode defaultReflectionMode;
    public int defaultReflectionResolution = 128;
    public float flareFadeSpeed = 3, flareStrength = 1;
    public bool fog;
    public Color fogColor = new(0.5f, 0.5f, 0.5f, 1);
    public float fogDensity = 0.01f, fogEndDistance = 300;
    public FogMode fogMode = FogMode.ExponentialSquared;
    public float fogStartDistance, haloStrength = 0.5f;
    public int reflectionBounces = 1;
    public float reflectionIntensity = 1;
    public Material? skybox;
    public Light? sun;
    public bool valid;

    /// <summary>Nine numbers each for red, green and blue.</summary>
    public struct SHL2
    {
        /// <summary>
        /// Order and count matter: Load reads these 27 consecutive floats, 108 bytes, as an
        /// AmbientProbe, so a moved or added field would shift the coefficients after it.
        /// </summary>
        public float shr0, shr1, shr2, shr3, shr4, shr5, shr6, shr7, shr8;
        public float shg0, shg1, shg2, shg3, shg4, shg5, shg6, shg7, shg8;
        public float shb0, shb1, shb2, shb3, shb4, shb5, shb6, shb7, shb8;
    }

    public void Load()
    {
        if (!valid) return;
        RenderSettings.ambientEquatorColor = ambientEquatorColor;
        RenderSettings.ambientGroundColor = ambientGroundColor;
        RenderSettings.ambientIntensity = ambientIntensity;
        RenderSettings.ambientLight = ambientLight;
        RenderSettings.ambientMode = ambientMode;
        RenderSettings.ambientSkyColor = ambientSkyColor;
        RenderSettings.customReflection = customReflection;
        RenderSettings.defaultReflectionMode = defaultReflectionMode;
        RenderSettings.defaultReflectionResolution = defaultReflectionResolution;
        RenderSettings.flareFadeSpeed = flareFadeSpeed;
        RenderSettings.flareStrength = flareStrength;
        RenderSettings.fog = fog;
        RenderSettings.fogColor = fogColor;
        RenderSettings.fogDensity = fogDensity;
        RenderSettings.fogEndDistance = fogEndDistance;
        RenderSettings.fogMode = fogMode;
        RenderSettings.fogStartDistance = fogStartDistance;
        RenderSettings.haloStrength = haloStrength;
        RenderSettings.reflectionBounces = reflectionBounces;
        RenderSettings.reflectionIntensity = reflectionIntensity;
        // Null is assigned too, here and for sun and customReflection, so a reference left empty
        // replaces the one set before.
        RenderSettings.skybox = skybox;
        RenderSettings.sun = sun;
        // Reinterprets the bytes without converting them. The cast yields 108 /
        // sizeof(AmbientProbe) elements, rounded down; if AmbientProbe were larger than SHL2, the
        // span would be empty and [0] would throw.
        RenderSettings.ambientProbe = MemoryMarshal.Cast<SHL2, AmbientProbe>(new System.ReadOnlySpan<SHL2>(in ambientProbe))[0];
    }

    public void Save() { }

    void Awake() => Load();
}
