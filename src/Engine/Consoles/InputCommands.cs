namespace Engine;

/// <summary>Console commands that press keys and click, for programs that play the game.</summary>
public static class InputCommands
{
    /// <summary>Keys go by number, see <see cref="Key"/>.</summary>
    [ConsoleMethod("press", "Holds a key down")]
    public static void Press(int key) => InputState.Queue.KeyDown(key);

    [ConsoleMethod("release", "Lets go of a key")]
    public static void Release(int key) => InputState.Queue.KeyUp(key);

    [ConsoleMethod("type", "Types a text into the field that has the focus", TakesLine = true)]
    public static void Type(string text) => InputState.Queue.Type(text);

    /// <summary>The place is in pixels from the window's top left, as the command "screen" tells it.</summary>
    [ConsoleMethod("click", "Clicks on a place of the screen")]
    public static void Click(int x, int y)
    {
        InputState.Queue.PointerMove(new Vector2(x, Screen.height - y));
        InputState.Queue.PointerDown();
        InputState.Queue.PointerUp();
    }
}
