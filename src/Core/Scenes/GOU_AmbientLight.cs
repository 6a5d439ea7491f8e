using Engine;

namespace ZUVovadar;

/// <summary>
/// Keeps the ambient light of its scene as it was stored, whatever else changes it. A sky with a gradient can take its colours from here and
/// follow the sun.
/// </summary>
public partial class GOU_AmbientLight : Behaviour
{
    public AmbientMode ambientMode;
    public Color ambientSkyColor, ambientEquatorColor, ambientGroundColor, ambientLight;
    public float ambientIntensity;
    public Texture? customReflection;
    public float reflectionIntensity;
    public Light? sun;
    public bool syncSunDirectionToSkybox;
    public Material? skybox;
    public Color skyboxTopColor, skyboxBottomColor;
    public float skyboxTopRangeExponent, skyboxIntensity;

    public bool IsTrilightMode() => ambientMode == AmbientMode.Trilight;
    public bool IsFlatMode() => ambientMode == AmbientMode.Flat;
    public bool IsSkyboxMode() => ambientMode == AmbientMode.Skybox && RenderSettings.defaultReflectionMode == DefaultReflectionMode.Skybox;
    public bool IsCustomSkyboxMode() => ambientMode == AmbientMode.Skybox && RenderSettings.defaultReflectionMode == DefaultReflectionMode.Custom;

    // For editors, which call them after they have written a field.
    public void OnValueChanged_ambientSkyColor() => RenderSettings.ambientSkyColor = ambientSkyColor;
    public void OnValueChanged_ambientEquatorColor() => RenderSettings.ambientEquatorColor = ambientEquatorColor;
    public void OnValueChanged_ambientGroundColor() => RenderSettings.ambientGroundColor = ambientGroundColor;
    public void OnValueChanged_ambientLight() => RenderSettings.ambientLight = ambientLight;
    public void OnValueChanged_ambientIntensity() => RenderSettings.ambientIntensity = ambientIntensity;
    public void OnValueChanged_customReflection() => RenderSettings.customReflection = customReflection;
    public void OnValueChanged_reflectionIntensity() => RenderSettings.reflectionIntensity = reflectionIntensity;

    /// <summary>Takes over what the scene looks like now.</summary>
    public void Save()
    {
        ambientMode = RenderSettings.ambientMode;
        ambientEquatorColor = RenderSettings.ambientEquatorColor;
        ambientGroundColor = RenderSettings.ambientGroundColor;
        ambientSkyColor = RenderSettings.ambientSkyColor;
        ambientIntensity = RenderSettings.ambientIntensity;
        ambientLight = RenderSettings.ambientLight;
        customReflection = RenderSettings.customReflection;
        reflectionIntensity = RenderSettings.reflectionIntensity;
        sun = RenderSettings.sun;
        Material? sky = RenderSettings.skybox;
        // The copy ends with this component, and the first one comes back then.
        if (skyboxInstance == null || sky != skyboxInstance) skybox = sky;
        if (sky != null) SaveSkybox(sky);
    }

    void Awake() => ambientMode = RenderSettings.ambientMode;

    void LateUpdate()
    {
        // The scene decides, not what is stored here.
        switch (RenderSettings.ambientMode)
        {
            case AmbientMode.Skybox:
                OnValueChanged_ambientIntensity();
                if (RenderSettings.defaultReflectionMode != DefaultReflectionMode.Custom) break;
                OnValueChanged_customReflection();
                OnValueChanged_reflectionIntensity();
                break;
            case AmbientMode.Flat:
                OnValueChanged_ambientLight();
                break;
            case AmbientMode.Trilight:
                OnValueChanged_ambientSkyColor();
                OnValueChanged_ambientEquatorColor();
                OnValueChanged_ambientGroundColor();
                break;
        }
        if (syncSunDirectionToSkybox && sun != null) UpdateSkybox(sun);
    }

    void OnDestroy() => DropSkybox();
}
