using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>The language of the desktop, from environment variables such as LANG, with values like "de_CH.UTF-8".</summary>
static class DesktopLanguage
{
    static readonly Dictionary<string, SystemLanguage> s_languages = new()
    {
        ["af"] = SystemLanguage.Afrikaans, ["ar"] = SystemLanguage.Arabic, ["eu"] = SystemLanguage.Basque, ["be"] = SystemLanguage.Belarusian,
        ["bg"] = SystemLanguage.Bulgarian, ["ca"] = SystemLanguage.Catalan, ["zh"] = SystemLanguage.ChineseSimplified, ["cs"] = SystemLanguage.Czech,
        ["da"] = SystemLanguage.Danish, ["nl"] = SystemLanguage.Dutch, ["en"] = SystemLanguage.English, ["et"] = SystemLanguage.Estonian,
        ["fo"] = SystemLanguage.Faroese, ["fi"] = SystemLanguage.Finnish, ["fr"] = SystemLanguage.French, ["de"] = SystemLanguage.German,
        ["el"] = SystemLanguage.Greek, ["he"] = SystemLanguage.Hebrew, ["hu"] = SystemLanguage.Hungarian, ["is"] = SystemLanguage.Icelandic,
        ["id"] = SystemLanguage.Indonesian, ["it"] = SystemLanguage.Italian, ["ja"] = SystemLanguage.Japanese, ["ko"] = SystemLanguage.Korean,
        ["lv"] = SystemLanguage.Latvian, ["lt"] = SystemLanguage.Lithuanian, ["nb"] = SystemLanguage.Norwegian, ["nn"] = SystemLanguage.Norwegian,
        ["pl"] = SystemLanguage.Polish, ["pt"] = SystemLanguage.Portuguese, ["ro"] = SystemLanguage.Romanian, ["ru"] = SystemLanguage.Russian,
        ["sr"] = SystemLanguage.SerboCroatian, ["hr"] = SystemLanguage.SerboCroatian, ["sk"] = SystemLanguage.Slovak, ["sl"] = SystemLanguage.Slovenian,
        ["es"] = SystemLanguage.Spanish, ["sv"] = SystemLanguage.Swedish, ["th"] = SystemLanguage.Thai, ["tr"] = SystemLanguage.Turkish,
        ["uk"] = SystemLanguage.Ukrainian, ["vi"] = SystemLanguage.Vietnamese,
    };

    internal static HostProfile ApplyTo(HostProfile profile) =>
        ApplyTo(
            profile, Environment.GetEnvironmentVariable("LC_ALL"), Environment.GetEnvironmentVariable("LC_MESSAGES"),
            Environment.GetEnvironmentVariable("LANG"));

    /// <summary>The first of the names that is not empty counts. One without a region, such as "C", leaves the profile as it is.</summary>
    internal static HostProfile ApplyTo(HostProfile profile, params ReadOnlySpan<string?> names)
    {
        foreach (string? name in names)
        {
            if (string.IsNullOrEmpty(name)) continue;
            if (name.Split('.', '@')[0].Split('_') is not [{ Length: 2 or 3 } language, { Length: 2 } region]) return profile;
            SystemLanguage spoken = (language, region) is ("zh", "TW" or "HK" or "MO")
                ? SystemLanguage.ChineseTraditional : s_languages.GetValueOrDefault(language, SystemLanguage.Unknown);
            return profile with { Culture = $"{language}-{region}", Region = region, Language = spoken };
        }
        return profile;
    }
}
