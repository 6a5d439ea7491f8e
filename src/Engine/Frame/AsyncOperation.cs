using System;

namespace Engine;

/// <summary>Work that ends in a later frame; never done inside the call that starts it.</summary>
public partial class AsyncOperation
{
    public virtual bool isDone { get; internal set; }
    public virtual float progress { get; internal set; }
    public virtual int priority { get; set; }
    public virtual bool allowSceneActivation { get; set; } = true;

    /// <summary>Raised once on the main thread; a listener added after the end is called at once.</summary>
    public event Action<AsyncOperation>? completed;

    internal void Complete()
    {
        isDone = true;
        progress = 1;
        completed?.Invoke(this);
        completed = null;
    }
}
