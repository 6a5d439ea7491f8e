using System.Globalization;

namespace Engine;

/// <summary>A line that the player types: a click on it begins, Return or a press elsewhere ends.</summary>
public sealed class InputField : Behaviour, IKeyListener
{
    const float BlinksPerSecond = 1.6f;

    public readonly EngineEvent<string> onValueChanged = new(), onSubmit = new();
    /// <summary>Escape ends the typing.</summary>
    public readonly EngineEvent onCancel = new();

    (string Text, bool HasCaret) _shown = ("", false);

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
            onValueChanged.Tell(value);
        }
    } = "";

    public bool isFocused => ReferenceEquals(Input.keyFocus, this);

    public void ActivateInputField()
    {
        if (interactable) Input.keyFocus = this;
    }

    public void DeactivateInputField() => Input.EndKeyFocus(this);

    void IKeyListener.Type(string typed) => text += Cut(typed, text.Length);

    void IKeyListener.KeyDown(int key, bool isRepeat)
    {
        if (key == Key.Backspace) text = WithoutLast(text);
        // A key that has been held since before the field had the focus ends nothing.
        if (key is not (Key.Return or Key.Escape) || isRepeat) return;
        DeactivateInputField();
        if (key == Key.Return) onSubmit.Invoke(text);
        else onCancel.Invoke();
    }

    /// <summary>A letter with its accents and an emoji of several signs go as one, as they are seen.</summary>
    internal static string WithoutLast(string text)
    {
        int last = 0;
        for (int at = 0; at < text.Length; at += StringInfo.GetNextTextElementLength(text, at)) last = at;
        return text[..last];
    }

    void OnPointerClick(PointerEvent pointer) => ActivateInputField();

    void OnDisable()
    {
        DeactivateInputField();
        Show(hasCaret: false);
    }

    void Update() => Show(isFocused && Time.unscaledTime * BlinksPerSecond % 1 < 0.5f);

    void Show(bool hasCaret)
    {
        if (textComponent == null || _shown == (text, hasCaret)) return;
        _shown = (text, hasCaret);
        textComponent.text = hasCaret ? text + "|" : text;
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
