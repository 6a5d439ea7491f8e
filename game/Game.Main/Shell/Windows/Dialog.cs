using Engine;

namespace PlumeGame;

/// <summary>A window that the player answers. While it is the uppermost one the keys are for it, not for the game behind it.</summary>
abstract class Dialog : UiWindow, IDialog
{
    public abstract void Accept();
    public abstract void Dismiss();
}
