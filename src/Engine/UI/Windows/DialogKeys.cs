using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Of all dialogs the player sees the uppermost, and it alone gets the keys: Return, Escape, and what is typed into its fields. It does not matter who
/// has opened them.
/// </summary>
public static class DialogKeys
{
    static readonly List<Canvas> s_canvases = [];
    static bool s_wasTyping;
    /// <summary>The field in which the player was typing when another dialog opened above it.</summary>
    static InputField? s_interrupted;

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

    static IDialog? FindTop()
    {
        CanvasOrder.FindOverlays(s_canvases);
        for (int i = s_canvases.Count - 1; i >= 0; i--)
        {
            if (s_canvases[i].GetComponent<IDialog>() is { } dialog) return dialog;
        }
        return null;
    }

    /// <summary>Takes the keys from a field below the uppermost dialog, and gives them back when it is on top again.</summary>
    static void LeadTyping()
    {
        if (Top == null) return;
        if (Input.keyFocus is InputField field && field.GetComponentInParent<IDialog>() is { } owner && owner != Top)
        {
            field.DeactivateInputField();
            s_interrupted = field;
        }
        else if (s_interrupted != null && s_interrupted.GetComponentInParent<IDialog>() == Top)
        {
            s_interrupted.ActivateInputField();
            s_interrupted = null;
        }
    }
}

/// <summary>Something that the player answers, such as a window or a question: a component beside its canvas, which lies over the picture.</summary>
public interface IDialog
{
    /// <summary>Return does what the green button does.</summary>
    void Accept();

    /// <summary>Escape, a phone's way back, does what a tap beside the dialog does.</summary>
    void Dismiss();
}
