/*
 * Reads the "cv_settings" object, which maps a region to an array of voice entries.
 * LoadCVLanguageSettings walks the regions and ReadVoices turns each array into a list, skipping
 * unusable entries. A region left without voices gets no key, so look it up with TryGetValue.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Morvek.Localization;

public static partial class Localization
{
    /// <summary>A language that a region's voices are recorded in.</summary>
    public struct CVLanguageData
    {
        public Language language;
        public int cfgId;
        public bool isDefault;
    }

    /// <summary>The voice languages of each region; exactly what is marked is the default, or else the first.</summary>
    public static Dictionary<DistributionRegion, List<CVLanguageData>> LoadCVLanguageSettings()
    {
        var all = new Dictionary<DistributionRegion, List<CVLanguageData>>();
        try
        {
            if (Config.locale["cv_settings"] is not { IsObject: true } settings) return all;
            for (int i = 0; i < settings.Count; i++)
            {
                // Case is ignored here, unlike in the "regions" settings.
                if (!EnumInt32<DistributionRegion>.TryParse(settings.Names[i], out DistributionRegion region, StringComparison.OrdinalIgnoreCase)) continue;
                if (settings.Children[i] is { IsArray: true, Count: > 0 } entries && ReadVoices(entries) is { Count: > 0 } voices) all[region] = voices;
            }
        }
        catch (Exception e)
        {
            // Regions read before the failure are kept and returned.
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
            isAnyMarked |= isDefault;
            // A missing cfgId reads as -1 and drops the entry; 0 is accepted.
            int cfgId = entry.Get("cfgId", -1);
            if (cfgId < 0 || !EnumInt32<Language>.TryParse(entry.Get("language", ""), out Language language, StringComparison.OrdinalIgnoreCase)) continue;
            voices.Add(new CVLanguageData { language = language, cfgId = cfgId, isDefault = isDefault });
        }
        // A lone voice becomes the default whatever its mark; of several without a mark, the first
        // does. The element is a struct, so a changed copy is written back.
        if (voices.Count == 1 || (voices.Count > 0 && !isAnyMarked)) voices[0] = voices[0] with { isDefault = true };
        return voices;
    }
}
