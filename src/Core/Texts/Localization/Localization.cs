/*
 * Answers which languages a region offers, which one is its default and which ones its voices use.
 * The switch tables hold the built-in answers; the node Config.locale overrides them and is filled
 * from them where regions are missing, so even the reading methods can change that shared node.
 * EnsureSettings provides the regions, GetRegionSettings the entry of one region, and the other
 * readers parse languages out of it. FixLocaleSettings builds on these to reconcile a requested
 * locale, using the masks of Helper. Voice languages come from a separate part of the node and
 * have no built-in tables.
 */
using System;
using System.Collections.Generic;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using Engine;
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
    const string Key_Regions = "regions", Key_Languages = "languages", Key_DefaultLanguage = "default_language", Key_IsAdded = "isAdded";

    /// <summary>
    /// Spelled out apart from DefaultLanguage, so the two must be changed together.
    /// </summary>
    public static readonly string DefaultLanguageName = nameof(Language.zh);
    public static readonly int DefaultLanguagesMask = Helper.ConvertLanguageToMask(DefaultLanguage);
    /// <summary>
    /// Static fields are initialised in textual order, so this has to stay below
    /// DefaultLanguageName or it would be null.
    /// </summary>
    public static readonly string DefaultLanguagesTag = DefaultLanguageName;
    public static readonly char StringSeparator_Region = ';', StringSeparator_Languages = ':', StringSeparator_Language = ',',
        StringSeparator_LanguagesTag = LanguagesTagSeparator;
    public static readonly Comparison<Language> Language_Comparison = (a, b) => a.CompareTo(b);
    public static readonly Comparison<DistributionRegion> DistributionRegion_Comparison = (a, b) => a.CompareTo(b);

    /// <summary>
    /// Regions without an arm, among them Universal and China, get zh. An answer given here must
    /// also be listed in BuiltinLanguages, which GetDefaultRegionLanguages checks.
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
        // A list passed in is emptied and reused, and the same instance is returned.
        list ??= [];
        list.Clear();
        list.AddRange(BuiltinLanguages(region));
        Language main = GetDefaultRegionLanguage(region);
        // A region without built-in languages ends up here: its list is empty and its default is
        // zh, so the result is [zh].
        if (!UDebug.Ensure(list.Contains(main), $"指定地区的默认语言不符合默认配置, {region}, {main}")) list.Add(main);
        list.Sort(Language_Comparison);
        return list;
    }

    /// <summary>
    /// The range arm covers channel regions that have no arm of their own. Its lower bound is
    /// included and its upper one is not, so 1100 gives [zh], while an unlisted 10000 gives
    /// nothing.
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

    /// <summary>True when the settings had regions; otherwise they are filled from the built-in tables, for the run.</summary>
    public static bool EnsureSettings(out JsonNode regions)
    {
        JsonNode settings = Config.locale;
        // An absent, empty or non-object entry counts as having no regions and is replaced as a
        // whole.
        if (settings[Key_Regions] is { IsObject: true, Count: > 0 } known)
        {
            regions = known;
            return true;
        }
        // The new object is attached first and then filled through regions, so the entries land in
        // the settings as well.
        settings[Key_Regions] = regions = JsonNode.NewObject();
        foreach (DistributionRegion region in Enum.GetValues<DistributionRegion>())
        {
            if (region != DistributionRegion.NotSet) AddNewRegionSettings(regions, region);
        }
        // The result is now what Save reports. A later call finds the regions and returns true at
        // once.
        return Save();
    }

    public static bool EnsureSettings() => EnsureSettings(out _);

    public static JsonNode GetRegionSettings(DistributionRegion region)
    {
        EnsureSettings(out JsonNode regions);
        // An empty entry is treated like a missing one and replaced with the built-in languages.
        if (regions[EnumInt32<DistributionRegion>.ToString(region)] is { IsObject: true, Count: > 0 } known) return known;
        JsonNode added = AddNewRegionSettings(regions, region);
        // The mark lets IsInSettings tell this entry from the others. Those filled in by
        // EnsureSettings carry no mark and so count as being in the settings.
        added[Key_IsAdded] = true;
        Save();
        return added;
    }

    /// <summary>Whether the settings have the region themselves: one that somebody has asked for was added from the built-in tables.</summary>
    internal static bool IsInSettings(DistributionRegion region)
    {
        EnsureSettings(out JsonNode regions);
        return regions[EnumInt32<DistributionRegion>.ToString(region)] is { IsObject: true, Count: > 0 } known && known[Key_IsAdded] == null;
    }

    public static List<Language> ReadRegionLanguages(DistributionRegion region, List<Language>? list = null) => ReadRegionLanguages(region, out _, list);

    /// <summary>
    /// Looking up a missing region adds its entry to the settings, so the caller gets a node for it
    /// too. The list stays empty when the entry has no array of languages or names no known one.
    /// </summary>
    public static List<Language> ReadRegionLanguages(DistributionRegion region, out JsonNode settings, List<Language>? list = null)
    {
        settings = GetRegionSettings(region);
        list ??= [];
        ReadLanguageFromJSON(settings, list);
        return list;
    }

    /// <summary>Like <see cref="ReadRegionLanguages(DistributionRegion, List{Language})"/>, but never empty.</summary>
    public static List<Language> GetRegionLanguages(DistributionRegion r, List<Language>? list = null)
    {
        list ??= [];
        try
        {
            ReadRegionLanguages(r, list);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            // A failure part way may have left languages in the list.
            list.Clear();
        }
        // The list is ascending, so NotSet stands first if it was named at all. It then discards
        // the whole list, and the result is DefaultLanguage, whatever the region.
        if (list.Count > 0 && list[0] != Language.NotSet) return list;
        list.Clear();
        list.Add(DefaultLanguage);
        return list;
    }

    public static Language ReadDefaultLanguage(DistributionRegion region)
    {
        try
        {
            JsonNode settings = GetRegionSettings(region);
            // The stored name is not compared with the region's languages here; PickFrom tests it
            // against its mask.
            if (EnumInt32<Language>.TryParse(settings.Get(Key_DefaultLanguage, ""), out Language language, StringComparison.Ordinal)
                && language != Language.NotSet)
                return language;
            // Written into the node without Save, so that the next call finds a valid name there.
            settings[Key_DefaultLanguage] = EnumInt32<Language>.ToString(GetDefaultRegionLanguage(region));
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        return GetDefaultRegionLanguage(region);
    }

    /// <summary>
    /// Regions whose entries yield no language are left out, so callers must expect missing keys,
    /// whereas GetRegionLanguages falls back to a default.
    /// </summary>
    public static Dictionary<DistributionRegion, List<Language>> ReadAllRegionLanguages()
    {
        EnsureSettings(out JsonNode regions);
        var all = new Dictionary<DistributionRegion, List<Language>>();
        for (int i = 0; i < regions.Count; i++)
        {
            if (!EnumInt32<DistributionRegion>.TryParse(regions.Names[i], out DistributionRegion region, StringComparison.Ordinal)) continue;
            var languages = new List<Language>();
            if (ReadLanguageFromJSON(regions.Children[i], languages) && languages.Count > 0) all[region] = languages;
        }
        return all;
    }

    /// <summary>Changes to the settings hold for the run only.</summary>
    public static bool Save() => Config.Save(Config.Key_Locale);

    /// <summary>
    /// Replaces an entry of the same name and leaves saving to the callers. Languages are stored by
    /// name, the form that ReadLanguageFromJSON parses.
    /// </summary>
    static JsonNode AddNewRegionSettings(JsonNode parent, DistributionRegion region)
    {
        JsonNode languages = JsonNode.NewArray();
        foreach (Language language in GetDefaultRegionLanguages(region)) languages.Add(EnumInt32<Language>.ToString(language));
        JsonNode settings = JsonNode.NewObject();
        settings[Key_Languages] = languages;
        settings[Key_DefaultLanguage] = EnumInt32<Language>.ToString(GetDefaultRegionLanguage(region));
        parent[EnumInt32<DistributionRegion>.ToString(region)] = settings;
        return settings;
    }

    /// <summary>
    /// False means that there is no array of languages. True can still come with an empty list,
    /// when no name in the array is known, which is why ReadAllRegionLanguages also checks the
    /// count. The list is cleared in both cases.
    /// </summary>
    static bool ReadLanguageFromJSON(JsonNode settings, List<Language> list)
    {
        list.Clear();
        if (settings is not { IsObject: true } || settings[Key_Languages] is not { IsArray: true } names) return false;
        foreach (JsonNode name in names.Children)
        {
            // Unknown and repeated names are dropped: en, zh, en yields two languages, which the
            // sort then puts in order of value.
            if (EnumInt32<Language>.TryParse(name.Text ?? "", out Language language, StringComparison.Ordinal) && !list.Contains(language)) list.Add(language);
        }
        list.Sort(Language_Comparison);
        return true;
    }

    /// <summary>Makes region, languages and language fit each other and the settings. The result is the mask of the languages.</summary>
    public static int FixLocaleSettings(ref string region, ref string languagesTag, ref string language)
    {
        if (!EnumInt32<DistributionRegion>.TryParse(region ?? "", out DistributionRegion where, StringComparison.Ordinal)) where = DefaultRegion;
        if (!EnumInt32<Language>.TryParse(language ?? "", out Language current, StringComparison.Ordinal))
        {
            current = ReadDefaultLanguage(where);
            language = EnumInt32<Language>.ToString(current);
        }
        // Without a tag, the request is taken to mean the current language alone.
        if (string.IsNullOrEmpty(languagesTag)) languagesTag = current == Language.NotSet ? DefaultLanguagesTag : EnumInt32<Language>.ToString(current);
        // Only languages that are both requested and offered by the region survive. With the
        // built-in zh and zh_Hant of China, the tag zh-en keeps zh alone, and a requested en
        // becomes zh in PickFrom.
        int mask = Helper.ConvertLanguageTagToMask(languagesTag) & Helper.ConvertLanguageListToMask(ReadRegionLanguages(where));
        // With nothing in common, the region's default stands alone, even if its list lacks it, so
        // that PickFrom gets a mask with a language in it.
        if (mask == 0) mask = Helper.ConvertLanguageToMask(ReadDefaultLanguage(where));
        // Writing the tag anew from the mask drops unknown names and repeats and puts the rest in
        // ascending order.
        languagesTag = Helper.ConvertLanguageMaskToTag(mask);
        current = PickFrom(mask, where, current);
        language = EnumInt32<Language>.ToString(current);
        return mask;
    }

    /// <summary>
    /// Prefers the requested language, then the region's default, then the lowest one of the mask.
    /// The mask must not be 0, since the last step would then yield NotSet.
    /// </summary>
    static Language PickFrom(int mask, DistributionRegion region, Language language)
    {
        // NotSet has the mask 0, so it fails this test and gives way to the default.
        if ((mask & Helper.ConvertLanguageToMask(language)) != 0) return language;
        Language main = ReadDefaultLanguage(region);
        if ((mask & Helper.ConvertLanguageToMask(main)) != 0) return main;
        Language lowest = Helper.ConvertMaskToLanguage(mask);
        ULogFile.Shared.instance.LogError("语言 '{0}' 不属于当前地区 '{1}' 支持语言，已修正为 '{2}'", main, region, lowest);
        return lowest;
    }

    /// <summary>A language that a region's voices are recorded in.</summary>
    public struct CVLanguageData
    {
        public Language language;
        /// <summary>
        /// Not negative in loaded data, because ReadVoices drops such entries.
        /// </summary>
        public int cfgId;
        /// <summary>
        /// Several voices of one region can carry the mark.
        /// </summary>
        public bool isDefault;
    }

    /// <summary>The voice languages of each region; exactly what is marked is the default, or else the first.</summary>
    public static Dictionary<DistributionRegion, List<CVLanguageData>> LoadCVLanguageSettings()
    {
        var all = new Dictionary<DistributionRegion, List<CVLanguageData>>();
        try
        {
            // Nothing is filled in here: without voice settings the result is empty.
            if (Config.locale["cv_settings"] is not { IsObject: true } settings) return all;
            for (int i = 0; i < settings.Count; i++)
            {
                // Region and language names match in either case here, unlike those of the region
                // settings, which must match exactly.
                if (!EnumInt32<DistributionRegion>.TryParse(settings.Names[i], out DistributionRegion region, StringComparison.OrdinalIgnoreCase)) continue;
                if (settings.Children[i] is { IsArray: true, Count: > 0 } entries && ReadVoices(entries) is { Count: > 0 } voices) all[region] = voices;
            }
        }
        catch (Exception e)
        {
            // Regions that were read before the failure are kept and returned.
            ULogFile.Shared.instance.LogException(e);
        }
        return all;
    }

    static List<CVLanguageData> ReadVoices(JsonNode entries)
    {
        var voices = new List<CVLanguageData>();
        bool isAnyMarked = false;
        foreach (JsonNode entry in entries.Children)
        {
            if (!entry.IsObject) continue;
            bool isDefault = entry.Get("isDefault", false);
            // Noted before the entry is checked, so the mark of an entry that is dropped below
            // still counts: if two or more voices remain, the first is not made the default.
            isAnyMarked |= isDefault;
            int cfgId = entry.Get("cfgId", -1);
            // A missing cfgId reads as -1 and drops the entry, while 0 is valid.
            if (cfgId < 0 || !EnumInt32<Language>.TryParse(entry.Get("language", ""), out Language language, StringComparison.OrdinalIgnoreCase)) continue;
            voices.Add(new CVLanguageData { language = language, cfgId = cfgId, isDefault = isDefault });
        }
        // A single voice becomes the default, marked or not. The list holds structs and its
        // indexer returns a copy, so the changed copy has to be stored back.
        if (voices.Count == 1 || (voices.Count > 0 && !isAnyMarked)) voices[0] = voices[0] with { isDefault = true };
        return voices;
    }
}
