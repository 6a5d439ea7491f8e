using System.Runtime.InteropServices;
using Engine;

namespace Morvek.Gfx;

/// <summary>Ambient light, fog, sky and sun of a scene, put in place when the scene wakes.</summary>
public sealed class RenderSettingsSavedData : Behaviour
{
    public Color ambientEquatorColor, ambientGroundColor;
    public float ambientIntensity;
    public Color ambientLight;
    public AmbientMode ambientMode;
    public SHL2 ambientProbe;
    public Color ambientSkyColor;
    public Texture? customReflection;
    public DefaultReflectionMode defaultReflectionMode;
    public int defaultReflectionResolution;
    public float flareFadeSpeed, flareStrength;
    public bool fog;
    public Color fogColor;
    public float fogDensity, fogEndDistance;
    public FogMode fogMode;
    public float fogStartDistance, haloStrength;
    public int reflectionBounces;
    public float reflectionIntensity;
    public Material? skybox;
    public Light? sun;
    public bool valid;

    /// <summary>Nine numbers each for red, green and blue.</summary>
    public struct SHL2
    {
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
        RenderSettings.skybox = skybox;
        RenderSettings.sun = sun;
        RenderSettings.ambientProbe = MemoryMarshal.Cast<SHL2, AmbientProbe>(new System.ReadOnlySpan<SHL2>(in ambientProbe))[0];
    }

    public void Save() { }

    void Awake() => Load();
}
