/*
 * Reads the languages of each region from the "Locale" settings and fills gaps there from the
 * built-in tables. Readers go through GetRegionSettings, which calls EnsureSettings first, so the
 * "regions" object exists before a region is looked up. The JSON tree in Config.locale is the
 * shared state: the nodes handed out belong to it, so a change to one is seen by later reads. Even
 * a plain read can therefore add entries.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Morvek.Localization;

public static partial class Localization
{
    const string Key_Regions = "regions", Key_Languages = "languages", Key_DefaultLanguage = "default_language";

    /// <summary>True when the settings had regions; otherwise they are filled from the built-in tables, for the run.</summary>
    public static bool EnsureSettings(out JsonNode regions)
    {
        JsonNode settings = Config.locale;
        // An empty object counts as missing, so "regions": {} is filled like an absent one.
        if (settings[Key_Regions] is { IsObject: true, Count: > 0 } known)
        {
            regions = known;
            return true;
        }
        settings[Key_Regions] = regions = JsonNode.NewObject();
        foreach (DistributionRegion region in Enum.GetValues<DistributionRegion>())
        {
            if (region != DistributionRegion.NotSet) _AddNewRegionSettings(regions, region);
        }
        // On this path the result is whatever Save returns.
        return Save();
    }

    public static bool EnsureSettings() => EnsureSettings(out _);

    public static JsonNode GetRegionSettings(DistributionRegion region)
    {
        EnsureSettings(out JsonNode regions);
        // A region whose entry is missing, empty or no object gets the built-in one, which
        // replaces what stood there; the other regions stay as they are.
        if (regions[EnumInt32<DistributionRegion>.ToString(region)] is { IsObject: true, Count: > 0 } known) return known;
        JsonNode added = _AddNewRegionSettings(regions, region);
        Save();
        return added;
    }

    public static List<Language> ReadRegionLanguages(DistributionRegion region, List<Language>? list = null) => ReadRegionLanguages(region, out _, list);

    /// <summary>
    /// The list comes out empty when the entry has no "languages" array; callers that need at least
    /// one language use GetRegionLanguages. The node is handed out for those who need more of the
    /// entry.
    /// </summary>
    public static List<Language> ReadRegionLanguages(DistributionRegion region, out JsonNode settings, List<Language>? list = null)
    {
        settings = GetRegionSettings(region);
        list ??= [];
        _ReadLanguageFromJSON(settings, list);
        return list;
    }

    /// <summary>Like <see cref="ReadRegionLanguages(DistributionRegion, List{Language})"/>, but never empty.</summary>
    public static List<Language> GetRegionLanguages(DistributionRegion r, List<Language>? list = null)
    {
        // Made before the try, so that the catch and the fallback below have a list to work on.
        list ??= [];
        try
        {
            ReadRegionLanguages(r, list);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            // Discards what was read before the failure, so that the fallback to zh applies.
            list.Clear();
        }
        // A list that starts with NotSet is treated like an empty one and becomes just zh.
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
            // The setting is taken as it stands, without a check that the region's list holds it.
            if (EnumInt32<Language>.TryParse(settings.Get(Key_DefaultLanguage, ""), out Language language, StringComparison.Ordinal) && language != Language.NotSet) return language;
            // Puts the built-in default into the shared tree, so that later reads find a value
            // that parses. For India that is hi.
            settings[Key_DefaultLanguage] = EnumInt32<Language>.ToString(GetDefaultRegionLanguage(region));
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        // Reached after a repair as well as after an exception, so the caller gets the built-in
        // default in both cases.
        return GetDefaultRegionLanguage(region);
    }

    public static Dictionary<DistributionRegion, List<Language>> ReadAllRegionLanguages()
    {
        EnsureSettings(out JsonNode regions);
        var all = new Dictionary<DistributionRegion, List<Language>>();
        for (int i = 0; i < regions.Count; i++)
        {
            // Names and Children are read by the same index. A name that is no region is skipped,
            // and so is a region without a readable language.
            if (!EnumInt32<DistributionRegion>.TryParse(regions.Names[i], out DistributionRegion region, StringComparison.Ordinal)) continue;
            var languages = new List<Language>();
            if (_ReadLanguageFromJSON(regions.Children[i], languages) && languages.Count > 0) all[region] = languages;
        }
        return all;
    }

    /// <summary>Changes to the settings hold for the run only.</summary>
    public static bool Save() => Config.Save(Config.Key_Locale);

    /// <summary>
    /// Builds the complete entry before attaching it to the parent, where it replaces one of the
    /// same name. India gets en and hi as languages and hi as default. Saving is left to the
    /// caller.
    /// </summary>
    static JsonNode _AddNewRegionSettings(JsonNode parent, DistributionRegion region)
    {
        JsonNode languages = JsonNode.NewArray();
        foreach (Language language in GetDefaultRegionLanguages(region)) languages.Add(EnumInt32<Language>.ToString(language));
        JsonNode settings = JsonNode.NewObject();
        settings[Key_Languages] = languages;
        settings[Key_DefaultLanguage] = EnumInt32<Language>.ToString(GetDefaultRegionLanguage(region));
        parent[EnumInt32<DistributionRegion>.ToString(region)] = settings;
        return settings;
    }

    static bool _ReadLanguageFromJSON(JsonNode settings, List<Language> list)
    {
        // Cleared before the checks, so a reused list does not keep the languages of another
        // region when the result is false.
        list.Clear();
        if (settings is not { IsObject: true } || settings[Key_Languages] is not { IsArray: true } names) return false;
        foreach (JsonNode name in names.Children)
        {
            // Unknown names are skipped and repeated ones kept once: en, zh, en gives two
            // languages.
            if (EnumInt32<Language>.TryParse(name.Text ?? "", out Language language, StringComparison.Ordinal) && !list.Contains(language)) list.Add(language);
        }
        list.Sort(Language_Comparison);
        // True says that the array was there, not that it held a language; ReadAllRegionLanguages
        // checks the count as well.
        return true;
    }
}
