using System;
using Engine;
using Launcher;
using Morvek.Base;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;

namespace Morvek.Tests.Start;

public sealed class LoadingScreenTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _template = new("template");
    readonly Text _text, _tips, _version;
    readonly Image _bar;

    public LoadingScreenTests()
    {
        Add<Transform>(_template, "DefaultLoadingUI/Text");
        Add<Text>(_template, "DefaultLoadingUI/Text/Value");
        Add<Image>(_template, "DefaultLoadingUI/Text/Progressor");
        Add<Text>(_template, "DefaultLoadingUI/Version");
        Add<Transform>(_template, "DefaultLoadingUI/Tips");
        Add<Text>(_template, "DefaultLoadingUI/Tips/Value");
        Add<Transform>(_template, "DefaultLoadingUI/Fix");
        Add<Button>(_template, "DefaultLoadingUI/Fix/Button");
        SimpleProgressUI.sharedInstance.Build(_template, Color.white);
        Transform screen = GameObject.Find("[SimpleProgressUI]")!.transform.Find("DefaultLoadingUI")!;
        T Part<T>(string path) where T : Component => screen.Find(path)!.GetComponent<T>()!;
        (_text, _bar, _version, _tips) = (Part<Text>("Text/Value"), Part<Image>("Text/Progressor"), Part<Text>("Version"), Part<Text>("Tips/Value"));
        _bar.fillAmount = 0;
    }

    public void Dispose()
    {
        SimpleProgressUI.Close();
        // It goes at the end of the frame.
        _host.Step(0);
        EngineObject.DestroyImmediate(_template);
        UDebug.enabled = false;
    }

    [Fact]
    public void Without_reports_the_bar_creeps_on_in_smaller_and_smaller_steps_and_it_never_moves_back()
    {
        // A little more than the bar waits: a difference of two times need not be exact.
        const double Wait = 1.251;
        SimpleProgressUI.SetText("A");
        _host.Step(0);
        foreach (float fill in (float[])[float.Epsilon, 0.25f, 0.484375f, 0.620731f, 0.675287f])
        {
            _host.Step(Wait);
            Assert.Equal(fill, _bar.fillAmount, 1e-5f);
        }
        SimpleProgressUI.SetProgress(0.3f, true);
        Assert.Equal(0.675287f, SimpleProgressUI.GetProgress(), 1e-5f);
        for (int i = 0; i < 100; i++) _host.Step(Wait);
        Assert.Equal(0.99f, _bar.fillAmount);
    }

    [Fact]
    public void A_percentage_goes_with_the_next_report()
    {
        SimpleProgressUI.SetRawText("50%");
        SimpleProgressUI.SetProgress(0.6f, false);
        Assert.DoesNotContain("%", _text.text);
        SimpleProgressUI.SetRawText("A");
        Assert.Equal("A", SimpleProgressUI.AppendRawText(""));
        Assert.Equal("AB", SimpleProgressUI.AppendRawText("B"));
        Assert.Equal("AB", _text.text);
    }

    [Fact]
    public void The_button_that_repairs_the_game_works_whenever_it_is_shown()
    {
        SimpleProgressUI.Open(ElementMask.FixAppButtom, 0, null, null);
        GameObject.Find("[SimpleProgressUI]")!.GetComponentInChildren<Button>()!.onClick.Invoke();
        Assert.Equal(1, TestHost.Restarts);
    }

    [Fact]
    public void A_tip_is_shown_alone()
    {
        Assert.True(SimpleProgressUI.TryShowTipMessage("Sorry"));
        Assert.Equal(("Sorry", true, false, false),
            (_tips.text, _tips.gameObject.activeInHierarchy, _text.gameObject.activeInHierarchy, _version.gameObject.activeInHierarchy));
    }

    [Theory]
    [InlineData(45, true, false, "Version: 1.2.3-45* (0|abc)")]
    [InlineData(-1, null, true, "Version: 1.2.3 (0|x-y-abc)")]
    public void Players_see_the_end_of_the_revision_only(int resources, bool? isDebug, bool forDevelopers, string expected)
    {
        UDebug.enabled = forDevelopers;
        BehaviourEntry.RevisionTag = "x-y-abc";
        BuildbotInfo.sharedInstance!.Reset();
        SimpleProgressUI.SetVersion("1.2.3", resources, isDebug);
        BehaviourEntry.RevisionTag = "";
        Assert.Equal(expected, _version.text);
    }

    [Theory]
    [InlineData("A..\0\0\0\0", "B", "B..\0\0\0\0")]
    [InlineData("A", "B...", "B\0\0\0\0\0\0")]
    [InlineData("A......", "", "......")]
    public void Dots_survive_a_change_of_the_text(string shown, string text, string expected) =>
        Assert.Equal(expected, LoadingText.ReplaceTextWithEnding(shown, text));

    static void Add<T>(GameObject template, string path) where T : Component
    {
        int slash = path.LastIndexOf('/');
        Transform parent = template.transform;
        foreach (string name in path[..slash].Split('/')) parent = parent.Find(name) ?? Child(parent, name);
        Transform place = parent.Find(path[(slash + 1)..]) ?? Child(parent, path[(slash + 1)..]);
        if (typeof(T) != typeof(Transform)) place.gameObject.AddComponent<T>();
    }

    static Transform Child(Transform parent, string name)
    {
        Transform child = new GameObject(name).transform;
        child.SetParent(parent, false);
        return child;
    }
}
