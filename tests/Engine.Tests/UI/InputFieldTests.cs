/*
 * Checks text fields by queuing keys, letters, touches and composed words on the host and then
 * running frames that deliver them. What is queued between two calls of Step falls into one frame
 * and has to take effect in its order, which many tests rely on. Each test gets a new _field on a
 * stage of its own, while the host and the keys held on it stay, so Dispose lets go of them.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public sealed class InputFieldTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly Stage _stage = new();
    readonly InputField _field;

    public InputFieldTests() => _field = _stage.Add<InputField>();

    public void Dispose()
    {
        // Some tests end with "t" or Return still down, and a key left held would reach the next
        // test through the host. The frame at the end delivers these releases.
        foreach (int key in (ReadOnlySpan<int>)['t', Key.Return]) _host.Input.KeyUp(key);
        _stage.Dispose();
        _host.Step(0.1);
    }

    /// <summary>Opens the field with a letter, as a chat does.</summary>
    sealed class Player : Behaviour
    {
        internal InputField? Chat;
        internal string Heard = "";

        void Update()
        {
            if (Input.GetKeyDown('t')) Heard += "t";
            if (Input.GetKey(Key.Return) || Input.GetKeyDown(Key.Return)) Heard += "Return";
            if (Input.GetKeyDown('t') && Chat != null) Chat.ActivateInputField();
        }
    }

    [Fact]
    public void The_keys_that_open_and_end_it_are_heard_once()
    {
        Player[] players = [_stage.Add<Player>(), _stage.Add<Player>(), _stage.Add<Player>()];
        // The player that opens the field stands between two that only listen: one added before it
        // and one added after it must both hear the key.
        players[1].Chat = _field;
        _host.Input.KeyDown('t');
        _host.Input.Type("t");
        _host.Step(0.1);
        Assert.Equal(["t", "t", "t"], players.Select(static player => player.Heard));
        Assert.True(_field.isFocused && _field.text == "");

        // Held a little too long, it repeats.
        _host.Input.KeyDown('t');
        _host.Input.Type("t");
        _host.Input.KeyUp('t');
        _host.Input.Type("hi");
        _host.Input.KeyDown(Key.Return);
        for (int i = 0; i < 3; i++) _host.Step(0.1);
        // Nothing new was heard: the repeated "t" belongs to the earlier press, so neither the
        // players nor the field take it, and Return went to the field although it stays down for
        // all three frames.
        Assert.Equal(["t", "t", "t"], players.Select(static player => player.Heard));
        Assert.True(!_field.isFocused && _field.text == "hi");
    }

    /// <summary>
    /// The limit counts UTF-16 units, and 0 means none. The fox takes two, so "ab" with it needs 4,
    /// and a limit of 3 drops it whole. The joined sign in the third and fourth rows takes five, so
    /// with "a" it needs 6, and a limit of 5 leaves only "a". Backspace takes a whole sign too,
    /// also an "e" with its accent.
    /// </summary>
    [Theory]
    [InlineData("ab\U0001F98A", 3, "ab", "a")]
    [InlineData("ab\U0001F98A", 4, "ab\U0001F98A", "ab")]
    [InlineData("a\U0001F469\u200D\U0001F33E!", 0, "a\U0001F469\u200D\U0001F33E!", "a\U0001F469\u200D\U0001F33E")]
    [InlineData("a\U0001F469\u200D\U0001F33E", 5, "a", "")]
    [InlineData("xe\u0301", 0, "xe\u0301", "x")]
    public void What_the_player_sees_as_one_sign_comes_and_goes_as_one(string typed, int limit, string text, string shorter)
    {
        _field.characterLimit = limit;
        _field.ActivateInputField();
        _host.Input.Type(typed);
        _host.Step(0.1);
        Assert.Equal(text, _field.text);
        _host.Input.KeyDown(Key.Backspace);
        _host.Input.KeyUp(Key.Backspace);
        _host.Step(0.1);
        Assert.Equal(shorter, _field.text);
    }

    [Fact]
    public void Slips_are_mended_where_they_are()
    {
        _field.characterLimit = 14;
        // This listener changes the text in the middle of typing. After Left the caret stands
        // before the last "n", and "#i" typed there must give "warm rain", so the caret may not
        // jump when the "#" is taken out.
        _field.onValueChanged.AddListener(text => _field.text = text.Replace("#", ""));
        _field.ActivateInputField();
        _host.Input.Type("warm ran");
        Press(Key.Left);
        _host.Input.Type("#i");
        Press(Key.Home, Key.Delete);
        _host.Input.Type("W");
        Press(Key.Right, Key.Right, Key.Backspace);
        _host.Input.Type("r");
        Press(Key.End, Key.Right, Key.Delete);
        _host.Input.Type("!");
        // The text is "Warm rain!" by now, 10 of 14 characters, so only " for" finds room when
        // this is pasted.
        Clipboard.text = " for\nall";
        _host.Input.KeyDown(Key.LeftControl);
        Press('v');
        _host.Input.KeyUp(Key.LeftControl);
        Press('v', Key.Home, Key.Left);
        _host.Step(0.1);
        Assert.Equal("Warm rain! for", _field.text);
        _host.Input.Type("too much");
        _host.Step(0.1);
        Assert.Equal("Warm rain! for", _field.text);

        // Another text is gone on with at its end.
        Press(Key.Left, Key.Return);
        _host.Step(0.1);
        _field.text = "a\U0001F98A";
        _field.ActivateInputField();
        _host.Input.Type("!");
        _host.Step(0.1);
        Assert.Equal("a\U0001F98A!", _field.text);

        // Down and up without a frame between them: a key that is up again before the frame runs
        // must still have its effect.
        void Press(params ReadOnlySpan<int> keys)
        {
            foreach (int key in keys)
            {
                _host.Input.KeyDown(key);
                _host.Input.KeyUp(key);
            }
        }
    }

    [Fact]
    public void A_click_into_the_text_leads_to_a_slip()
    {
        var canvas = _stage.Add<Canvas>();
        _stage.Add<EventSystem>();
        var text = UiStage.Add<global::Engine.Text>(canvas.transform, "text", new Vector2(100, 100));
        (text.font, text.fontSize, text.supportRichText) = (UiStage.Font, 20, false);
        var field = text.gameObject.AddComponent<InputField>();
        field.textComponent = text;
        field.text = "\U0001F98A snwo falls slowly";
        _host.Step(0.1);

        // The lines begin in the upper left corner: a fox and "snwo", "falls", "slowly".
        Click(685, 400);
        // The click lies to the right of the first line's end, so the caret goes behind "snwo" and
        // Backspace takes its "o".
        _host.Input.KeyDown(Key.Backspace);
        _host.Input.KeyUp(Key.Backspace);
        _host.Input.Type("!");
        _host.Step(0.1);
        Assert.Equal("\U0001F98A snw! falls slowly", field.text);
        // The caret stands in the first line, and is no letter.
        Click(591, 350);
        // The click hit the start of "slowly". If the shown caret counted as a letter, "so " would
        // land one place off.
        _host.Input.Type("so ");
        _host.Step(0.1);
        Assert.Equal("\U0001F98A snw! falls so slowly", field.text);
        Click(591, 400);
        _host.Input.Type("1");
        _host.Step(0.1);
        Assert.Equal("1\U0001F98A snw! falls so slowly", field.text);

        void Click(float x, float y)
        {
            _host.Input.Touch(1, TouchPhase.Began, new Vector2(x, y));
            _host.Step(0.05);
            _host.Input.Touch(1, TouchPhase.Ended, new Vector2(x, y));
            _host.Step(0.05);
            _host.Step(0.05);
        }
    }

    [Fact]
    public void What_an_input_method_composes_stands_at_the_caret_until_it_is_typed()
    {
        var text = UiStage.Add<global::Engine.Text>(_stage.Add<Canvas>().transform, "text", new Vector2(300, 100));
        (text.font, text.fontSize, text.supportRichText, _field.textComponent) = (UiStage.Font, 20, false, text);
        _field.ActivateInputField();
        _host.Input.Type("\U0001F98A snow");
        foreach (int key in (ReadOnlySpan<int>)[Key.Left, Key.Left])
        {
            _host.Input.KeyDown(key);
            _host.Input.KeyUp(key);
        }
        _host.Step(0.1);
        Vector2 before = CaretPlace();
        _host.Input.Compose("ni hao", 2);
        _host.Step(0.1);
        Assert.Equal(("\U0001F98A snow", "\U0001F98A snni| haoow"), (_field.text, text.text));
        // The text has 7 units, as the fox takes two, so after two steps to the left the caret is
        // at 5. The underlined part covers the six composed characters and the caret sign among
        // them: 5 + 6 + 1 = 12.
        Assert.Equal((5, 12), text.underlined);
        Assert.True(CaretPlace().x > before.x + 10 && CaretPlace().y == before.y);

        _host.Input.Type("你好");
        _host.Input.Compose("", 0);
        _host.Step(0.1);
        Assert.Equal(("\U0001F98A sn你好ow", (0, 0)), (_field.text, text.underlined));

        Vector2 CaretPlace() => ((IKeyListener)_field).caret!.Value.position;
    }

    public enum End { Click, OtherField, Hidden, OtherWindow }

    /// <summary>The player sees it written, and means it.</summary>
    [Theory]
    [InlineData(End.Click)]
    [InlineData(End.OtherField)]
    [InlineData(End.Hidden)]
    [InlineData(End.OtherWindow)]
    public void What_is_still_composed_when_the_typing_ends_becomes_text_once(End end)
    {
        var other = _stage.Add<InputField>("other");
        (_field.textComponent, _field.characterLimit) = (_stage.Add<global::Engine.Text>("text"), 5);
        _field.ActivateInputField();
        // Left puts the caret before the "!", where the composed word has to appear. Three
        // characters and the two composed ones just fill the limit of 5.
        _host.Input.Type("大家!");
        _host.Input.KeyDown(Key.Left);
        _host.Input.KeyUp(Key.Left);
        _host.Input.Compose("幸福", 2);
        if (end != End.OtherWindow) _host.Step(0.1);
        switch (end)
        {
            case End.Click: _host.Input.PointerDown(); break;
            case End.OtherField: other.ActivateInputField(); break;
            case End.Hidden: _field.gameObject.SetActive(false); break;
            case End.OtherWindow: _host.Input.KeepComposition(); break;
        }
        // Some input methods type the word themselves, when somebody else may listen already.
        _host.Input.Type("幸福");
        _host.Input.Compose("", 0);
        _host.Step(0.1);
        // These calls undo what the case did and end the typing where it still goes on, so that
        // one check serves all four.
        _host.Input.PointerUp();
        _field.gameObject.SetActive(true);
        _field.DeactivateInputField();
        _host.Step(0.1);
        Assert.Equal(("大家幸福!", "大家幸福!", ""), (_field.text, _field.textComponent.text, other.text));

        // The same word again is the player's own, and what finds no room is cut.
        (_field.text, _field.characterLimit) = ("", 3);
        _field.ActivateInputField();
        // Compose followed by Type gives the word once. The second Compose is still open when the
        // field is left, and of its two characters one fits: 2 + 1 = 3.
        _host.Input.Compose("幸福", 2);
        _host.Input.Type("幸福");
        _host.Input.Compose("幸福", 2);
        _host.Step(0.1);
        _field.DeactivateInputField();
        Assert.Equal("幸福幸", _field.text);
    }

    [Fact]
    public void One_that_was_hidden_has_neither_focus_nor_caret()
    {
        _field.textComponent = _stage.Add<global::Engine.Text>();
        _field.ActivateInputField();
        for (int i = 0; i < 10 && _field.textComponent.text != "|"; i++) _host.Step(0.1);
        Assert.Equal("|", _field.textComponent.text);
        _field.gameObject.SetActive(false);
        // No frame runs between hiding and this check, so hiding itself must take the caret away.
        Assert.Equal("", _field.textComponent.text);
        _field.gameObject.SetActive(true);
        Assert.False(_field.isFocused);

        // A window may also choose its field before it opens.
        _field.gameObject.SetActive(false);
        _field.ActivateInputField();
        _field.gameObject.SetActive(true);
        Assert.True(_field.isFocused);
    }

    [Fact]
    public void All_hear_last_what_it_holds_also_when_one_corrects_it()
    {
        string heard = "";
        _field.onValueChanged.AddListener(text => _field.text = text.Trim());
        _field.onValueChanged.AddListener(text => heard = text);
        // The first listener sets "Ash" while " Ash " is still being told. The second must not be
        // left with the older text.
        _field.text = " Ash ";
        Assert.Equal(("Ash", "Ash"), (_field.text, heard));

        var toggle = _stage.Add<Toggle>();
        bool isOn = false;
        toggle.onValueChanged.AddListener(_ => toggle.isOn = false);
        toggle.onValueChanged.AddListener(on => isOn = on);
        toggle.isOn = true;
        Assert.Equal((false, false), (toggle.isOn, isOn));
    }

    [Fact]
    public void A_listener_that_always_wants_another_text_is_not_asked_for_ever()
    {
        // Each answer changes the text and so calls for another one. At least two rounds are
        // expected; where it stops is left open.
        _field.onValueChanged.AddListener(text => _field.text = text + "€");
        _field.text = "5";
        Assert.StartsWith("5€€", _field.text);
    }

    [Fact]
    public void A_frame_without_events_allocates_nothing_while_a_field_has_the_focus()
    {
        _field.textComponent = UiStage.Add<global::Engine.Text>(_stage.Add<Canvas>().transform, "text", new Vector2(200, 40));
        _stage.Add<EventSystem>();
        _field.ActivateInputField();
        _host.Input.Type("hi");
        _host.Input.KeyDown('t');
        _host.Input.Touch(1, TouchPhase.Began, default);
        // Frames to settle first, so that the count below leaves out what is allocated once at the
        // start.
        for (int i = 0; i < 40; i++) _host.Step(0.02);
        int allocating = 0;
        for (int i = 0; i < 40; i++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            _host.Step(0.02);
            if (GC.GetAllocatedBytesForCurrentThread() != before) allocating++;
        }
        // Dispose lets go of keys but not of touches, so this finger has to leave here.
        _host.Input.Touch(1, TouchPhase.Canceled, default);
        // The caret comes and goes.
        Assert.InRange(allocating, 0, 3);
    }
}
