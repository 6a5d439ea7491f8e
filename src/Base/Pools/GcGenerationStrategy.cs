using System;

namespace Morvek.Base;

/// <summary>A generation lasts a minute, and there are 32.</summary>
public class GcGenerationStrategy : IGcGenerationStrategy
{
    public static readonly GcGenerationStrategy sharedInstance = new();

    /// <summary>The clock that cache entries age by, in milliseconds.</summary>
    public static int Now() => Utils.GetSystemTicksMS();

    public int GetMaxGenerationCount() => 32;
    public bool Collectable(int gen, int lived) => gen * GetGenerationLifeTime() < lived;
    public float CollectableWeight(int gen, int lived) => gen < 1 ? 0 : Math.Clamp(1f / (gen * GetGenerationLifeTime()) * lived, 0, 1);
    public int GetGenerationLifeTime() => 60000;
}
