namespace Engine;

/// <summary>Keys, the pointer and touches; the answers stay the same for the whole frame.</summary>
public static class Input
{
    static Behaviour? s_keyFocus;

    /// <summary>
    /// What the player types into, such as a text field: as long as it is active, keys and typed text are for it alone, and it asks for them with
    /// itself as the listener. Null: everybody hears them.
    /// </summary>
    public static Behaviour? keyFocus
    {
        get => s_keyFocus != null && s_keyFocus.isActiveAndEnabled ? s_keyFocus : null;
        set => s_keyFocus = value;
    }

    /// <summary>Keys go by number, see <see cref="Key"/>.</summary>
    public static bool GetKey(int key) => GetKey(key, null);
    public static bool GetKeyDown(int key) => GetKeyDown(key, null);
    public static bool GetKeyUp(int key) => GetKeyUp(key, null);

    public static bool GetKey(int key, Behaviour? listener) => Hears(listener) && InputState.Keys.IsHeld(key);
    public static bool GetKeyDown(int key, Behaviour? listener) => Hears(listener) && InputState.Keys.WentDown(key);
    public static bool GetKeyUp(int key, Behaviour? listener) => Hears(listener) && InputState.Keys.CameUp(key);

    /// <summary>A key or a button of the mouse is held; a touch is neither.</summary>
    public static bool anyKey => (Hears(null) && InputState.Keys.AnyHeld) || InputState.Buttons.AnyHeld;

    /// <summary>Characters typed since the last frame.</summary>
    public static string typedText => GetTypedText(null);
    public static string GetTypedText(Behaviour? listener) => Hears(listener) ? InputState.TypedText : "";

    static bool Hears(Behaviour? listener) => keyFocus is not { } focus || ReferenceEquals(focus, listener);

    /// <summary>The mouse does not count as a touch.</summary>
    public static int touchCount => InputState.Touches.Count;
    public static Touch GetTouch(int index) => InputState.Touches[index];

    /// <summary>The mouse, or the first finger on the screen; in pixels from the bottom left.</summary>
    public static Vector2 pointerPosition => InputState.PointerPosition;
    public static bool GetPointer(int button = 0) => InputState.Buttons.IsHeld(button) || (button == 0 && InputState.Touches.PrimaryHeld);
    public static bool GetPointerDown(int button = 0) => InputState.Buttons.WentDown(button) || (button == 0 && InputState.Touches.PrimaryWentDown);
    public static bool GetPointerUp(int button = 0) => InputState.Buttons.CameUp(button) || (button == 0 && InputState.Touches.PrimaryCameUp);
}
