using System;
using Engine;

namespace Morvek.Base;

/// <summary>
/// A reference to one use of a pooled object: it reads as none once the object went back to its pool, also when the pool
/// has handed it out again since.
/// </summary>
[Serializable]
public struct HandleRef<T>(ID64 instId, T? value) : IEquatable<HandleRef<T>> where T : class, IRefable
{
    public static readonly HandleRef<T> Null;
    public static readonly object BoxedNull = Null;

    [Stored] ID64 _instId = instId;
    [Stored] T? _ref = value;

    /// <summary>The object while the handle is live. A stale handle lets go of it.</summary>
    public T? refvalue
    {
        get
        {
            T? target = _ref;
            if (target is null) return null;
            // An engine object that was destroyed equals null; it may be read as long as somebody holds it.
            if (target.Equals(null)) return null;
            if (_instId.Value != 0 && target.GetRefID().Value == _instId.Value) return target;
            _ref = null;
            return null;
        }
    }

    public bool IsNull() => refvalue is null;

    public T? Validate() => refvalue;

    /// <summary>The id and the object; null in place of an object that is back in its pool.</summary>
    internal readonly (long id, T? target) Raw
    {
        get
        {
            HandleRef<T> copy = this;
            _ = copy.refvalue;
            return (copy._instId.Value, copy._ref);
        }
    }

    /// <summary>The object as <see cref="refvalue"/> gives it, but the handle stays as it is.</summary>
    readonly T? Peek()
    {
        HandleRef<T> copy = this;
        return copy.refvalue;
    }

    public void Reset() => this = Null;

    public static implicit operator HandleRef<T>(T? obj) => HandleRefExtensions.MakeRef(obj);
    public static implicit operator bool(HandleRef<T> handle) => handle.refvalue is not null;
    public static implicit operator T?(HandleRef<T> handle) => handle.refvalue;

    public static bool operator ==(HandleRef<T> a, HandleRef<T> b) => a.Equals(b);
    public static bool operator !=(HandleRef<T> a, HandleRef<T> b) => !a.Equals(b);

    public readonly bool Equals(HandleRef<T> other)
    {
        T? mine = Peek(), theirs = other.refvalue;
        return ReferenceEquals(mine, theirs) && (mine is null || _instId == other._instId);
    }

    public override readonly bool Equals(object? other) => other is HandleRef<T> handle && Equals(handle);
    public override readonly int GetHashCode() => Peek() is null ? 0 : _instId.GetHashCode();
    public override string ToString() => refvalue?.ToString() ?? "null";
}

/// <summary>An object that goes back to a pool and is handed out again: its id tells one use from the next.</summary>
public interface IRefable
{
    /// <summary>Above 0 while taken from a pool, 0 inside it, -1 for an object that never was in one.</summary>
    ID64 GetRefID();
}

public static class HandleRefExtensions
{
    /// <summary>A handle on the present use of the object; empty for an object that lies in its pool.</summary>
    public static HandleRef<T> MakeRef<T>(this T? obj) where T : class, IRefable
    {
        if (obj is null) return HandleRef<T>.Null;
        ID64 id = obj.GetRefID();
        return id == ID64.Zero ? HandleRef<T>.Null : new HandleRef<T>(id, obj);
    }

    public static HandleRef<T> makeref<T>(this T? obj) where T : class, IRefable => obj.MakeRef();

    public static HandleRef<IRefable> toref<T>(this T? obj) where T : class, IRefable => MakeRef<IRefable>(obj);
}
