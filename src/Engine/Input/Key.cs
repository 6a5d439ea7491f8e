namespace Engine;

/// <summary>Numbers of the keys that have no character of their own. The others go by their lower-case ASCII character.</summary>
public static class Key
{
    public const int Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, Delete = 127;
    public const int Up = 273, Down = 274, Right = 275, Left = 276, Insert = 277, Home = 278, End = 279, PageUp = 280, PageDown = 281;
    /// <summary>F2 to F12 follow.</summary>
    public const int F1 = 282;
    public const int RightShift = 303, LeftShift = 304, RightControl = 305, LeftControl = 306, RightAlt = 307, LeftAlt = 308;

    internal const int Count = 512;
}
