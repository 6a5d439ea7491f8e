using System;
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
    [InlineData("de-AT", "AT", SystemLanguage.German, Language.zh, Language.de)]
    [InlineData("es-MX", "MX", SystemLanguage.Spanish, Language.zh, Language.es)]
    [InlineData("it-IT", "IT", SystemLanguage.Italian, Language.zh, Language.it)]
    [InlineData("hi-IN", "IN", SystemLanguage.Unknown, Language.zh, Language.hi)]
    [InlineData("zh-Hant-US", "US", SystemLanguage.ChineseTraditional, Language.fr, Language.zh_Hant)]
    public void The_devices_language_is_taken_when_the_game_has_it(string culture, string region, SystemLanguage system, Language current, Language expected)
    {
        List<Language> supported = [Language.zh, Language.zh_CN, Language.zh_Hans, Language.zh_Hant, Language.fr, Language.de, Language.es, Language.it, Language.hi];
        Assert.Equal(expected, FirstLanguage.ChooseLanguage(culture, region, system, supported, current));
    }

    [Fact]
    public void A_debug_switch_holds_for_as_many_starts_as_it_says()
    {
        int dirty = 0;
        LocalPrefs.SetInt("switch", 2);
        Assert.True(DebugConsoles.CheckLocalPrefsCounter("switch", ref dirty, true));
        Assert.True(DebugConsoles.CheckLocalPrefsCounter("switch", ref dirty, true));
        Assert.False(DebugConsoles.CheckLocalPrefsCounter("switch", ref dirty, true));
        Assert.Equal((3, false), (dirty, LocalPrefs.HasKey("switch")));
    }

    [Fact]
    public void A_refused_quit_leaves_the_game_running_and_a_handler_that_fails_refuses_none()
    {
        List<string> asked = [];
        BehaviourEntry.onQuit = () => throw new InvalidOperationException("a slip");
        Func<bool> handler = () => Refuse("handler"), listener = () => Refuse("listener");
        BehaviourEntry.onQuit += handler;
        Application.wantsToQuit += listener;
        try
        {
            BehaviourEntry.Quit();
            Assert.False(BehaviourEntry.isQuitting);
            BehaviourEntry.onQuit -= handler;
            BehaviourEntry.Quit();
            Assert.True(BehaviourEntry.isQuitting);
            for (int i = 0; i < 4; i++) Assert.True(TestHost.Get().Step());
            // Else the process would be ended soon.
            Assert.False(BehaviourEntry.isQuitting);
            Assert.Equal(["handler", "listener"], asked);
        }
        finally
        {
            BehaviourEntry.onQuit = null;
            Application.wantsToQuit -= listener;
        }

        bool Refuse(string who)
        {
            asked.Add(who);
            return false;
        }
    }

    [Fact]
    public void Clicks_are_heard_when_the_first_scene_and_its_event_system_are_gone()
    {
        var ofScene = new GameObject("of the first scene").AddComponent<EventSystem>();
        var templates = new EventSystemTemplate();
        Resources.overrideApi = templates;
        BehaviourEntry.AddEventSystem();
        BehaviourEntry.AddEventSystem();
        Resources.overrideApi = new ResourcesApi();
        EngineObject.DestroyImmediate(templates.Made);
        Assert.Same(ofScene, EventSystem.current);
        EngineObject.DestroyImmediate(ofScene.gameObject);
        EventSystem lasting = Assert.Single(Root.root!.GetComponentsInChildren<EventSystem>());
        Assert.Same(lasting, EventSystem.current);
        EngineObject.DestroyImmediate(lasting.gameObject);
    }

    sealed class EventSystemTemplate : ResourcesApi
    {
        internal GameObject? Made;

        public override EngineObject? Load(string path, Type type)
        {
            Made = new GameObject(path);
            Made.AddComponent<EventSystem>();
            return Made;
        }
    }

    [Fact]
    public void Three_fingers_that_lie_still_for_five_seconds_are_a_long_press()
    {
        HeadlessHost host = TestHost.Get();
        int Press(float move)
        {
            for (int finger = 0; finger < 3; finger++) host.Input.Touch(finger, TouchPhase.Began, new Vector2(100, 100));
            int presses = 0;
            for (int frame = 0; frame < 20; frame++)
            {
                host.Step(0.5);
                presses += LongPressChecker.Check() ? 1 : 0;
                if (frame == 3) host.Input.Touch(0, TouchPhase.Moved, new Vector2(100 + move, 100));
            }
            for (int finger = 0; finger < 3; finger++) host.Input.Touch(finger, TouchPhase.Ended, new Vector2(100, 100));
            host.Step(0);
            host.Step(0);
            return presses;
        }
        Assert.Equal((1, 0), (Press(8), Press(9)));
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
        foreach (string key in (string[])["two\nlines", @"C:\new"]) Assert.Equal(key, LocalPrefsKeyRecorder.FromLine(LocalPrefsKeyRecorder.ToLine(key)));
        Assert.DoesNotContain('\n', LocalPrefsKeyRecorder.ToLine("two\nlines"));
    }
}
