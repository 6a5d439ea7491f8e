/*
 * Carries a locale between the stored texts and the static fields of Locale, as a value that
 * compares by content.
 */
using System;

namespace Morvek.Localization;

/// <summary>Region, language, and the set of languages whose resources are used.</summary>
public struct LocaleInfo : IEquatable<LocaleInfo>
{
    public DistributionRegion region;
    public Language language;
    /// <summary>
    /// One bit set for all languages; 0 means none, and reading replaces it.
    /// </summary>
    public int languagesMask;

    public readonly bool Equals(LocaleInfo other) => region == other.region && language == other.language && languagesMask == other.languagesMask;
    public override readonly bool Equals(object? obj) => obj is LocaleInfo other && Equals(other);
    public override readonly int GetHashCode() => HashCode.Combine(region, language, languagesMask);
}
