/*
 * Checks which objects a click or a hit search reaches, and how toggles of a group switch each
 * other. Most clicks are played as touches through the shared headless host, whose steps let the
 * event system see them; some tests ask the event system or the hit search directly. The window
 * measures 1280 x 720, so a graphic added without a position has its middle at (640, 360). Objects
 * live on a stage that goes away with the test, while static settings have to be put back by hand.
 */
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

public class PointerTests
{
    readonly HeadlessHost _host = TestHost.Get();

    /// <summary>
    /// Press and release go into separate steps, so that the event system meets them one after the
    /// other and not as a single change.
    /// </summary>
    void Click(Vector2 down, Vector2 up)
    {
        _host.Input.Touch(1, TouchPhase.Began, down);
        _host.Step(0.05);
        _host.Input.Touch(1, TouchPhase.Ended, up);
        _host.Step(0.05);
        _host.Step(0.05);
    }

    [Fact]
    public void A_click_goes_to_the_upper_button_and_can_be_sent_on()
    {
        using var stage = new Stage();
        var events = stage.Add<EventSystem>();
        var canvas = stage.Add<Canvas>();
        var clicked = new List<string>();
        foreach (string name in new[] { "lower", "upper" })
        {
            Image image = UiStage.Add<Image>(canvas.transform, name, new Vector2(100, 40));
            image.gameObject.AddComponent<Button>().onClick.AddListener(() => clicked.Add(name));
        }
        Vector2 middle = new(640, 360);
        // The buttons reach 50 pixels to either side. A release 10 pixels away is still a click,
        // one 100 pixels away lies outside and adds nothing to the list.
        Click(middle, middle + Vector2.right * 10);
        Click(middle, middle + Vector2.right * 100);
        Assert.Equal(["upper"], clicked);

        var hits = new List<GameObject>();
        var pointer = new PointerEvent(middle);
        events.CastAll(pointer, hits);
        Assert.Equal(["upper", "lower"], hits.Select(hit => hit.name));
        Assert.Same(hits[0], pointer.hit);
        // The event is handed to the lower object by hand, and its own listener answers although
        // the upper one covers it.
        Assert.True(events.Click(hits[1], pointer));
        Assert.Equal(["upper", "lower"], clicked);
    }

    [Fact]
    public void A_camera_that_lost_its_texture_keeps_no_click_from_the_others()
    {
        using var stage = new Stage();
        var canvas = stage.Add<Canvas>();
        (canvas.renderMode, canvas.worldCamera) = (CanvasRenderMode.Camera, stage.Add<Camera>());
        Image image = UiStage.Add<Image>(canvas.transform, "image", new Vector2(100, 40));
        // This camera has the higher depth and loses its texture while it still refers to it. The
        // hit search must neither fail over it nor let it stand before the canvas.
        var map = stage.Add<Camera>();
        (map.targetTexture, map.depth) = (new RenderTexture(8, 8, 0), 1);
        EngineObject.DestroyImmediate(map.targetTexture);
        _host.Step(0.05);
        var hits = new List<GameObject>();
        PointerHits.Find(new Vector2(640, 360), hits);
        Assert.Equal([image.gameObject], hits);
    }

    sealed class Companion : Behaviour
    {
        internal int Clicks;

        /// <summary>
        /// No code here calls this. The click finds it by its name together with its parameter
        /// type.
        /// </summary>
        void OnPointerClick(PointerEvent pointer) => Clicks++;
    }

    sealed class Misnamed : Behaviour
    {
        internal string Heard = "";

        /// <summary>
        /// A call would add at least one digit, even for an empty text, so an empty Heard proves
        /// that there was none.
        /// </summary>
        void OnPointerClick(string text) => Heard += text.Length;
    }

    [Fact]
    public void A_method_of_the_same_name_that_takes_something_else_gets_no_click()
    {
        using var stage = new Stage();
        stage.Add<EventSystem>();
        Image image = UiStage.Add<Image>(stage.Add<Canvas>().transform, "image", new Vector2(100, 100));
        var misnamed = image.gameObject.AddComponent<Misnamed>();
        // The companion sits on the canvas, above the image. Its count of 1 shows that the click
        // climbs to the parent past a method that does not fit.
        var companion = image.canvas!.gameObject.AddComponent<Companion>();
        UiLayout.Update();
        Click(new Vector2(640, 360), new Vector2(640, 360));
        Assert.Equal(("", 1), (misnamed.Heard, companion.Clicks));
    }

    [Fact]
    public void A_button_that_is_switched_off_leaves_the_click_to_what_else_its_object_has()
    {
        using var stage = new Stage();
        stage.Add<EventSystem>();
        GameObject thing = UiStage.Add<Image>(stage.Add<Canvas>().transform, "thing", new Vector2(100, 40)).gameObject;
        var companion = thing.AddComponent<Companion>();
        var button = thing.AddComponent<Button>();
        int clicks = 0;
        button.onClick.AddListener(() => clicks++);
        Vector2 middle = new(640, 360);
        Click(middle, middle);
        button.enabled = false;
        Click(middle, middle);
        // The first click reaches both, the second just the companion, because the disabled button
        // neither counts nor swallows it.
        Assert.Equal((1, 2), (clicks, companion.Clicks));
    }

    [Fact]
    public void In_a_window_smaller_than_the_smallest_an_overlay_is_drawn_and_clicked_smaller()
    {
        using var stage = new Stage();
        stage.Add<EventSystem>();
        // Twice the width of the real window halves the overlay. The 200 wide button then covers
        // 50 pixels to either side, so 45 hits and 55 misses.
        Canvas.smallestWindow = new Vector2(2560, 720);
        try
        {
            int clicks = 0;
            Image image = UiStage.Add<Image>(stage.Add<Canvas>().transform, "button", new Vector2(200, 40));
            image.gameObject.AddComponent<Button>().onClick.AddListener(() => clicks++);
            foreach (float aside in new[] { 45, 55 }) Click(new Vector2(640 + aside, 360), new Vector2(640 + aside, 360));
            Assert.Equal(1, clicks);
        }
        finally
        {
            // The setting is static and would shrink the canvases of later tests.
            Canvas.smallestWindow = default;
        }
    }

    [Fact]
    public void Of_a_group_one_toggle_is_on()
    {
        using var stage = new Stage();
        var group = stage.Add<ToggleGroup>();
        Toggle[] toggles = [stage.Add<Toggle>(), stage.Add<Toggle>()];
        var heard = new List<string>();
        for (int i = 0; i < 2; i++)
        {
            // The listener needs a copy, since a captured i would read 2 by the time it runs.
            int number = i;
            toggles[i].group = group;
            toggles[i].onValueChanged.AddListener(on => heard.Add($"{number}{(on ? '+' : '-')}"));
        }
        toggles[0].isOn = true;
        toggles[1].isOn = true;
        toggles[1].isOn = false;
        // The newly chosen toggle reports before the one it replaces. Switching off the chosen one
        // is refused without a report, so nothing follows "0-".
        Assert.Equal("0+ 1+ 0-", string.Join(' ', heard));

        toggles[1].group = null;
        toggles[0].isOn = true;
        Assert.True(toggles[0].isOn && toggles[1].isOn);

        // Also when the game refuses a choice, or fails over it.
        toggles[1].group = group;
        // A toggle that is on when it joins becomes the chosen one and switches the other off.
        Assert.False(toggles[0].isOn);
        toggles[0].onValueChanged.AddListener(on => toggles[0].isOn = false);
        toggles[0].isOn = true;
        // The listener takes the choice back while it is being reported, and the group falls back
        // to toggle 1 instead of having none on.
        Assert.True(toggles[1].isOn && !toggles[0].isOn);
        toggles[0].onValueChanged.RemoveAllListeners();
        toggles[0].onValueChanged.AddListener(static on => throw new System.InvalidOperationException());
        Assert.Throws<System.InvalidOperationException>(() => toggles[0].isOn = true);
        // The exception reaches the caller, yet the change is complete: the new toggle is on and
        // the former one off.
        Assert.True(toggles[0].isOn && !toggles[1].isOn);
    }

    [Fact]
    public void Overlays_and_labels_are_drawn_after_the_cameras()
    {
        using var stage = new Stage();
        stage.AddCamera();
        stage.AddCube("cube", new Vector3(0, 0, 10));
        var canvas = stage.Add<Canvas>("canvas");
        UiStage.Add<global::Engine.Text>(canvas.transform, "text", new Vector2(200, 40)).font = UiStage.Font;
        canvas.GetComponentInChildren<global::Engine.Text>()!.text = "hello";
        _host.Step(0.05);
        Assert.Equal(["cube", "canvas"], Stage.Drawn);
    }
}
