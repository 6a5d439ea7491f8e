using Engine;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>The shadows of things that move.</summary>
static class Shadows
{
    const float Darkness = 0.6f;

    /// <summary>Lets the ground of the open place receive shadows.</summary>
    internal static void Begin()
    {
        SceneLoader.SetupShadowRenderer();
        ShadowRenderer shadows = ShadowRenderer.sharedInstance!;
        (shadows.m_intensity, shadows.globalReceiverEnabled) = (Darkness, true);
        PictureSettings.Apply();
        ShadowCaster.RefreshAll();
    }

    /// <param name="girth">Half the width of the round spot below the model that replaces its shadow in a picture of low quality.</param>
    internal static void Cast(GameObject model, float girth)
    {
        ShadowCaster caster = LentComponents.Lend<ShadowCaster>(model);
        (caster.quality, caster.fsGirth) = (ShadowQuality.Better, girth);
    }
}
