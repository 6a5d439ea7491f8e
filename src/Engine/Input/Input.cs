namespace Engine;

/// <summary>
/// Keys, the pointer and touches; the answers stay the same for the whole frame. Before it begins, the UI hears of each event by itself: what is called
/// then, by a click for example, finds the answers as they stood at its event.
/// </summary>
public static class Input
{
    static Behaviour? s_keyFocus;

    /// <summary>
    /// What the player types into, such as a text field: as long as it is active, keys and typed text are for it alone. It hears of them as an
    /// <see cref="IKeyListener"/>. A key stays with whoever had the focus when it went down, until it comes up. Null: everybody hears them.
    /// </summary>
    public static Behaviour? keyFocus
    {
        get => s_keyFocus != null && s_keyFocus.isActiveAndEnabled ? s_keyFocus : null;
        set
        {
            if (!ReferenceEquals(s_keyFocus, value)) Typing.KeepComposition(s_keyFocus);
            s_keyFocus = value;
        }
    }

    /// <summary>Also for one that is no longer active: it would have the focus again as soon as it is.</summary>
    internal static void EndKeyFocus(Behaviour owner)
    {
        if (ReferenceEquals(s_keyFocus, owner)) keyFocus = null;
    }

    /// <summary>Keys go by number, see <see cref="Key"/>.</summary>
    public static bool GetKey(int key) => !Typing.HasFocus && Typing.Keys.IsHeld(key);
    public static bool GetKeyDown(int key) => Typing.Keys.WentDown(key);
    /// <summary>Also while the player types: whoever heard a key go down hears it come up.</summary>
    public static bool GetKeyUp(int key) => Typing.Keys.CameUp(key);

    /// <summary>A key or a button of the mouse is held; a touch is neither.</summary>
    public static bool anyKey => (!Typing.HasFocus && Typing.Keys.AnyHeld) || InputState.Buttons.AnyHeld;

    /// <summary>
    /// What the player is writing with an input method, such as the sounds of a Chinese word. Whatever has the focus shows it at its caret; it is typed
    /// when the player has chosen, or else as it stands when the focus ends. Empty when there is none.
    /// </summary>
    public static string composition => keyFocus != null ? Typing.Composition : "";
    /// <summary>How many characters of <see cref="composition"/> stand before its own caret.</summary>
    public static int compositionCaret => Typing.CompositionCaret;

    /// <summary>The mouse does not count as a touch.</summary>
    public static int touchCount => InputState.Touches.Count;
    public static Touch GetTouch(int index) => InputState.Touches[index];

    /// <summary>The mouse, or the first finger on the screen; in pixels from the bottom left.</summary>
    public static Vector2 pointerPosition => InputState.PointerPosition;
    public static bool GetPointer(int button = 0) => InputState.Buttons.IsHeld(button) || (button == 0 && InputState.Touches.PrimaryHeld);
    public static bool GetPointerDown(int button = 0) => InputState.Buttons.WentDown(button) || (button == 0 && InputState.Touches.PrimaryWentDown);
    public static bool GetPointerUp(int button = 0) => InputState.Buttons.CameUp(button) || (button == 0 && InputState.Touches.PrimaryCameUp);
}

/// <summary>Hears everything that is typed while it is <see cref="Input.keyFocus"/>, one by one and in the player's order.</summary>
public interface IKeyListener
{
    /// <param name="isRepeat">The key is held, and repeats by itself.</param>
    void KeyDown(int key, bool isRepeat);
    void Type(string text);

    /// <summary>Where the caret stands, in the window's pixels: input methods show beside it what there is to choose from. Null when that is not known.</summary>
    Rect? caret => null;
}
