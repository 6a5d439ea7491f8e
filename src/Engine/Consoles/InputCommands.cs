using System;
using System.Globalization;
using System.Reflection;

namespace Engine;

/// <summary>Console commands that press keys and click, for programs that play the game.</summary>
public static class InputCommands
{
    [ConsoleMethod("press", "Holds a key down: a letter, or a name such as Up or Return")]
    public static string Press(string key) => Find(key, InputState.Queue.KeyDown);

    [ConsoleMethod("release", "Lets go of a key")]
    public static string Release(string key) => Find(key, InputState.Queue.KeyUp);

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

    /// <param name="key">A character, a name of <see cref="Key"/>, or a number.</param>
    static string Find(string key, Action<int> found)
    {
        const BindingFlags Names = BindingFlags.Public | BindingFlags.Static | BindingFlags.IgnoreCase;
        int? number = key.Length == 1 ? char.ToLowerInvariant(key[0])
            : int.TryParse(key, CultureInfo.InvariantCulture, out int given) ? given
            : typeof(Key).GetField(key, Names)?.GetRawConstantValue() as int?;
        if (number is not (> 0 and < Key.Count)) return $"There is no key '{key}'";
        found(number.Value);
        return "";
    }
}
