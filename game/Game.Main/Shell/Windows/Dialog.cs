using Engine;

namespace PlumeGame;

/// <summary>A window that the player answers. While it is the uppermost one the keys are for it, not for the game behind it.</summary>
abstract class Dialog : UiWindow
{
    /// <summary>Return does what the green button does.</summary>
    internal abstract void Accept();

    /// <summary>Escape, a phone's way back, does what a tap beside the window does.</summary>
    internal abstract void Dismiss();
}

/// <summary>Gives the keys to the uppermost dialog, but for those that go to a text field: whoever types there is heard by the field.</summary>
sealed class DialogKeys : Behaviour
{
    bool _wasTyping;
    /// <summary>The field in which the player was typing when another dialog opened above it.</summary>
    [NotStored] InputField? _interrupted;

    /// <summary>Null when none is open.</summary>
    internal static Dialog? Top { get; private set; }

    void Update()
    {
        Top = FindTop();
        LeadTyping();
        // The key that ended the typing is not for the dialog.
        bool isTyping = Input.keyFocus != null, isFree = !isTyping && !_wasTyping;
        _wasTyping = isTyping;
        if (Top == null || !isFree) return;
        if (Input.GetKeyDown(Key.Escape)) Top.Dismiss();
        else if (Input.GetKeyDown(Key.Return)) Top.Accept();
    }

    /// <summary>Takes the keys from a field below the uppermost dialog, and gives them back when it is on top again.</summary>
    void LeadTyping()
    {
        if (Top == null) return;
        if (Input.keyFocus is InputField field && field.GetComponentInParent<Dialog>() is { } owner && owner != Top)
        {
            field.DeactivateInputField();
            _interrupted = field;
        }
        else if (_interrupted != null && _interrupted.transform.IsChildOf(Top.transform))
        {
            _interrupted.ActivateInputField();
            _interrupted = null;
        }
    }

    Dialog? FindTop()
    {
        Dialog? top = null;
        int order = int.MinValue;
        for (int i = 0; i < transform.childCount; i++)
        {
            if (!transform.GetChild(i).TryGetComponent(out Dialog? dialog) || !dialog.isOpen) continue;
            int its = dialog.GetComponent<Canvas>()!.sortingOrder;
            if (its >= order) (top, order) = (dialog, its);
        }
        return top;
    }
}
