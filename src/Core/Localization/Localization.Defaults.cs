/*
 * Supplies what is used where the settings say nothing: a default language and a list of languages
 * for each region. GetDefaultRegionLanguages joins the two into a sorted list, which
 * _AddNewRegionSettings writes into the settings, while ReadDefaultLanguage falls back on
 * GetDefaultRegionLanguage directly. The two switches have to agree, so a new region needs an arm
 * in both unless zh alone suits it.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Localization;

/// <summary>Which languages each region has: built-in tables, and the "Locale" settings that override them.</summary>
public static partial class Localization
{
    /// <summary>The channel regions, numbered in steps.</summary>
    public const int Region_China_RangeMin = 1000, Region_China_RangeMax = 10000, Region_China_RangeStep = 100;

    public const DistributionRegion DefaultRegion = DistributionRegion.Universal;
    public const Language DefaultLanguage = Language.zh;
    public const Language DefaultCVLanguage = Language.ja;
    public const char LanguagesTagSeparator = '-';

    public static readonly string DefaultLanguageName = nameof(Language.zh);
    public static readonly int DefaultLanguagesMask = Helper.ConvertLanguageToMask(DefaultLanguage);
    /// <summary>
    /// Has to stay below DefaultLanguageName: static fields are set in the order of the text, and
    /// above it this one would be null.
    /// </summary>
    public static readonly string DefaultLanguagesTag = DefaultLanguageName;
    public static readonly char StringSeparator_Region = ';', StringSeparator_Languages = ':', StringSeparator_Language = ',', StringSeparator_LanguagesTag = LanguagesTagSeparator;
    /// <summary>
    /// Compares the numbers behind the enum, not the names, so renumbering Language would change
    /// the order of the sorted lists and the index that Locale derives from it.
    /// </summary>
    public static readonly Comparison<Language> Language_Comparison = (a, b) => a.CompareTo(b);
    public static readonly Comparison<DistributionRegion> DistributionRegion_Comparison = (a, b) => a.CompareTo(b);

    /// <summary>
    /// The last arm takes the regions without one of their own, among them Universal, China and the
    /// channel numbers, so no input throws.
    /// </summary>
    public static Language GetDefaultRegionLanguage(DistributionRegion region) => region switch
    {
        DistributionRegion.Taiwan => Language.zh_TW,
        DistributionRegion.HongKong => Language.ca,
        DistributionRegion.USA or DistributionRegion.SG_MY_TH => Language.en,
        DistributionRegion.Thailand => Language.th,
        DistributionRegion.Russian => Language.ru,
        DistributionRegion.Korea => Language.ko,
        DistributionRegion.Japan => Language.ja,
        DistributionRegion.Vietnam => Language.vi,
        DistributionRegion.Portugal or DistributionRegion.Brazil => Language.pt,
        DistributionRegion.Spain => Language.es,
        DistributionRegion.Germany => Language.de,
        DistributionRegion.Italy => Language.it,
        DistributionRegion.India => Language.hi,
        DistributionRegion.HK_MO_TW => Language.zh_Hant,
        _ => Language.zh,
    };

    /// <summary>The region's languages in ascending order; its default one is always among them.</summary>
    public static List<Language> GetDefaultRegionLanguages(DistributionRegion region, List<Language>? list = null)
    {
        // A passed list loses its content, is filled in place and is returned; without one a new
        // list is made.
        list ??= [];
        list.Clear();
        list.AddRange(BuiltinLanguages(region));
        Language main = GetDefaultRegionLanguage(region);
        // A mismatch between the two tables is reported and then mended. An unlisted number such
        // as 10000 gets an empty table here and ends up with just zh.
        if (!UDebug.Ensure(list.Contains(main), $"指定地区的默认语言不符合默认配置, {region}, {main}")) list.Add(main);
        // Sorts after the possible Add, which puts the default language last.
        list.Sort(Language_Comparison);
        return list;
    }

    /// <summary>
    /// Arms are tried from the top, so a region named above keeps its own list even if its number
    /// lies in the channel range. That range takes 1000 and 9999 but not 10000, and also numbers
    /// between the steps, such as 1050.
    /// </summary>
    static ReadOnlySpan<Language> BuiltinLanguages(DistributionRegion region) => region switch
    {
        DistributionRegion.NotSet or DistributionRegion.CN_WeChat or DistributionRegion.CN_ByteDance => [Language.zh],
        DistributionRegion.Universal => [Language.zh, Language.zh_Hant, Language.en],
        DistributionRegion.China => [Language.zh, Language.zh_Hant],
        DistributionRegion.Taiwan => [Language.zh_TW],
        DistributionRegion.HongKong => [Language.en, Language.ca],
        DistributionRegion.USA => [Language.en],
        DistributionRegion.Thailand => [Language.th],
        DistributionRegion.Russian => [Language.ru],
        DistributionRegion.Korea => [Language.ko],
        DistributionRegion.Japan => [Language.ja],
        DistributionRegion.Vietnam => [Language.vi],
        DistributionRegion.Portugal or DistributionRegion.Brazil => [Language.pt],
        DistributionRegion.Spain => [Language.es],
        DistributionRegion.Germany => [Language.de],
        DistributionRegion.Italy => [Language.it],
        DistributionRegion.India => [Language.en, Language.hi],
        DistributionRegion.SG_MY_TH => [Language.zh_SG, Language.en, Language.th, Language.id],
        DistributionRegion.HK_MO_TW => [Language.zh_Hant, Language.en, Language.ca],
        >= (DistributionRegion)Region_China_RangeMin and < (DistributionRegion)Region_China_RangeMax => [Language.zh],
        _ => [],
    };
}
