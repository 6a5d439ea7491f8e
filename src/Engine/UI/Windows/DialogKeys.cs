using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Of all dialogs the player sees the uppermost, and it alone gets the keys: Return, Escape, and what is typed into its fields. It does not matter who
/// has opened them.
/// </summary>
public static class DialogKeys
{
    static readonly List<Canvas> s_canvases = [];
    /// <summary>Where the player types: one field of each dialog at most. It has the keys while its dialog is the uppermost one.</summary>
    static readonly List<InputField> s_fields = [];
    static bool s_wasTyping;

    /// <summary>Null when none is open: then the keys are for the game.</summary>
    public static IDialog? Top { get; private set; }

    /// <summary>Once in each frame, so that a key that closes one dialog does not answer the next one too.</summary>
    internal static void Step()
    {
        Top = FindTop();
        LeadTyping();
        // The key that ended the typing is not for the dialog.
        bool isTyping = Input.keyFocus != null, isFree = !isTyping && !s_wasTyping;
        s_wasTyping = isTyping;
        if (Top == null || !isFree) return;
        if (Input.GetKeyDown(Key.Escape)) Top.Dismiss();
        else if (Input.GetKeyDown(Key.Return)) Top.Accept();
    }

    /// <summary>Ends the typing in any other field of the same dialog.</summary>
    internal static void BeginTyping(InputField field)
    {
        IDialog? dialog = DialogOf(field);
        s_fields.RemoveAll(other => other == null || DialogOf(other) == dialog);
        s_fields.Add(field);
    }

    internal static void EndTyping(InputField field) => s_fields.Remove(field);

    static IDialog? FindTop()
    {
        CanvasOrder.FindOverlays(s_canvases);
        for (int i = s_canvases.Count - 1; i >= 0; i--)
        {
            if (s_canvases[i].GetComponent<IDialog>() is { } dialog) return dialog;
        }
        return null;
    }

    /// <summary>Takes the keys from a field below the uppermost dialog. They go to that one's own field, unless somebody else has them.</summary>
    static void LeadTyping()
    {
        if (Top == null) return;
        if (Input.keyFocus is InputField field && DialogOf(field) is { } owner && owner != Top) Input.EndKeyFocus(field);
        if (Input.keyFocus == null && s_fields.Find(static field => DialogOf(field) == Top) is { } wanted) Input.keyFocus = wanted;
    }

    static IDialog? DialogOf(InputField field) => field.GetComponentInParent<IDialog>();
}

/// <summary>Something that the player answers, such as a window or a question: a component beside its canvas, which lies over the picture.</summary>
public interface IDialog
{
    /// <summary>Return does what the green button does.</summary>
    void Accept();

    /// <summary>Escape, a phone's way back, does what a tap beside the dialog does.</summary>
    void Dismiss();
}
