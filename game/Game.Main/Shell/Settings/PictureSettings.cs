using System;
using Engine;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>
/// How rich the picture is. Low has a scene of two thirds of the window's size, round shadows, few lights, water without mirror images, and effects with few
/// particles. The order is that of the answers in <see cref="PlayerSettings"/>: the device keeps the index.
/// </summary>
enum PictureQuality { Low, Middle, High }

/// <summary>The quality of the picture: what it means for each part of the engine.</summary>
static class PictureSettings
{
    /// <summary>Keyword of the scenery's shader: nothing of it shines.</summary>
    const string PlainLight = "PLAIN_LIGHT";

    internal static event Action? Changed;

    internal static PictureQuality Quality { get; private set; } = PictureQuality.High;

    internal static void Show(PictureQuality quality)
    {
        Quality = quality;
        Apply();
    }

    /// <summary>Once more for a place that was just opened, whose own effects and models follow too.</summary>
    internal static void Apply()
    {
        PictureQuality quality = Quality;
        QualitySettings.antiAliasing = quality >= PictureQuality.High ? 4 : 2;
        QualitySettings.sceneScale = quality == PictureQuality.Low ? 2f / 3 : 1;
        if (quality == PictureQuality.Low) Shader.EnableKeyword(PlainLight);
        else Shader.DisableKeyword(PlainLight);
        ShadowCaster.globalQuality = quality switch
        {
            PictureQuality.Low => ShadowQuality.Low,
            PictureQuality.Middle => ShadowQuality.Middle,
            _ => ShadowQuality.High,
        };
        UserLightManager.maxLightCount = quality >= PictureQuality.High ? UserLightManager.MaxLightCount.Max8 : UserLightManager.MaxLightCount.Max4;
        ApplyToPlace((int)quality + SceneVFXRoot.VFXLOD_Min, quality switch { PictureQuality.Low => 0.4f, PictureQuality.Middle => 0.7f, _ => 1 });
        if (VFXManager.valid)
        {
            VFXManager.sharedInstance!.qualityLevel = quality switch
            {
                PictureQuality.Low => VFXQualityLevel.Low,
                PictureQuality.Middle => VFXQualityLevel.Middle,
                _ => VFXQualityLevel.High,
            };
        }
        Changed?.Invoke();
    }

    /// <summary>The effects that belong to the scene itself, and to its models.</summary>
    static void ApplyToPlace(int level, float density)
    {
        (ModelInfoCache.globalVFXLOD, ModelInfoCache.particleDensity) = (level, density);
        foreach (SceneVFXRoot place in EngineObject.FindObjectsOfType<SceneVFXRoot>())
        {
            place.particleDensity = density;
            place.SetLOD(level);
        }
    }
}
