using System;

namespace Engine;

/// <summary>Work that ends in a later frame; never done inside the call that starts it.</summary>
public class AsyncOperation
{
    Action<AsyncOperation>? _completed;
    bool _isOver;

    public virtual bool isDone { get; internal set; }
    /// <summary>From 0 to 1; exactly 1 when done.</summary>
    public virtual float progress { get; internal set; }
    /// <summary>Higher ones are worked on first.</summary>
    public virtual int priority { get; set; }
    /// <summary>False holds a loaded scene back until it is set again.</summary>
    public virtual bool allowSceneActivation { get; set; } = true;

    /// <summary>Raised once on the main thread; a listener added after the end is called at once.</summary>
    public event Action<AsyncOperation>? completed
    {
        add
        {
            if (_isOver) value?.Invoke(this);
            else _completed += value;
        }
        remove => _completed -= value;
    }

    /// <summary>Marks the operation as done and tells the listeners. Main thread; a second call does nothing.</summary>
    protected internal void Complete()
    {
        if (_isOver) return;
        _isOver = isDone = true;
        progress = 1;
        var listeners = _completed;
        _completed = null;
        Listeners.Call(listeners, this);
    }
}
