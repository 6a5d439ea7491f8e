/*
 * Keeps the locale in the preferences and rebuilds a usable one from them. ReadLocaleInfo takes
 * the "current" values of the settings as defaults for absent preferences;
 * ReadLocaleInfoFromString then parses the three texts and repairs them, region first, since the
 * allowed languages and the default one depend on it. Save goes the other way, from the static
 * fields through SaveLocaleInfo.
 */
using System;
using Engine;
using Morvek.Base;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Morvek.Localization;

public static partial class Locale
{
    const string Key_Region = "Locale.region", Key_Language = "Locale.language", Key_LanguagesMask = "Locale.languagesMask";

    public static void Save() => SaveLocaleInfo(new LocaleInfo { region = _curRegion, language = _curLanguage, languagesMask = _curLanguagesMask });

    public static void SaveLocaleInfo(LocaleInfo info)
    {
        LocalPrefs.SetString(Key_Region, EnumInt32<DistributionRegion>.ToString(info.region));
        LocalPrefs.SetString(Key_Language, EnumInt32<Language>.ToString(info.language));
        LocalPrefs.SetString(Key_LanguagesMask, Localization.Helper.ConvertLanguageMaskToTag(info.languagesMask));
        LocalPrefs.Save();
    }

    public static void ReadLocaleInfo(out LocaleInfo info)
    {
        string region = "", language = "", languagesMask = "";
        ReadLocaleInfoFromCfg(ref region, ref language, ref languagesMask);
        info = default;
        // The returned flag is dropped and nothing is written back, so a stored value that needs
        // repair is repaired again at each read.
        ReadLocaleInfoFromString(
            [LocalPrefs.GetString(Key_Region, region), LocalPrefs.GetString(Key_Language, language), LocalPrefs.GetString(Key_LanguagesMask, languagesMask)], ref info);
    }

    /// <summary>The locale that the build starts with.</summary>
    public static bool ReadLocaleInfoFromCfg(ref string region, ref string language, ref string languagesMask)
    {
        JsonNode settings = Config.locale;
        // Puts an empty object into the settings when "current" is missing or no object, so that
        // the reads below have a node to ask.
        if (settings["current"] is not { IsObject: true } current) settings["current"] = current = JsonNode.NewObject();
        (region, language, languagesMask) = (current.Get("region", ""), current.Get("language", ""), current.Get("languagesMask", ""));
        return true;
    }

    /// <summary>Reads region, language and languages, in this order. True when something was missing or did not fit, and was replaced.</summary>
    public static bool ReadLocaleInfoFromString(string?[]? lines, ref LocaleInfo info)
    {
        // A missing entry leaves the field as the caller passed it, while a null one is parsed as
        // an empty text.
        if (lines is { Length: > 0 }) EnumInt32<DistributionRegion>.TryParse(lines[0]?.Trim() ?? "", out info.region, StringComparison.Ordinal);
        if (lines is { Length: > 1 }) EnumInt32<Language>.TryParse(lines[1]?.Trim() ?? "", out info.language, StringComparison.Ordinal);
        bool isRepaired = info.region == DistributionRegion.NotSet;
        if (isRepaired) info.region = DistributionRegion.Universal;
        var languages = Localization.ReadRegionLanguages(info.region);
        // With the built-in tables, Japan with en becomes Japan with ja.
        if (info.language == Language.NotSet || !languages.Contains(info.language))
        {
            info.language = Localization.ReadDefaultLanguage(info.region);
            isRepaired = true;
        }
        if (lines is { Length: > 2 } && !string.IsNullOrEmpty(lines[2]))
        {
            // Drops languages that the region lacks: zh and ja for Universal, with its built-in
            // zh, zh_Hant and en, leave just zh. If nothing is left, the mask is 0 and becomes
            // that of the chosen language below.
            info.languagesMask = Localization.Helper.ConvertLanguageTagToMask(lines[2]) & Localization.Helper.ConvertLanguageListToMask(languages);
        }
        if (info.languagesMask != 0) return isRepaired;
        info.languagesMask = Localization.Helper.ConvertLanguageToMask(info.language);
        return true;
    }
}
