using System;
using System.Globalization;

namespace Engine;

/// <summary>A line that the player types: a click on it begins, Return or a press elsewhere ends.</summary>
public sealed class InputField : Behaviour, IKeyListener
{
    const float BlinksPerSecond = 1.6f;
    const int NoCaret = -1;

    public readonly EngineEvent<string> onValueChanged = new(), onSubmit = new();
    /// <summary>Escape ends the typing.</summary>
    public readonly EngineEvent onCancel = new();

    /// <summary>How many characters stand behind the caret. They stay there, whatever is done to the text before it.</summary>
    int _behind;
    /// <summary>The composition stands at its place in the text, and the caret in what comes out of that.</summary>
    (string Text, string Composition, int Place, int Caret) _shown = ("", "", 0, NoCaret);

    /// <summary>Shows what was typed.</summary>
    public Text? textComponent { get; set; }
    /// <summary>0 for none.</summary>
    public int characterLimit { get; set; }

    public bool interactable
    {
        get;
        set
        {
            field = value;
            if (!value) DeactivateInputField();
        }
    } = true;

    public string text
    {
        get;
        set
        {
            value = Cut(value ?? "", 0);
            if (value == field) return;
            field = value;
            _behind = isFocused ? Math.Min(_behind, value.Length) : 0;
            onValueChanged.Tell(value);
        }
    } = "";

    public bool isFocused => ReferenceEquals(Input.keyFocus, this);

    /// <summary>In a dialog below another one the typing begins when that one has closed.</summary>
    public void ActivateInputField()
    {
        if (!interactable) return;
        Input.keyFocus = this;
        DialogKeys.BeginTyping(this);
    }

    public void DeactivateInputField()
    {
        Input.EndKeyFocus(this);
        DialogKeys.EndTyping(this);
    }

    int Caret => text.Length - _behind;

    Rect? IKeyListener.caret => textComponent is { canvas.isOverlay: true } shown
        ? shown.FindPlace(Math.Min(_shown.Place + Input.compositionCaret, shown.text.Length)) with { width = 0 }
        : null;

    void IKeyListener.Type(string typed) => Insert(typed);

    void IKeyListener.KeyDown(int key, bool isRepeat)
    {
        Edit(key);
        // A key that has been held since before the field had the focus ends nothing.
        if (key is not (Key.Return or Key.Escape) || isRepeat) return;
        DeactivateInputField();
        if (key == Key.Return) onSubmit.Invoke(text);
        else onCancel.Invoke();
    }

    void Edit(int key)
    {
        switch (key)
        {
            case Key.Backspace: text = WithoutLast(text[..Caret]) + text[Caret..]; break;
            case Key.Delete:
                (int at, int length) = (Caret, NextSign);
                _behind -= length;
                text = text.Remove(at, length);
                break;
            case Key.Left: _behind = text.Length - WithoutLast(text[..Caret]).Length; break;
            case Key.Right: _behind -= NextSign; break;
            case Key.Home: _behind = text.Length; break;
            case Key.End: _behind = 0; break;
            case 'v' when Typing.IsHeld(Key.LeftControl) || Typing.IsHeld(Key.RightControl): Insert(Clipboard.text.ReplaceLineEndings(" ")); break;
        }
    }

    /// <summary>The length of the sign behind the caret; 0 at the end.</summary>
    int NextSign => StringInfo.GetNextTextElementLength(text, Caret);

    void Insert(string added) => text = text.Insert(Caret, Cut(added, text.Length));

    /// <summary>A letter with its accents and an emoji of several signs go as one, as they are seen.</summary>
    internal static string WithoutLast(string text)
    {
        int last = 0;
        for (int at = 0; at < text.Length; at += StringInfo.GetNextTextElementLength(text, at)) last = at;
        return text[..last];
    }

    void OnPointerClick(PointerEvent pointer)
    {
        ActivateInputField();
        if (isFocused && textComponent is { supportRichText: false, canvas.isOverlay: true }) MoveCaret(textComponent.FindIndex(pointer.position));
    }

    /// <param name="shown">In the text as it is shown, with the caret.</param>
    void MoveCaret(int shown)
    {
        int wanted = _shown.Caret != NoCaret && shown > _shown.Caret ? shown - 1 : shown, at = 0;
        if (wanted > _shown.Place) wanted = Math.Max(wanted - _shown.Composition.Length, _shown.Place);
        while (at < Math.Min(wanted, text.Length)) at += StringInfo.GetNextTextElementLength(text, at);
        _behind = text.Length - at;
    }

    void OnDisable()
    {
        DeactivateInputField();
        Show("", false);
    }

    /// <summary>The caret blinks at the end only: elsewhere the letters behind it would jump.</summary>
    void Update()
    {
        string composition = isFocused ? Input.composition : "";
        Show(composition, isFocused && (_behind > 0 || composition.Length > 0 || Time.unscaledTime * BlinksPerSecond % 1 < 0.5f));
    }

    void Show(string composition, bool hasCaret)
    {
        int place = Caret, caret = hasCaret ? place + (composition.Length > 0 ? Input.compositionCaret : 0) : NoCaret;
        if (textComponent == null || _shown == (text, composition, place, caret)) return;
        _shown = (text, composition, place, caret);
        string shown = text.Insert(place, composition);
        textComponent.text = hasCaret ? shown.Insert(caret, "|") : shown;
        textComponent.underlined = composition.Length > 0 ? (place, place + composition.Length + 1) : default;
    }

    /// <summary>As much as fits behind so many characters, without half an emoji at the end.</summary>
    string Cut(string added, int length)
    {
        if (characterLimit <= 0 || length + added.Length <= characterLimit) return added;
        int end = 0;
        for (int next = 0; length + next <= characterLimit; next += StringInfo.GetNextTextElementLength(added, next)) end = next;
        return added[..end];
    }
}
