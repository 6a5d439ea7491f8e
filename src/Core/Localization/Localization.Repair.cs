/*
 * Repairs three locale texts in place, in order of dependence: the region first, then the
 * languages it allows, then one language out of those. PickFrom makes the last choice, so the
 * language returned by reference belongs to the returned mask. Nothing is saved here.
 */
using System;
using Morvek.Base;

namespace Morvek.Localization;

public static partial class Localization
{
    /// <summary>Makes region, languages and language fit each other and the settings. The result is the mask of the languages.</summary>
    public static int FixLocaleSettings(ref string region, ref string languagesTag, ref string language)
    {
        if (!EnumInt32<DistributionRegion>.TryParse(region ?? "", out DistributionRegion where, StringComparison.Ordinal)) where = DefaultRegion;
        if (!EnumInt32<Language>.TryParse(language ?? "", out Language current, StringComparison.Ordinal))
        {
            current = ReadDefaultLanguage(where);
            language = EnumInt32<Language>.ToString(current);
        }
        if (string.IsNullOrEmpty(languagesTag)) languagesTag = current == Language.NotSet ? DefaultLanguagesTag : EnumInt32<Language>.ToString(current);
        int mask = Helper.ConvertLanguageTagToMask(languagesTag) & Helper.ConvertLanguageListToMask(ReadRegionLanguages(where));
        // No overlap between tag and region leaves 0, and the region's default language stands in.
        if (mask == 0) mask = Helper.ConvertLanguageToMask(ReadDefaultLanguage(where));
        languagesTag = Helper.ConvertLanguageMaskToTag(mask);
        current = PickFrom(mask, where, current);
        language = EnumInt32<Language>.ToString(current);
        return mask;
    }

    /// <summary>
    /// Prefers the given language, then the region's default, then one from the mask. For Universal
    /// with default zh, a mask of en alone and ja given, both checks fail and en is logged and
    /// returned.
    /// </summary>
    static Language PickFrom(int mask, DistributionRegion region, Language language)
    {
        if ((mask & Helper.ConvertLanguageToMask(language)) != 0) return language;
        Language main = ReadDefaultLanguage(region);
        if ((mask & Helper.ConvertLanguageToMask(main)) != 0) return main;
        Language lowest = Helper.ConvertMaskToLanguage(mask);
        ULogFile.Shared.instance.LogError("语言 '{0}' 不属于当前地区 '{1}' 支持语言，已修正为 '{2}'", main, region, lowest);
        return lowest;
    }
}
