/*
 * Picks the language at the start of set-up, before the loading screen shows its first text.
 * InitLocale does this only while its key is missing from the preferences; later starts keep the
 * stored choice. ChooseLanguage tries the culture's name, then the system language, then a ranked
 * list for Chinese and English, and falls back to the current language.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Localization;

namespace Launcher;

/// <summary>The first start of an installation takes the device's language, if the game has it.</summary>
static class FirstLanguage
{
    /// <summary>
    /// Only the presence of this key is tested, not its value; once it is deleted, the next start
    /// chooses again.
    /// </summary>
    const string Key_SystemLanguage = "APP_SYSTEM_LANGUAGE";

    internal static void InitLocale() => Utils.PCall(static () =>
    {
        Locale.Ensure();
        if (!LocalPrefs.HasKey(Key_SystemLanguage))
        {
            // Written and saved before the choice is made, so a choice that fails is not repeated
            // at the next start.
            LocalPrefs.SetString(Key_SystemLanguage, Application.systemLanguage.ToString());
            LocalPrefs.Save();
            ULogFile.Shared.instance.Log(
                "CurrentCulture.Name = '{0}', CurrentRegion.Name = '{1}', Application.systemLanguage = '{2}'", Application.systemCulture,
                Application.systemRegion, Application.systemLanguage);
            Language language = ChooseLanguage(
                Application.systemCulture, Application.systemRegion, Application.systemLanguage,
                Localization.Helper.ConvertLanguageMaskToList(Locale.curLanguagesMask), Locale.curLanguage);
            if (language != Locale.curLanguage)
            {
                Locale.curLanguage = language;
                Locale.Save();
            }
        }
        ULogFile.Shared.instance.Log("Locale.curLanguage: {0}", Locale.curLanguage);
    });

    internal static Language ChooseLanguage(string culture, string region, SystemLanguage system, List<Language> supported, Language current)
    {
        // The old Chinese names must be replaced while they still have their hyphen: "zh-CHS"
        // becomes "zh-Hans" and then "zh_Hans", the form of the enum's names.
        string name = culture.Replace("zh-CHS", "zh-Hans").Replace("zh-CHT", "zh-Hant").Replace('-', '_');
        bool isKnown = EnumInt32<Language>.TryParse(name, out Language wanted, StringComparison.Ordinal) && wanted != Language.NotSet;
        // The system language steps in when the culture is unknown or unsupported: "de_AT" on a
        // German system becomes de. If it gives NotSet, the culture's language stays and must pass
        // the test below.
        if (!isKnown || !supported.Contains(wanted)) wanted = FromSystem(system, name) is var known && known != Language.NotSet ? known : wanted;
        if (wanted != Language.NotSet && wanted != current && supported.Contains(wanted)) return wanted;
        foreach (Language candidate in Candidates(system, region))
        {
            if (supported.Contains(candidate)) return candidate;
        }
        return current;
    }

    /// <summary>
    /// Chinese is left out on purpose of the result: it gives NotSet here, and Candidates ranks its
    /// variants. The culture must already have underscores, since it is split at them.
    /// </summary>
    static Language FromSystem(SystemLanguage system, string culture) => system switch
    {
        SystemLanguage.Catalan => Language.ca,
        SystemLanguage.English => Language.en,
        SystemLanguage.French => Language.fr,
        SystemLanguage.German => Language.de,
        SystemLanguage.Indonesian => Language.id,
        SystemLanguage.Italian => Language.it,
        SystemLanguage.Japanese => Language.ja,
        SystemLanguage.Korean => Language.ko,
        SystemLanguage.Portuguese => Language.pt,
        SystemLanguage.Russian => Language.ru,
        SystemLanguage.Spanish => Language.es,
        SystemLanguage.Thai => Language.th,
        SystemLanguage.Vietnamese => Language.vi,
        // Systems do not name all languages; the culture does, as hi_IN.
        SystemLanguage.Unknown when EnumInt32<Language>.TryParse(culture.Split('_')[0], out Language language, StringComparison.Ordinal) => language,
        _ => Language.NotSet,
    };

    /// <summary>
    /// The order is the preference, and the first supported entry wins. With "zh-HK" on a
    /// traditional Chinese system and only zh_Hant and zh supported, zh_HK is passed over and
    /// zh_Hant is taken. An empty list keeps the current language.
    /// </summary>
    static Language[] Candidates(SystemLanguage system, string region) => (system, region) switch
    {
        (SystemLanguage.Chinese, _) => [Language.zh_CN, Language.zh, Language.zh_Hans],
        (SystemLanguage.ChineseSimplified, _) => [Language.zh_Hans, Language.zh_CN, Language.zh],
        (SystemLanguage.ChineseTraditional, "HK") => [Language.zh_HK, Language.zh_Hant, Language.zh],
        (SystemLanguage.ChineseTraditional, "MO") => [Language.zh_MO, Language.zh_Hant, Language.zh],
        (SystemLanguage.ChineseTraditional, "TW") => [Language.zh_TW, Language.zh_Hant, Language.zh],
        (SystemLanguage.ChineseTraditional, "SG") => [Language.zh_SG, Language.zh_Hant, Language.zh],
        (SystemLanguage.ChineseTraditional, _) => [Language.zh_Hant, Language.zh_TW, Language.zh_HK, Language.zh],
        (SystemLanguage.English, _) => [Language.en],
        _ => [],
    };
}
