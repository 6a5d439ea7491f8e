/*
 * Gives the scene its own copy of its sky and, if that is a gradient, keeps it in step with the
 * stored colours and the direction of a light. UpdateSkybox makes the copy when it first can and
 * writes the values then and on later calls. SaveSkybox reads them back from a material, and
 * DropSkybox restores the original and destroys the copy. _isGradient is decided once for each
 * copy, when it is made.
 */
using System;
using System.Linq;
using Engine;

namespace ZUVovadar;

public partial class GOU_AmbientLight
{
    static readonly int s_color1 = Shader.PropertyToID("_Color1"), s_color2 = Shader.PropertyToID("_Color2");
    static readonly int s_intensity = Shader.PropertyToID("_Intensity"), s_exponent = Shader.PropertyToID("_Exponent"), s_upVector = Shader.PropertyToID("_UpVector");

    /// <summary>The scene's own copy: other scenes show the same material.</summary>
    [NotStored] public Material? skyboxInstance;

    bool _isGradient;

    void SaveSkybox(Material material)
    {
        // Properties that the shader lacks leave their fields as they were.
        if (material.HasProperty(s_color1)) skyboxTopColor = material.GetColor(s_color1);
        if (material.HasProperty(s_color2)) skyboxBottomColor = material.GetColor(s_color2);
        if (material.HasProperty(s_intensity)) skyboxIntensity = material.GetFloat(s_intensity);
        if (material.HasProperty(s_exponent)) skyboxTopRangeExponent = material.GetFloat(s_exponent);
    }

    void UpdateSkybox(Light light)
    {
        // A copy is made just while the scene shows the stored sky, so a sky that other code has
        // set stays.
        if (skyboxInstance == null && skybox != null && RenderSettings.skybox == skybox)
        {
            RenderSettings.skybox = skyboxInstance = new Material(skybox);
            _isGradient = IsGradient(skyboxInstance);
        }
        if (skyboxInstance == null || !_isGradient) return;
        skyboxInstance.SetColor(s_color1, skyboxTopColor);
        skyboxInstance.SetColor(s_color2, skyboxBottomColor);
        skyboxInstance.SetFloat(s_intensity, skyboxIntensity);
        skyboxInstance.SetFloat(s_exponent, skyboxTopRangeExponent);
        Vector3 up = -light.transform.forward;
        skyboxInstance.SetVector(s_upVector, new Vector4(up.x, up.y, up.z, 0));
    }

    static bool IsGradient(Material material) =>
        ((int[])[s_color1, s_color2, s_intensity, s_exponent, s_upVector]).All(material.HasProperty)
        && material.shader!.name.Contains("Skybox/Gradient", StringComparison.Ordinal);

    void DropSkybox()
    {
        if (skyboxInstance == null) return;
        if (RenderSettings.skybox == skyboxInstance) RenderSettings.skybox = skybox;
        DestroyImmediate(skyboxInstance);
        skyboxInstance = null;
    }
}
