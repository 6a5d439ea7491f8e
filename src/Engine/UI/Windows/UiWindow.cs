namespace Engine;

/// <summary>A screen of the UI that a <see cref="UiWindowManager"/> opens and closes.</summary>
public class UiWindow : Behaviour
{
    public bool isOpen { get; internal set; }
    /// <summary>The window may be shown. Windows that load something first override it.</summary>
    public virtual bool isReady => isOpen;

    /// <summary>Gets what the caller of the window wants it to show.</summary>
    public virtual void SetProperties(object? properties) { }
}
