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

    /// <summary>The last composition that became text by itself. Some input methods type it too, a moment later.</summary>
    static string s_kept = "";

    /// <summary>Something has the focus in this frame.</summary>
    internal static bool HasFocus { get; private set; }

    internal static void BeginFrame() => Keys.ForgetEdges();

    internal static void EndEvents() => HasFocus = Input.keyFocus != null;

    /// <summary>Whoever heard it go down.</summary>
    internal static bool IsHeld(int key) => Keys.IsHeld(key) || s_taken.IsHeld(key);

    internal static void Press(int key)
    {
        s_kept = "";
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
        bool isKnown = text == s_kept;
        s_kept = "";
        if (isKnown) return;
        if (Input.keyFocus is { } focus && !IsStray) Tell(focus, 0, false, text);
    }

    internal static void Compose(string text, int caret)
    {
        (Composition, CompositionCaret) = (text, Math.Clamp(caret, 0, text.Length));
        if (text.Length > 0) s_kept = "";
    }

    /// <summary>What the player sees written becomes text: nobody goes on composing it.</summary>
    internal static void KeepComposition(Behaviour? focus)
    {
        string text = Composition;
        Compose("", 0);
        if (text.Length == 0 || focus is null) return;
        s_kept = text;
        Tell(focus, 0, false, text);
    }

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
