using Engine;

namespace Morvek.Core;

/// <summary>What effects may cost, for the tools that check them.</summary>
public sealed class VFXffectCheckingSetting : DataAsset
{
    public int budgetValueForBattleSkill_1 = 500, budgetValueForBattleSkill_2 = 1000, budgetValueForBattleSkill_3 = 1500, budgetValueForBattleSkill_4 = 3500;
    public int budgetValueForStorageShow_1 = 800, budgetValueForStorageShow_2 = 1600;
    public float rate_ParticleSystemNum, rate_ParticleDetails, rate_TextureSize;
}
