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

/// <summary>Says how many generations an entry of a cache can climb, and how long each of them lasts.</summary>
public interface IGcGenerationStrategy
{
    int GetMaxGenerationCount();

    /// <summary>Whether an entry has outlived its generation.</summary>
    bool Collectable(int gen, int lived);

    /// <summary>How far an entry has come towards that, from 0 to 1; for reports.</summary>
    float CollectableWeight(int gen, int lived);
}

/// <summary>A generation lasts 3.6 seconds, and there are 32.</summary>
public class GcFramebasedGenerationStrategy : IGcGenerationStrategy
{
    public static readonly GcFramebasedGenerationStrategy sharedInstance = new();

    public int GetMaxGenerationCount() => 32;
    public bool Collectable(int gen, int lived) => gen * GetGenerationLifeTime() < lived;
    public float CollectableWeight(int gen, int lived) => gen < 1 ? 0 : Math.Clamp(1f / (gen * GetGenerationLifeTime()) * lived, 0, 1);
    public int GetGenerationLifeTime() => 3600;
}
