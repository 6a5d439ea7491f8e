namespace Engine;

/// <summary>Text that the player copies and pastes between programs.</summary>
public static class Clipboard
{
    public static string text
    {
        get => EngineHost.Current?.ClipboardText ?? "";
        set
        {
            if (EngineHost.Current is { } host) host.ClipboardText = value ?? "";
        }
    }
}
