namespace Engine;

/// <summary>Keys, the pointer and touches; the answers stay the same for the whole frame.</summary>
public static class Input
{
    /// <summary>Keys go by number, see <see cref="Key"/>.</summary>
    public static bool GetKey(int key) => InputState.Keys.IsHeld(key);
    public static bool GetKeyDown(int key) => InputState.Keys.WentDown(key);
    public static bool GetKeyUp(int key) => InputState.Keys.CameUp(key);

    /// <summary>A key or a button of the mouse is held; a touch is neither.</summary>
    public static bool anyKey => InputState.Keys.AnyHeld || InputState.Buttons.AnyHeld;

    /// <summary>Characters typed since the last frame.</summary>
    public static string typedText => InputState.TypedText;

    /// <summary>The mouse does not count as a touch.</summary>
    public static int touchCount => InputState.Touches.Count;
    public static Touch GetTouch(int index) => InputState.Touches[index];

    /// <summary>The mouse, or the first finger on the screen; in pixels from the bottom left.</summary>
    public static Vector2 pointerPosition => InputState.PointerPosition;
    public static bool GetPointer(int button = 0) => InputState.Buttons.IsHeld(button) || (button == 0 && InputState.Touches.PrimaryHeld);
    public static bool GetPointerDown(int button = 0) => InputState.Buttons.WentDown(button) || (button == 0 && InputState.Touches.PrimaryWentDown);
    public static bool GetPointerUp(int button = 0) => InputState.Buttons.CameUp(button) || (button == 0 && InputState.Touches.PrimaryCameUp);
}
