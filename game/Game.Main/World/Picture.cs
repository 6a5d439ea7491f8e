using System;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>How rich the picture is. Low: round shadows, few lanterns that light, a pond that mirrors nothing, lean effects.</summary>
enum PictureQuality { Low, Middle, High }

/// <summary>The quality of the picture, which a device keeps for all its players.</summary>
static class Picture
{
    const string Setting = "Picture";

    internal static event Action? Changed;

    internal static PictureQuality Quality => (PictureQuality)Math.Clamp(IGameSettings.Get(Setting, (int)PictureQuality.High, isGlobal: true), 0, (int)PictureQuality.High);

    /// <summary>Seen at once, and kept for the next start.</summary>
    internal static void Choose(PictureQuality quality)
    {
        IGameSettings.Save(Setting, (int)quality, isGlobal: true);
        Apply();
    }

    /// <summary>Also for a place that was just opened.</summary>
    internal static void Apply()
    {
        PictureQuality quality = Quality;
        ShadowCaster.globalQuality = quality switch
        {
            PictureQuality.Low => ShadowQuality.Low,
            PictureQuality.Middle => ShadowQuality.Middle,
            _ => ShadowQuality.High,
        };
        UserLightManager.maxLightCount = quality == PictureQuality.High ? UserLightManager.MaxLightCount.Max8 : UserLightManager.MaxLightCount.Max4;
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
}
