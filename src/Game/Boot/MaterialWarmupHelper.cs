using Morvek.Base;

namespace Game;

/// <summary>Draws materials once where nobody sees it, so that the first look at them does not stall.</summary>
public sealed class MaterialWarmupHelper : BehaviourSingleton<MaterialWarmupHelper>
{
    public const int MaxWarmupNumInBatch = 64;

    public static void WarmupCurrentScene() { }
}
