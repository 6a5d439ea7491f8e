/*
 * Lets an entry go once it has lived longer than its generation number times 3600.
 */
using System;

namespace Morvek.Base;

/// <summary>A generation lasts 3.6 seconds, and there are 32.</summary>
public class GcFramebasedGenerationStrategy : IGcGenerationStrategy
{
    public static readonly GcFramebasedGenerationStrategy sharedInstance = new();

    public int GetMaxGenerationCount() => 32;
    public bool Collectable(int gen, int lived) => gen * GetGenerationLifeTime() < lived;
    /// <summary>
    /// Generation 2 after 1800 weighs about 0.25; below 1 the guard avoids dividing by zero.
    /// </summary>
    public float CollectableWeight(int gen, int lived) => gen < 1 ? 0 : Math.Clamp(1f / (gen * GetGenerationLifeTime()) * lived, 0, 1);
    public int GetGenerationLifeTime() => 3600;
}
