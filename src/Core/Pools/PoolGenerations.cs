using System;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Templates and instances are old after 1.8 to 7.2 seconds without use, by how often they were used before.</summary>
public sealed class PoolGenerations : IGcGenerationStrategy
{
    public static readonly PoolGenerations sharedInstance = new();

    const int LifeTimeMS = 1800;

    public int GetMaxGenerationCount() => 4;
    public bool Collectable(int gen, int lived) => gen * LifeTimeMS < lived;
    public float CollectableWeight(int gen, int lived) => gen < 1 ? 0 : Math.Clamp(1f / (gen * LifeTimeMS) * lived, 0, 1);
}
