/*
 * Plays touches and switches toggles on a canvas with an event system, and notes the handlers that
 * run in one list. Add and Make build the widgets, the host's input and steps carry a touch
 * through the frames, and Dispose destroys the canvas with all that hangs on it.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.UI;

namespace Game.Tests.Windows;

public sealed class ClickTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _canvas = new("canvas");
    readonly List<string> _heard = [];

    public ClickTests()
    {
        _canvas.AddComponent<Canvas>();
        _canvas.AddComponent<EventSystem>();
    }

    public void Dispose() => EngineObject.DestroyImmediate(_canvas);

    [Fact]
    public void A_click_goes_through_a_picture_with_a_label_to_the_button_below()
    {
        // Added first, the button lies below the two panes, since later siblings are drawn on top.
        Add("button", _canvas.transform).AddComponent<Button>().onClick.AddListener(() => _heard.Add("button"));
        foreach (string name in (ReadOnlySpan<string>)["lower", "upper"])
        {
            GameObject pane = Add(name, _canvas.transform);
            // The label is an image too and covers its pane, so the touch lands on it and the
            // pane's handler has to be found from there.
            Add("label", pane.transform);
            pane.AddComponent<UIPenetrationEventHandler>().OnClickSet(() => _heard.Add(name));
        }
        _host.Input.Touch(1, TouchPhase.Began, new Vector2(640, 360));
        // The press needs a frame of its own before the release, and the two frames after it let
        // the click pass down through both panes.
        _host.Step(0.05);
        _host.Input.Touch(1, TouchPhase.Ended, new Vector2(640, 360));
        for (int i = 0; i < 2; i++) _host.Step(0.05);
        Assert.Equal(["upper", "lower", "button"], _heard);
    }

    [Fact]
    public void A_toggle_swaps_its_labels_also_when_another_one_switches_it_off()
    {
        var group = _canvas.AddComponent<ToggleGroup>();
        Toggle[] toggles = [Make(group), Make(group)];
        // Besides the listener, this call puts "Music" on the labels and adds the click sound
        // checked below.
        toggles[0].OnValueChangeSet(on => _heard.Add($"first {on}"), "Music");
        Transform on = toggles[0].transform.Find("LabelOn")!, off = toggles[0].transform.Find("LabelOff")!;
        Assert.Equal((false, true), (on.gameObject.activeSelf, off.gameObject.activeSelf));
        toggles[0].isOn = true;
        // The group allows one active toggle, so this switches the first one off. Its listener and
        // labels must follow although nobody touched it.
        toggles[1].isOn = true;
        Assert.Equal(["first True", "first False"], _heard);
        Assert.Equal("click_select", toggles[0].GetComponent<GOActions.GOA_PlaySFX>()!.soundName);
        Assert.Equal((false, true, "Music"), (on.gameObject.activeSelf, off.gameObject.activeSelf, off.GetComponent<Text>()!.text));
    }

    /// <summary>
    /// The labels are direct children with exactly these names, because they are looked up by name.
    /// </summary>
    Toggle Make(ToggleGroup group)
    {
        Toggle toggle = Add("toggle", _canvas.transform).AddComponent<Toggle>()!;
        toggle.group = group;
        foreach (string label in (ReadOnlySpan<string>)["LabelOn", "LabelOff"])
            new GameObject(label).AddComponent<Text>().transform.SetParent(toggle.transform, false);
        return toggle;
    }

    /// <summary>
    /// Each image keeps the default anchors and gets the same size, so all those placed on the
    /// canvas overlap at its centre, where the touch goes.
    /// </summary>
    static GameObject Add(string name, Transform parent)
    {
        Image image = new GameObject(name).AddComponent<Image>()!;
        image.rectTransform.SetParent(parent, false);
        image.rectTransform.sizeDelta = new Vector2(100, 40);
        return image.gameObject;
    }
}
