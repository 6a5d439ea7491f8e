namespace Engine;

public sealed class ToggleGroup : Behaviour
{
    /// <summary>A click on the toggle that is on may switch it off, so that none is on.</summary>
    public bool allowSwitchOff { get; set; }

    internal Toggle? ActiveToggle { get; private set; }

    internal void SwitchOthersOff(Toggle on)
    {
        Toggle? before = ActiveToggle;
        ActiveToggle = on;
        // It may have left the group meanwhile.
        if (before != null && before != on && before.isOn && before.group == this) before.Set(false);
    }
}
