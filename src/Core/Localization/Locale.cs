/*
 * Holds the active locale for the process and derives from it the texts for asset paths, bundle
 * paths and language names. The static constructor runs Initialize before the first use of the
 * class, which replaces the starting values by what ReadLocaleInfo gives. To switch the language,
 * set curLanguage, then call NotifyLanguageChanged for the listeners and Save to keep the choice.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Runtime.CompilerServices;
using Morvek.Base;

namespace Morvek.Localization;

/// <summary>
/// The player's region, language, and set of languages. Read once, from the preferences with the settings as defaults; only the
/// language changes while the game runs.
/// </summary>
public static partial class Locale
{
    /// <summary>
    /// These starting values stay in force if reading fails, because Initialize assigns all three
    /// only after ReadLocaleInfo has returned.
    /// </summary>
    static DistributionRegion _curRegion = DistributionRegion.Universal;
    static Language _curLanguage = Language.zh;
    static int _curLanguagesMask = Localization.DefaultLanguagesMask;
    static InternalData _data;

    public static BetterEvent<Language> onLanguageChanged;

    struct InternalData
    {
        public Dictionary<DistributionRegion, List<Localization.CVLanguageData>>? _cvSettings;
        /// <summary>The place of each language among those of the region, from 1.</summary>
        public Dictionary<int, int>? _languageIndexMap;
    }

    static Locale() => Initialize();

    public static DistributionRegion curRegion => _curRegion;
    public static int curLanguagesMask => _curLanguagesMask;
    public static string curLanguagesTag => Localization.Helper.ConvertLanguageMaskToTag(_curLanguagesMask);
    public static Language curDefaultLanguage => Localization.ReadDefaultLanguage(_curRegion);
    /// <summary>
    /// Falls back to 1 when the map was not built or lacks the language, so the result is at least
    /// 1.
    /// </summary>
    public static int curLanguageIndex => _data._languageIndexMap != null && _data._languageIndexMap.TryGetValue((int)_curLanguage, out int index) ? index : 1;
    /// <summary>
    /// False just for Universal with zh; China with zh already counts as localized.
    /// </summary>
    public static bool isLocalizedEnv => _curRegion != DistributionRegion.Universal || _curLanguage != Language.zh;
    public static string localizeVariant => GetAssetPathVariant(_curLanguage);

    /// <summary>Takes only languages of the current region. It neither saves nor notifies.</summary>
    public static Language curLanguage
    {
        get => _curLanguage;
        set
        {
            // A value that does not fit is dropped without a sign; a caller that must know asks
            // IsValidLanguage or reads the property back.
            if (value != _curLanguage && IsValidLanguage(value)) _curLanguage = value;
        }
    }

    public static DistributionRegion GetCurrentRegion(out Language language)
    {
        language = _curLanguage;
        return _curRegion;
    }

    /// <summary>
    /// Asks the region's list in the settings, not the mask, so a language can pass that
    /// curLanguagesMask does not hold.
    /// </summary>
    public static bool IsValidLanguage(Language language) => language != Language.NotSet && Localization.ReadRegionLanguages(_curRegion).Contains(language);

    public static void NotifyLanguageChanged()
    {
        if (onLanguageChanged) onLanguageChanged.Invoke(_curLanguage);
    }

    public static void Initialize([CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        // An exception that left the static constructor would make later uses of the class throw
        // TypeInitializationException, so it is logged here and the values set so far remain.
        try
        {
            ULogFile.Shared.instance.Log("Locale.Initialize\n\tLocale[{0}] : ({1})\n\t{2}\n", memberName, sourceLineNumber, sourceFilePath);
            ReadLocaleInfo(out LocaleInfo info);
            (_curRegion, _curLanguage, _curLanguagesMask) = (info.region, info.language, info.languagesMask);
            _data._cvSettings = Localization.LoadCVLanguageSettings();
            // Has to follow the assignment of _curRegion. The list has no duplicates, on which
            // ToDictionary would throw; three languages get 1, 2 and 3 in their sorted order.
            _data._languageIndexMap = Localization.ReadRegionLanguages(_curRegion).Index().ToDictionary(entry => (int)entry.Item, entry => entry.Index + 1);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    /// <summary>Only makes sure that the locale has been read.</summary>
    public static void Refresh() => Ensure();

    /// <summary>
    /// The call itself does the work: the runtime runs the static constructor before the first one,
    /// and later calls change nothing.
    /// </summary>
    public static bool Ensure() => true;

    public static void RefreshSettings() { }

    public static string GetAssetPathVariant(Language language) => string.Format(
        LocalizedAssetPathHelper.Format_LocalizedAssetPathVariant, EnumInt32<DistributionRegion>.ToString(_curRegion), EnumInt32<Language>.ToString(language));

    public static List<string> GetAssetPathVariantList() => Localization.Helper.ConvertLanguageMaskToList(_curLanguagesMask).ConvertAll(GetAssetPathVariant);

    public static string GetBundleFilePathVariant() => $"{EnumInt32<DistributionRegion>.ToString(_curRegion)}/{curLanguagesTag}";

    public static List<string> GetValidLanguageNames() => Localization.Helper.ConvertLanguageMaskToNameList(_curLanguagesMask);
}
