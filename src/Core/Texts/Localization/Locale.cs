/*
 * Holds the region, language and language mask that the game runs with, and turns them into names
 * for asset and bundle paths. The static constructor calls Initialize at the first use of the
 * class; there ReadLocaleInfo joins settings and preferences, and ReadLocaleInfoFromString
 * replaces what does not fit. A caller who changes the language takes three steps: set
 * curLanguage, call Save to keep it, and call NotifyLanguageChanged to tell the listeners.
 * LocaleInfo carries the three values between reading and saving.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Base;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Morvek.Localization;

/// <summary>
/// The player's region, language, and set of languages. Read once, from the preferences with the settings as defaults; only the
/// language changes while the game runs.
/// </summary>
public static class Locale
{
    const string Key_Region = "Locale.region", Key_Language = "Locale.language", Key_LanguagesMask = "Locale.languagesMask";

    /// <summary>
    /// An entry is the field and the name together, such as "language xx", so the same wrong name
    /// in another field is told separately.
    /// </summary>
    static readonly HashSet<string> s_unknownNames = [];
    /// <summary>
    /// This value and the next two stay in force when Initialize fails before it has read a locale.
    /// </summary>
    static DistributionRegion s_curRegion = DistributionRegion.Universal;
    static Language s_curLanguage = Language.zh;
    static int s_curLanguagesMask = Localization.DefaultLanguagesMask;
    static InternalData s_data;

    public static BetterEvent<Language> onLanguageChanged;

    struct InternalData
    {
        public Dictionary<DistributionRegion, List<Localization.CVLanguageData>>? _cvSettings;
        /// <summary>The index of each language among those of the region, from 1.</summary>
        public Dictionary<int, int>? _languageIndexMap;
    }

    static Locale() => Initialize();

    public static DistributionRegion curRegion => s_curRegion;
    public static int curLanguagesMask => s_curLanguagesMask;
    public static string curLanguagesTag => Localization.Helper.ConvertLanguageMaskToTag(s_curLanguagesMask);
    public static Language curDefaultLanguage => Localization.ReadDefaultLanguage(s_curRegion);
    /// <summary>
    /// The answer is 1, the first place, also when the map was not built or lacks the language.
    /// </summary>
    public static int curLanguageIndex =>
        s_data._languageIndexMap != null && s_data._languageIndexMap.TryGetValue((int)s_curLanguage, out int index) ? index : 1;
    public static bool isLocalizedEnv => s_curRegion != DistributionRegion.Universal || s_curLanguage != Language.zh;
    public static string localizeVariant => GetAssetPathVariant(s_curLanguage);

    /// <summary>Takes only languages of the current region. It neither saves nor notifies.</summary>
    public static Language curLanguage
    {
        get => s_curLanguage;
        set
        {
            if (value != s_curLanguage && IsValidLanguage(value)) s_curLanguage = value;
        }
    }

    public static DistributionRegion GetCurrentRegion(out Language language)
    {
        language = s_curLanguage;
        return s_curRegion;
    }

    /// <summary>
    /// Asks the list of the region, not curLanguagesMask, which may hold fewer languages.
    /// </summary>
    public static bool IsValidLanguage(Language language) => language != Language.NotSet && Localization.ReadRegionLanguages(s_curRegion).Contains(language);

    /// <summary>
    /// Listeners get the language that is current at the time of the call, so curLanguage has to be
    /// set before.
    /// </summary>
    public static void NotifyLanguageChanged()
    {
        if (onLanguageChanged) onLanguageChanged.Invoke(s_curLanguage);
    }

    public static void Initialize(
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        // An exception that left the static constructor would make the whole class unusable for
        // the rest of the run, so it is logged here and the fields keep what they had by then.
        try
        {
            ULogFile.Shared.instance.Log("Locale.Initialize\n\tLocale[{0}] : ({1})\n\t{2}\n", memberName, sourceLineNumber, sourceFilePath);
            ReadLocaleInfo(out LocaleInfo info);
            (s_curRegion, s_curLanguage, s_curLanguagesMask) = (info.region, info.language, info.languagesMask);
            s_data._cvSettings = Localization.LoadCVLanguageSettings();
            // Needs the region assigned above. A region with zh and en gives 1 for zh and 2 for
            // en; a language listed twice would throw here, after the locale itself is set.
            s_data._languageIndexMap = Localization.ReadRegionLanguages(s_curRegion).Index().ToDictionary(entry => (int)entry.Item, entry => entry.Index + 1);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    /// <summary>Reads the locale if it has not been read yet.</summary>
    public static void Refresh() => Ensure();

    /// <summary>
    /// Works by being called: the first use of a member runs the static constructor, which reads
    /// the locale. Later calls do nothing more.
    /// </summary>
    public static bool Ensure() => true;

    public static void RefreshSettings() { }

    public static string GetAssetPathVariant(Language language) => string.Format(
        LocalizedAssetPathHelper.Format_LocalizedAssetPathVariant, EnumInt32<DistributionRegion>.ToString(s_curRegion), EnumInt32<Language>.ToString(language));

    /// <summary>
    /// One variant for each language of the mask, all with the current region.
    /// </summary>
    public static List<string> GetAssetPathVariantList() => Localization.Helper.ConvertLanguageMaskToList(s_curLanguagesMask).ConvertAll(GetAssetPathVariant);

    public static string GetBundleFilePathVariant() => $"{EnumInt32<DistributionRegion>.ToString(s_curRegion)}/{curLanguagesTag}";

    public static List<string> GetValidLanguageNames() => Localization.Helper.ConvertLanguageMaskToNameList(s_curLanguagesMask);

    public static void Save() => SaveLocaleInfo(new LocaleInfo { region = s_curRegion, language = s_curLanguage, languagesMask = s_curLanguagesMask });

    /// <summary>
    /// Writes names instead of numbers, in the form that ReadLocaleInfoFromString parses. The
    /// running locale does not change; the stored one counts at the next Initialize.
    /// </summary>
    public static void SaveLocaleInfo(LocaleInfo info)
    {
        LocalPrefs.SetString(Key_Region, EnumInt32<DistributionRegion>.ToString(info.region));
        LocalPrefs.SetString(Key_Language, EnumInt32<Language>.ToString(info.language));
        LocalPrefs.SetString(Key_LanguagesMask, Localization.Helper.ConvertLanguageMaskToTag(info.languagesMask));
        LocalPrefs.Save();
    }

    /// <summary>
    /// The player's locale. When the settings no longer have the region, it is that of an earlier version of the game or of an update: then the player has
    /// what a new one gets, in the own language if that is offered.
    /// </summary>
    public static void ReadLocaleInfo(out LocaleInfo info)
    {
        string region = "", language = "", languagesMask = "";
        // The settings are read first because they are the defaults for preferences that were
        // never stored.
        ReadLocaleInfoFromCfg(ref region, ref language, ref languagesMask);
        string ownRegion = LocalPrefs.GetString(Key_Region, region), ownLanguage = LocalPrefs.GetString(Key_Language, language);
        bool isGone = IsGone(ownRegion, region);
        info = default;
        // For a region that is gone, all three values come from the settings, so that a stored
        // mask is not mixed with another region.
        ReadLocaleInfoFromString(
            isGone ? [region, language, languagesMask] : [ownRegion, ownLanguage, LocalPrefs.GetString(Key_LanguagesMask, languagesMask)], ref info);
        // The stored language survives if the new mask has its bit. With zh and en the mask is 1 +
        // 256 = 257: a player with en (bit 8) keeps it, one with fr (bit 9) gets the language of
        // the settings.
        if (isGone && EnumInt32<Language>.TryParse(ownLanguage, out Language own, StringComparison.Ordinal)
            && (info.languagesMask & Localization.Helper.ConvertLanguageToMask(own)) != 0)
            info.language = own;
    }

    /// <summary>Settings that name no region of their own take none away.</summary>
    static bool IsGone(string region, string ofSettings)
    {
        if (!EnumInt32<DistributionRegion>.TryParse(ofSettings.Trim(), out DistributionRegion present, StringComparison.Ordinal)) return false;
        EnumInt32<DistributionRegion>.TryParse(region.Trim(), out DistributionRegion own, StringComparison.Ordinal);
        // Without a stored region, the default makes both regions equal, and nothing is gone. A
        // stored region that differs but is still in the settings is kept as well.
        return present != DistributionRegion.NotSet && own != present && !Localization.IsInSettings(own);
    }

    /// <summary>The locale with which this version of the game was installed, whatever the player and updates have made of it.</summary>
    public static void ReadInstalledLocaleInfo(out LocaleInfo info)
    {
        // The scope lasts to the end of the method, so the region's languages, which
        // ReadLocaleInfoFromString looks up, are read inside it too. Preferences are not asked.
        using var installed = Config.BuiltinScope.Enter();
        string region = "", language = "", languagesMask = "";
        ReadLocaleInfoFromCfg(ref region, ref language, ref languagesMask);
        info = default;
        ReadLocaleInfoFromString([region, language, languagesMask], ref info);
    }

    /// <summary>The locale that the build starts with.</summary>
    public static bool ReadLocaleInfoFromCfg(ref string region, ref string language, ref string languagesMask)
    {
        JsonNode settings = Config.locale;
        // A missing "current", or one that is no object, is replaced by an empty object in the
        // settings. The three values are then empty strings, for which ReadLocaleInfoFromString
        // finds replacements.
        if (settings["current"] is not { IsObject: true } current) settings["current"] = current = JsonNode.NewObject();
        (region, language, languagesMask) = (current.Get("region", ""), current.Get("language", ""), current.Get("languagesMask", ""));
        TellUnknown<DistributionRegion>(current, "region");
        TellUnknown<Language>(current, "language");
        TellUnknown<Language>(current, "languagesMask");
        return true;
    }

    /// <summary>Once for each, as the settings are read again and again.</summary>
    static void TellUnknown<T>(JsonNode settings, string field) where T : struct, Enum
    {
        if (settings[field] is not { IsNull: false } value) return;
        // Splitting suits all three fields, since a single name gives one part. A value that is no
        // text is checked in its printed form.
        foreach (string name in (value.Text ?? value.ToString()).Split(Localization.LanguagesTagSeparator))
        {
            // Add comes last, so that the set takes in unknown names alone; it returns false for a
            // name that was told before.
            if (name.Length == 0 || EnumInt32<T>.TryParse(name.Trim(), out _, StringComparison.Ordinal) || !s_unknownNames.Add($"{field} {name}")) continue;
            ULogFile.Shared.instance.LogError(
                "Locale.cfg: '{0}' in \"{1}\" is no {2}; names are written as in \"{3}\"",
                name, field, typeof(T).Name, field == "region" ? "Universal" : "zh-en");
        }
    }

    /// <summary>Reads region, language and languages, in this order. True when something was missing or did not fit, and was replaced.</summary>
    public static bool ReadLocaleInfoFromString(string?[]? lines, ref LocaleInfo info)
    {
        // Values that are not given leave the fields of info as they are, so callers pass a
        // default one. The region goes first because it decides which languages are allowed.
        if (lines is { Length: > 0 }) EnumInt32<DistributionRegion>.TryParse(lines[0]?.Trim() ?? "", out info.region, StringComparison.Ordinal);
        if (lines is { Length: > 1 }) EnumInt32<Language>.TryParse(lines[1]?.Trim() ?? "", out info.language, StringComparison.Ordinal);
        bool isRepaired = info.region == DistributionRegion.NotSet;
        if (isRepaired) info.region = DistributionRegion.Universal;
        var languages = Localization.ReadRegionLanguages(info.region);
        if (info.language == Language.NotSet || !languages.Contains(info.language))
        {
            info.language = Localization.ReadDefaultLanguage(info.region);
            isRepaired = true;
        }
        if (lines is { Length: > 2 } && !string.IsNullOrEmpty(lines[2]))
        {
            // Languages that the region lacks drop out, which does not count as a repair while one
            // remains: zh, en and fr in a region with zh and en give 769 & 257 = 257.
            info.languagesMask = Localization.Helper.ConvertLanguageTagToMask(lines[2]) & Localization.Helper.ConvertLanguageListToMask(languages);
        }
        if (info.languagesMask != 0) return isRepaired;
        // With no usable languages, the set is the chosen language alone, so its check has to come
        // before.
        info.languagesMask = Localization.Helper.ConvertLanguageToMask(info.language);
        return true;
    }
}

/// <summary>Region, language, and the set of languages whose resources are used.</summary>
public struct LocaleInfo : IEquatable<LocaleInfo>
{
    public DistributionRegion region;
    public Language language;
    public int languagesMask;

    public readonly bool Equals(LocaleInfo other) => region == other.region && language == other.language && languagesMask == other.languagesMask;
    public override readonly bool Equals(object? obj) => obj is LocaleInfo other && Equals(other);
    /// <summary>
    /// Uses the same three fields as Equals, so that equal locales have equal hash codes; a new
    /// field belongs in both.
    /// </summary>
    public override readonly int GetHashCode() => HashCode.Combine(region, language, languagesMask);
}
