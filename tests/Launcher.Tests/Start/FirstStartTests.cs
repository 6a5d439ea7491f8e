using System.Collections.Generic;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Localization;

namespace Morvek.Tests.Start;

public class FirstStartTests
{
    public FirstStartTests() => TestHost.Get();

    [Theory]
    [InlineData("fr-FR", "FR", SystemLanguage.French, Language.zh, Language.fr)]
    [InlineData("zh-CN", "CN", SystemLanguage.ChineseSimplified, Language.zh, Language.zh_CN)]
    [InlineData("zh-CHS", "CN", SystemLanguage.ChineseSimplified, Language.zh, Language.zh_Hans)]
    [InlineData("zh-HK", "HK", SystemLanguage.ChineseTraditional, Language.zh, Language.zh_Hant)]
    [InlineData("sv-SE", "SE", SystemLanguage.Swedish, Language.zh, Language.zh)]
    public void The_devices_language_is_taken_when_the_game_has_it(string culture, string region, SystemLanguage system, Language current, Language expected)
    {
        List<Language> supported = [Language.zh, Language.zh_CN, Language.zh_Hans, Language.zh_Hant, Language.fr];
        Assert.Equal(expected, BehaviourEntry.ChooseLanguage(culture, region, system, supported, current));
    }

    [Fact]
    public void A_debug_switch_holds_for_as_many_starts_as_it_says()
    {
        int dirty = 0;
        LocalPrefs.SetInt("switch", 2);
        Assert.True(BehaviourEntry.CheckLocalPrefsCounter("switch", ref dirty, true));
        Assert.True(BehaviourEntry.CheckLocalPrefsCounter("switch", ref dirty, true));
        Assert.False(BehaviourEntry.CheckLocalPrefsCounter("switch", ref dirty, true));
        Assert.Equal((3, false), (dirty, LocalPrefs.HasKey("switch")));
    }

    [Fact]
    public void Written_keys_are_listed_once_and_in_order()
    {
        LocalPrefsKeyRecorder.DeleteAll();
        foreach (string key in (string[])["b", "a", "^-^x", "a", ""]) LocalPrefsKeyRecorder.RecordKey(key);
        Assert.Equal(["^-^x", "a", "b"], LocalPrefsKeyRecorder.GetPlayerPrefsKeys());
        LocalPrefsKeyRecorder.Save();
        Assert.False(LocalPrefsKeyRecorder.dirty);
        LocalPrefsKeyRecorder.DeleteKey("b");
        LocalPrefsKeyRecorder.DeleteKey("never");
        Assert.Equal(["^-^x", "a"], LocalPrefsKeyRecorder.GetPlayerPrefsKeys());
    }
}
