using System;

namespace Engine;

/// <summary>Keys and typed text, on their way to what has the focus or to everybody. A key stays with whoever heard it go down.</summary>
static class Typing
{
    /// <summary>The keys that everybody hears.</summary>
    internal static readonly Switches Keys = new(Key.Count);

    /// <summary>Those that went down for what had the focus then.</summary>
    static readonly Switches s_taken = new(Key.Count);

    /// <summary>The last key is one that everybody heard, and repeats: who runs up to a text field writes no steps into it.</summary>
    internal static bool IsStray { get; private set; }

    internal static string Composition { get; private set; } = "";
    internal static int CompositionCaret { get; private set; }

    /// <summary>Something has the focus in this frame.</summary>
    internal static bool HasFocus { get; private set; }

    internal static void BeginFrame() => Keys.ForgetEdges();

    internal static void EndEvents() => HasFocus = Input.keyFocus != null;

    /// <summary>Whoever heard it go down.</summary>
    internal static bool IsHeld(int key) => Keys.IsHeld(key) || s_taken.IsHeld(key);

    internal static void Press(int key)
    {
        Behaviour? focus = Input.keyFocus;
        bool isRepeat = IsHeld(key);
        if (!isRepeat) (focus != null ? s_taken : Keys).Set(key, true);
        IsStray = isRepeat && Keys.IsHeld(key);
        if (focus != null && !IsStray) Tell(focus, key, isRepeat, null);
    }

    internal static void Release(int key)
    {
        Keys.Set(key, false);
        s_taken.Set(key, false);
        IsStray = false;
    }

    internal static void Type(string text)
    {
        if (Input.keyFocus is { } focus && !IsStray) Tell(focus, 0, false, text);
    }

    internal static void Compose(string text, int caret) => (Composition, CompositionCaret) = (text, Math.Clamp(caret, 0, text.Length));

    /// <param name="text">Null for a key.</param>
    static void Tell(Behaviour focus, int key, bool isRepeat, string? text)
    {
        if (focus is not IKeyListener listener) return;
        try
        {
            if (text != null) listener.Type(text);
            else listener.KeyDown(key, isRepeat);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, focus, text != null ? nameof(IKeyListener.Type) : nameof(IKeyListener.KeyDown));
        }
    }
}
