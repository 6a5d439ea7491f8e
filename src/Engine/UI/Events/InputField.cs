namespace Engine;

/// <summary>A line that the player types: a click on it begins, Return or a click elsewhere ends.</summary>
public sealed partial class InputField : Behaviour
{
    const float BlinksPerSecond = 1.6f;

    public readonly EngineEvent<string> onValueChanged = new(), onSubmit = new();

    string _shown = "";

    /// <summary>Shows what was typed.</summary>
    public Text? textComponent { get; set; }
    /// <summary>0 for none.</summary>
    public int characterLimit { get; set; }
    public bool interactable { get; set; } = true;

    public string text
    {
        get;
        set
        {
            value ??= "";
            if (characterLimit > 0 && value.Length > characterLimit) value = value[..characterLimit];
            if (value == field) return;
            field = value;
            onValueChanged.Invoke(value);
        }
    } = "";

    public bool isFocused => ReferenceEquals(Input.keyFocus, this);

    public void ActivateInputField()
    {
        if (interactable) Input.keyFocus = this;
    }

    public void DeactivateInputField()
    {
        if (isFocused) Input.keyFocus = null;
    }

    void OnPointerClick(PointerEvent pointer) => ActivateInputField();

    void OnDisable() => DeactivateInputField();

    void Update()
    {
        if (isFocused) Type();
        bool hasCaret = isFocused && Time.unscaledTime * BlinksPerSecond % 1 < 0.5f;
        string shown = hasCaret ? text + "|" : text;
        if (textComponent == null || shown == _shown) return;
        textComponent.text = _shown = shown;
    }

    void Type()
    {
        string typed = Input.GetTypedText(this);
        if (typed.Length > 0) text += typed;
        if (Input.GetKeyDown(Key.Backspace, this) && text.Length > 0) text = text[..^(text.Length > 1 && char.IsLowSurrogate(text[^1]) ? 2 : 1)];
        if (Input.GetKeyDown(Key.Return, this))
        {
            DeactivateInputField();
            onSubmit.Invoke(text);
        }
        // A click on this field ends with a call that begins anew.
        else if (Input.GetPointerDown()) DeactivateInputField();
    }
}
