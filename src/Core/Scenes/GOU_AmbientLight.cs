/*
 * Writes the stored ambient values into RenderSettings in LateUpdate, picking those that matter in
 * the scene's current ambient mode. Save goes the other way and reads the render settings into the
 * fields. With syncSunDirectionToSkybox and a sun, the same frame step goes on to UpdateSkybox,
 * which swaps the sky for a private copy and drives that. skyboxInstance and _isGradient are set
 * together, and OnDestroy gives the original sky back.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Gfx;

namespace ZUVovadar;

/// <summary>
/// Keeps the ambient light of its scene as it was stored, whatever else changes it; what was left out is as in a new scene. A sky with a gradient can take
/// its colours from here and follow the sun.
/// </summary>
public class GOU_AmbientLight : Behaviour
{
    public AmbientMode ambientMode;
    public Color ambientSkyColor = RenderSettingsSavedData.NewSky, ambientEquatorColor = RenderSettingsSavedData.NewEquator,
        ambientGroundColor = RenderSettingsSavedData.NewGround, ambientLight = RenderSettingsSavedData.NewSky;
    public float ambientIntensity = 1;
    public Texture? customReflection;
    public float reflectionIntensity = 1;
    public Light? sun;
    public bool syncSunDirectionToSkybox;
    public Material? skybox;
    public Color skyboxTopColor, skyboxBottomColor;
    public float skyboxTopRangeExponent, skyboxIntensity;

    static readonly int s_color1 = Shader.PropertyToID("_Color1"), s_color2 = Shader.PropertyToID("_Color2");
    static readonly int s_intensity = Shader.PropertyToID("_Intensity"), s_exponent = Shader.PropertyToID("_Exponent"),
        s_upVector = Shader.PropertyToID("_UpVector");

    /// <summary>The scene's own copy: other scenes show the same material.</summary>
    [NotStored] public Material? skyboxInstance;

    /// <summary>
    /// Worked out once for each copy, so the property checks and the name search do not run in
    /// every frame.
    /// </summary>
    bool _isGradient;

    public bool IsTrilightMode() => ambientMode == AmbientMode.Trilight;
    public bool IsFlatMode() => ambientMode == AmbientMode.Flat;
    /// <summary>
    /// The ambient mode alone does not tell the two sky modes apart; the source of the default
    /// reflection does.
    /// </summary>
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

    /// <summary>Stores the current render settings of the scene.</summary>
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
        // The copy is destroyed with this component, and the original material is set again then.
        if (skyboxInstance == null || sky != skyboxInstance) skybox = sky;
        // Reads from the copy too when that is on show, so the colours written last are the ones
        // stored. Without a sky the old values stay.
        if (sky != null) SaveSkybox(sky);
    }

    /// <summary>
    /// The stored mode gives way to the scene's, so the mode queries answer for the scene as it was
    /// at waking.
    /// </summary>
    void Awake() => ambientMode = RenderSettings.ambientMode;

    /// <summary>
    /// Runs after the Update calls of the frame, so changes made there to the settings below are
    /// overwritten.
    /// </summary>
    void LateUpdate()
    {
        // The mode is that of the scene, not the stored one.
        switch (RenderSettings.ambientMode)
        {
            case AmbientMode.Skybox:
                OnValueChanged_ambientIntensity();
                // Reflections are written just for a custom source; with a skybox source both
                // settings are left alone.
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

    void SaveSkybox(Material material)
    {
        if (material.HasProperty(s_color1)) skyboxTopColor = material.GetColor(s_color1);
        if (material.HasProperty(s_color2)) skyboxBottomColor = material.GetColor(s_color2);
        if (material.HasProperty(s_intensity)) skyboxIntensity = material.GetFloat(s_intensity);
        if (material.HasProperty(s_exponent)) skyboxTopRangeExponent = material.GetFloat(s_exponent);
    }

    void UpdateSkybox(Light light)
    {
        // Needs the scene to show the stored sky, so a sky set by other code is not replaced. Once
        // the copy exists this is skipped, even when something else is on show.
        if (skyboxInstance == null && skybox != null && RenderSettings.skybox == skybox)
        {
            RenderSettings.skybox = skyboxInstance = new Material(skybox);
            _isGradient = IsGradient(skyboxInstance);
        }
        // A sky of another kind has been copied too, but gets no values written.
        if (skyboxInstance == null || !_isGradient) return;
        skyboxInstance.SetColor(s_color1, skyboxTopColor);
        skyboxInstance.SetColor(s_color2, skyboxBottomColor);
        skyboxInstance.SetFloat(s_intensity, skyboxIntensity);
        skyboxInstance.SetFloat(s_exponent, skyboxTopRangeExponent);
        // A light shines along its forward axis, so the reverse points at the sun: forward (0, -1,
        // 0) gives up (0, 1, 0).
        Vector3 up = -light.transform.forward;
        skyboxInstance.SetVector(s_upVector, new Vector4(up.x, up.y, up.z, 0));
    }

    /// <summary>
    /// All five properties are needed, because UpdateSkybox writes them without checking again.
    /// </summary>
    static bool IsGradient(Material material) =>
        ((int[])[s_color1, s_color2, s_intensity, s_exponent, s_upVector]).All(material.HasProperty)
        && material.shader!.name.Contains("Skybox/Gradient", StringComparison.Ordinal);

    void DropSkybox()
    {
        if (skyboxInstance == null) return;
        // Has to come before the copy is destroyed, or the scene would be left with a dead
        // material. A sky set by others in the meantime stays.
        if (RenderSettings.skybox == skyboxInstance) RenderSettings.skybox = skybox;
        DestroyImmediate(skyboxInstance);
        skyboxInstance = null;
    }
}
