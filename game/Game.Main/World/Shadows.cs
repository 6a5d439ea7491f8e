using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>Real shadows of those that move.</summary>
static class Shadows
{
    const float Darkness = 0.6f;

    /// <summary>On the ground of the place that is open.</summary>
    internal static void Begin()
    {
        SceneLoader.SetupShadowRenderer();
        ShadowRenderer shadows = ShadowRenderer.sharedInstance!;
        (shadows.m_intensity, shadows.globalReceiverEnabled) = (Darkness, true);
        Picture.Apply();
        ShadowCaster.RefreshAll();
    }

    internal static void Cast(GameObject model) => EngineUtils.RequireComponent<ShadowCaster>(model)!.quality = ShadowQuality.Better;
}
