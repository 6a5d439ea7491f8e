namespace Morvek.Base;

// Nothing fills these two so far: their owners keep, copy, call and reset empty ones.

/// <summary>A <see cref="Closure"/> without a result.</summary>
public struct ActionClosure
{
    public static readonly ActionClosure Empty;

    Closure _closure;
    Action_ByRef<Closure>? _wrapper;

    public static implicit operator bool(in ActionClosure exists) => exists._wrapper != null && exists._closure;

    public readonly void Invoke()
    {
        Closure copy = _closure;
        _wrapper?.Invoke(ref copy);
    }

    public void Reset() => this = default;
}

/// <summary>A <see cref="Closure"/> without a result, whose caller gives the first argument.</summary>
public struct ActionClosure<A>
{
    public static readonly ActionClosure<A> Empty;

    internal Closure _closure;
    internal Action_ByRef<A, Closure>? _wrapper;

    public static implicit operator bool(in ActionClosure<A> exists) => exists._wrapper != null && exists._closure;

    public readonly void Invoke(A arg)
    {
        Closure copy = _closure;
        _wrapper?.Invoke(ref arg, ref copy);
    }

    public void Reset() => this = default;
}
