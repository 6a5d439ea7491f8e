namespace Morvek.Base;

/// <summary>Says how many generations an entry of a cache can climb, and how long each of them lasts.</summary>
public interface IGcGenerationStrategy
{
    int GetMaxGenerationCount();

    /// <summary>Whether an entry has outlived its generation.</summary>
    bool Collectable(int gen, int lived);

    /// <summary>How far an entry has come towards that, from 0 to 1; for reports.</summary>
    float CollectableWeight(int gen, int lived);
}
