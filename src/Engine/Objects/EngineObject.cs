using System.Threading;

namespace Engine;

/// <summary>
/// Base of everything the engine owns. A destroyed object equals null, keeps its identity as a map key and stays readable;
/// <c>is null</c>, <c>?.</c> and <c>??</c> see only the reference and must not be used on it.
/// </summary>
public abstract partial class EngineObject
{
    static int s_lastInstanceId;

    volatile bool _destroyed;

    protected EngineObject() => instanceId = Interlocked.Increment(ref s_lastInstanceId);

    /// <summary>Above 0, counted up, never used again; readable on any thread and after destruction.</summary>
    public int instanceId { get; }

    public virtual string name { get; set; } = "";

    internal bool IsDestroyed => _destroyed;

    internal void MarkDestroyed()
    {
        if (_destroyed) return;
        _destroyed = true;
        FreeResources();
    }

    /// <summary>Assets free what they hold outside the managed heap, here at the latest.</summary>
    internal virtual void FreeResources() { }

    public static bool operator ==(EngineObject? a, EngineObject? b)
    {
        if (ReferenceEquals(a, b)) return true;
        return (a is null || a._destroyed) && (b is null || b._destroyed) && (a is null || b is null);
    }

    public static bool operator !=(EngineObject? a, EngineObject? b) => !(a == b);

    /// <summary>True for an object that is there and has not been destroyed.</summary>
    public static implicit operator bool(EngineObject? o) => o is { _destroyed: false };

    public override bool Equals(object? other) => ReferenceEquals(this, other) || (other is null && _destroyed);

    public override int GetHashCode() => instanceId;

    public override string ToString() => $"{name} ({GetType().FullName})";
}
