/*
 * Checks which of several open dialogs gets Return and Escape, and which text field goes on typing
 * once a dialog above it opens or closes. The tests put dialogs on canvases with Ask, where the
 * sorting order settles what lies above, then queue input and let the host run the frames that
 * deliver it. Answers land in _heard, which the dialogs share with the test. The host outlives a
 * test, so the constructor and Dispose each run a frame.
 */
using System;
using System.Collections.Generic;

namespace Engine.Tests;

/// <summary>Somebody answers what several parts of a game have put on the screen.</summary>
public sealed class DialogKeysTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly Stage _stage = new();
    readonly List<string> _heard = [];

    /// <summary>An earlier test may have ended while somebody typed, and the next frame's keys are for no dialog then.</summary>
    public DialogKeysTests() => _host.Step(0.1);

    public void Dispose()
    {
        _stage.Dispose();
        _host.Step(0.1);
    }

    sealed class Question : UiWindow, IDialog
    {
        internal List<string> Heard = null!;

        public void Accept() => Close("yes");
        public void Dismiss() => Close("no");

        void Close(string answer)
        {
            // The answer carries the object's name, so a window made from a template is heard as
            // "first(Clone)". It only hides itself and can be shown again.
            Heard.Add($"{name} {answer}");
            gameObject.SetActive(false);
        }
    }

    [Fact]
    public void Each_key_is_for_the_uppermost_one_alone()
    {
        Ask("sheet", 2);
        Ask("window", 1);
        Ask("later sheet", 2);
        // Three dialogs, four keys: the first goes to "later sheet", which shares order 2 with
        // "sheet" but was opened after it, the next to "sheet", the third to "window". The last
        // finds no dialog and must add nothing.
        foreach (int key in (ReadOnlySpan<int>)[Key.Return, Key.Escape, Key.Return, Key.Return]) Press(key);
        Assert.Equal(["later sheet yes", "sheet no", "window yes"], _heard);
        Assert.Null(DialogKeys.Top);
    }

    [Fact]
    public void What_is_typed_goes_on_when_nothing_lies_above_the_field_any_more()
    {
        InputField field = AddField(Ask("paper", 1));
        field.ActivateInputField();
        _host.Input.Type("a");
        Ask("question", 2);
        _host.Step(0.1);
        // This letter comes while the question covers the field and must be lost, which is why the
        // text ends as "ac".
        _host.Input.Type("b");
        Press(Key.Return);
        Assert.Equal(["question yes"], _heard);
        _host.Step(0.1);
        _host.Input.Type("c");
        _host.Step(0.1);
        Assert.Equal("ac", field.text);
    }

    /// <param name="isQuick">The upper paper wants the keys as it opens, before anybody has taken them from the lower one.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Each_dialog_knows_where_the_player_typed_in_it(bool isQuick)
    {
        InputField lower = AddField(Ask("lower paper", 1));
        lower.ActivateInputField();
        _host.Step(0.1);
        Question paper = Ask("upper paper", 2);
        InputField upper = AddField(paper);
        if (!isQuick) _host.Step(0.1);
        upper.ActivateInputField();
        _host.Step(0.1);
        Question question = Ask("question", 3);
        _host.Step(0.1);
        Assert.Null(Input.keyFocus);
        Close(question);
        Assert.True(upper.isFocused);
        // As when an answer of the server comes for what was written there.
        lower.ActivateInputField();
        _host.Step(0.1);
        Assert.True(upper.isFocused);
        Close(paper);
        Assert.True(lower.isFocused);
    }

    [Fact]
    public void Typing_goes_on_neither_in_a_dialog_that_was_closed_nor_when_another_field_is_wanted()
    {
        Question paper = Ask("paper", 1);
        InputField name = AddField(paper), password = AddField(paper);
        name.ActivateInputField();
        _host.Step(0.1);
        Question question = Ask("question", 2);
        _host.Step(0.1);
        // Hidden without a frame, so password is asked for before a frame can hand the keys back
        // to name, and the later wish must win.
        question.gameObject.SetActive(false);
        password.ActivateInputField();
        _host.Step(0.1);
        Assert.True(password.isFocused);

        question.gameObject.SetActive(true);
        _host.Step(0.1);
        // The paper closes while the question still lies above it. Neither closing the question
        // nor opening the paper again may wake one of its fields.
        Close(paper);
        Close(question);
        paper.gameObject.SetActive(true);
        _host.Step(0.1);
        Assert.Null(Input.keyFocus);
    }

    [Fact]
    public void A_window_that_is_opened_again_lies_above_all_others()
    {
        var manager = _stage.Add<UiWindowManager>();
        UiWindowId first = Register("first"), second = Register("second");
        // All have order 1, so the order of opening decides: the second Open of "first" must lift
        // it above "second".
        foreach (UiWindowId id in (ReadOnlySpan<UiWindowId>)[first, second, first]) (id.Open() as Question)!.Heard = _heard;
        Press(Key.Return);
        Assert.Equal(["first(Clone) yes"], _heard);

        UiWindowId Register(string name)
        {
            GameObject template = Ask(name, 1).gameObject;
            template.SetActive(false);
            return manager.Register(name, template);
        }
    }

    Question Ask(string name, int order)
    {
        Canvas canvas = _stage.Add<Canvas>(name);
        canvas.sortingOrder = order;
        var question = canvas.gameObject.AddComponent<Question>();
        question.Heard = _heard;
        return question;
    }

    static InputField AddField(Question dialog)
    {
        var field = new GameObject("field").AddComponent<InputField>();
        field.transform.SetParent(dialog.transform, false);
        return field;
    }

    void Close(Question dialog)
    {
        dialog.gameObject.SetActive(false);
        _host.Step(0.1);
    }

    /// <summary>
    /// Down and up fall into separate frames, so a press is over before the next begins, also when
    /// the same key follows.
    /// </summary>
    void Press(int key)
    {
        _host.Input.KeyDown(key);
        _host.Step(0.1);
        _host.Input.KeyUp(key);
        _host.Step(0.1);
    }
}
