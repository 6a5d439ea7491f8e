namespace Engine;

/// <summary>Goes on and off with each click. In a group only one is on.</summary>
public sealed class Toggle : Behaviour
{
    public readonly EngineEvent<bool> onValueChanged = new();

    [Stored] bool _isOn;
    [Stored] ToggleGroup? _group;

    /// <summary>Shown while the toggle is on.</summary>
    public Graphic? graphic { get; set; }
    public bool interactable { get; set; } = true;

    public ToggleGroup? group
    {
        get => _group;
        set
        {
            _group = value;
            if (_isOn && value != null) value.SwitchOthersOff(this);
        }
    }

    public bool isOn
    {
        get => _isOn;
        set
        {
            if (_isOn == value || (!value && _group != null && !_group.allowSwitchOff && _group.ActiveToggle == this)) return;
            try
            {
                Set(value);
            }
            finally
            {
                // A listener may have switched it back, or failed.
                if (value && _isOn && _group != null) _group.SwitchOthersOff(this);
            }
        }
    }

    internal override void EngineEnable()
    {
        if (graphic != null) graphic.enabled = _isOn;
        // A toggle that was loaded switched on has not switched the others of its group off yet.
        if (_isOn && _group != null) _group.SwitchOthersOff(this);
    }

    internal void Set(bool on)
    {
        _isOn = on;
        if (graphic != null) graphic.enabled = on;
        onValueChanged.Tell(on);
    }

    void OnPointerClick(PointerEvent pointer)
    {
        if (interactable) isOn = !_isOn;
    }
}
