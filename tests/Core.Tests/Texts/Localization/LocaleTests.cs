/*
 * Checks how region, languages and language are brought into agreement, whether they come from
 * arguments, saved strings, preferences or Locale.cfg, and how asset paths gain and lose their
 * locale folders. The tests of settings hold a DataCopy while they read, some giving it a
 * Locale.cfg of their own. Preferences are shared by the whole run, so the test that writes them
 * clears them again.
 */
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;
using Morvek.Localization;
using static Morvek.Localization.Localization;

namespace Morvek.Tests.Texts;

public class LocaleTests
{
    /// <summary>
    /// The arguments are corrected in place, and the returned mask must match the corrected tag. In
    /// the third case ja and the unknown word are dropped and zh comes before en; in the last, zh
    /// is not among the languages, so zh_Hant replaces it.
    /// </summary>
    [Theory]
    [InlineData("Japan", "", "en", "ja", "ja")]
    [InlineData("", "", "", "zh", "zh")]
    [InlineData("Universal", "en - ja-nothing-zh ", "en", "zh-en", "en")]
    [InlineData("China", "zh_Hant", "zh", "zh_Hant", "zh_Hant")]
    public void Region_languages_and_language_are_made_to_fit(string region, string tag, string language, string fixedTag, string fixedLanguage)
    {
        using var files = new DataCopy();
        int mask = FixLocaleSettings(ref region, ref tag, ref language);
        Assert.Equal((fixedTag, fixedLanguage), (tag, language));
        Assert.Equal(mask, Helper.ConvertLanguageTagToMask(tag));
    }

    [Fact]
    public void A_saved_locale_that_does_not_fit_is_repaired()
    {
        using var files = new DataCopy();
        LocaleInfo info = default;
        // China keeps neither en nor the second zh, so the mask is that of zh alone and the
        // language moves from en to zh. True reports this repair.
        Assert.True(Locale.ReadLocaleInfoFromString(["China", "en", "zh-zh-en"], ref info));
        Assert.Equal(new LocaleInfo { region = DistributionRegion.China, language = Language.zh, languagesMask = 1 }, info);
        // Cleared so that nothing from the first reading remains; the spaces around China do not
        // count as a misfit.
        info = default;
        Assert.False(Locale.ReadLocaleInfoFromString([" China ", "zh_Hant", "zh_Hant"], ref info));
    }

    /// <summary>The player has chosen a language in an earlier version of the game.</summary>
    [Theory]
    [InlineData("Universal", "ja", "Japan", """ "Japan": {"languages": ["en", "ja"], "default_language": "en"} """, "Japan en-ja ja")]
    [InlineData("Universal", "zh", "Japan", """ "Japan": {"languages": ["en", "ja", "zh"], "default_language": "zh"} """, "Japan en-ja en")]
    [InlineData("Universal", "zh", "Japan", """ "Japan": {"languages": ["en", "ja"]}, "Universal": {"languages": ["zh", "ja"]} """, "Universal zh-ja zh")]
    [InlineData("Korea", "ko", "", """ "Japan": {"languages": ["en", "ja"]} """, "Korea ko ko")]
    public void A_saved_region_counts_while_the_settings_have_it(string saved, string language, string present, string regions, string expected)
    {
        // With doubled dollar signs, double braces insert values and single ones stay JSON. In the
        // first case the settings lack the saved Universal, so Japan is taken and the saved ja
        // kept. In the second, zh is not in the current en-ja, so en replaces it. With no current
        // region, the saved Korea stands.
        using var files = new DataCopy(("Locale.cfg", $$"""
            {"current": {"region": "{{present}}", "language": "en", "languagesMask": "en-ja"}, "regions": { {{regions}} } }
            """));
        try
        {
            LocalPrefs.SetString("Locale.region", saved);
            LocalPrefs.SetString("Locale.language", language);
            LocalPrefs.SetString("Locale.languagesMask", "zh-ja-ko");
            // Asked for, a region gets languages, but does not become one of the settings.
            ReadRegionLanguages(DistributionRegion.Universal);
            Locale.ReadLocaleInfo(out LocaleInfo info);
            Assert.Equal(expected, $"{info.region} {Helper.ConvertLanguageMaskToTag(info.languagesMask)} {info.language}");
        }
        finally
        {
            LocalPrefs.DeleteAll();
        }
    }

    [Fact]
    public void Missing_regions_are_filled_from_the_built_in_tables()
    {
        // There is no list of regions here, so the 29 come from the built-in tables. Names are
        // matched whatever their case, and the first voice listed for Japan is the default.
        using var files =
            new DataCopy(("Locale.cfg", """{"cv_settings":{"japan":[{"language":"JA","cfgId":3},{"language":"zh","cfgId":4}],"China":[{"language":"zh"}]}}"""));
        Dictionary<DistributionRegion, List<Language>> all = ReadAllRegionLanguages();
        Assert.Equal(29, all.Count);
        Assert.Equal([Language.en, Language.hi], all[DistributionRegion.India]);
        var voices = LoadCVLanguageSettings();
        Assert.Equal([DistributionRegion.Japan], voices.Keys);
        Assert.Equal([true, false], voices[DistributionRegion.Japan].Select(voice => voice.isDefault));
    }

    [Theory]
    [InlineData("Assets/Resources/UI/a.png", "Assets/Resources/Localized/China/zh_Hant/UI/a.png")]
    [InlineData("Assets/Resources/Default/a.png", "Assets/Resources/Default/Localized/China/zh_Hant/a.png")]
    [InlineData("Assets/a.png", "Assets/Localized/China/zh_Hant/a.png")]
    [InlineData("Other/a.png", "Other/a.png")]
    public void Localised_paths_lead_back(string path, string localized)
    {
        // The locale folders go in after Resources, Default or Assets. A path with none of these
        // stays as it is, and leading it back reports NotSet.
        Assert.Equal(localized, LocalizedAssetPathHelper.ToLocalizedPath(path, DistributionRegion.China, Language.zh_Hant));
        Assert.Equal(path, LocalizedAssetPathHelper.DeLocalizedLanguageTags(localized, out _, out Language language));
        Assert.Equal(path == localized ? Language.NotSet : Language.zh_Hant, language);
        Assert.Equal(path != localized, LocalizedAssetPathHelper.IsLocalizedPath(localized));
        using (LocalizedAssetPathHelper.CVTagScope())
        {
            // Inside the scope another kind of tag is in force: ordinary localised paths are not
            // recognised there, and one made there is neither recognised nor shortened after the
            // scope has ended.
            Assert.False(LocalizedAssetPathHelper.IsLocalizedPath(localized));
            localized = LocalizedAssetPathHelper.ToLocalizedPath(path, DistributionRegion.China, Language.ja);
        }
        Assert.Equal(localized, LocalizedAssetPathHelper.DeLocalizedLanguageTags(localized, out _, out _));
        Assert.False(LocalizedAssetPathHelper.IsLocalizedPath(localized));
    }
}
