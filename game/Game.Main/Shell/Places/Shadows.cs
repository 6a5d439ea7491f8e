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

    /// <param name="girth">Half the side of the round one, which it has where real ones are too dear.</param>
    internal static void Cast(GameObject model, float girth)
    {
        ShadowCaster caster = EngineUtils.RequireComponent<ShadowCaster>(model)!;
        (caster.quality, caster.fsGirth) = (ShadowQuality.Better, girth);
    }
}
