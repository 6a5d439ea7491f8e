/*
 * Binds an action and up to four values in a struct so that it can be called later, either with
 * nothing more or with a first argument from the caller. Create stores the delegate, a static
 * wrapper that knows the value types, and then the values. Invoke hands a copy of the closure to
 * the wrapper, which reads the values back by type and calls the delegate. A default struct has no
 * wrapper, so invoking it does nothing.
 */
using System;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>A <see cref="Closure"/> without a result.</summary>
public partial struct ActionClosure
{
    public static readonly ActionClosure Empty;

    Closure _closure;
    /// <summary>Reads the bound values by their types and calls the function. Made once for all closures with these types.</summary>
    Action_ByRef<Closure>? _wrapper;

    /// <summary>
    /// Create(null) still sets a wrapper, so both parts are tested. Such a closure is false here,
    /// and Invoke on it throws a NullReferenceException instead of doing nothing.
    /// </summary>
    public static implicit operator bool(in ActionClosure exists) => exists._wrapper != null && exists._closure;

    public static ActionClosure Create(Action? action)
    {
        ActionClosure made = default;
        made.Begin(action, static (ref e) => e.Invoke());
        return made;
    }

    [Overloads(4)]
    public static ActionClosure Create<T1>(Action<T1>? action, T1 arg1)
    {
        ActionClosure made = default;
        made.Begin(action, static (ref e) => e.Invoke<T1>());
        made._closure.Hold(arg1);
        return made;
    }

    void Begin(Delegate? action, Action_ByRef<Closure> wrapper) => (_wrapper, _closure._delegate) = (wrapper, action);

    public readonly void Invoke()
    {
        // Reading a bound value can change it, so the wrapper gets a copy and this closure can be
        // invoked again.
        Closure copy = _closure;
        _wrapper?.Invoke(ref copy);
    }

    public void Reset() => this = default;
}

/// <summary>A <see cref="Closure"/> without a result, whose caller gives the first argument.</summary>
public partial struct ActionClosure<A>
{
    public static readonly ActionClosure<A> Empty;

    internal Closure _closure;
    internal Action_ByRef<A, Closure>? _wrapper;

    public static implicit operator bool(in ActionClosure<A> exists) => exists._wrapper != null && exists._closure;

    public static ActionClosure<A> Create(Action<A>? action)
    {
        ActionClosure<A> made = default;
        made.Begin(action, static (ref arg, ref e) => e.Invoke(arg));
        return made;
    }

    [Overloads(4)]
    public static ActionClosure<A> Create<T1>(Action<A, T1>? action, T1 arg1)
    {
        ActionClosure<A> made = default;
        // The type arguments must match the delegate's exact type, because Closure casts it to
        // Action<A, T1> before the call.
        made.Begin(action, static (ref arg, ref e) => e.Invoke<A, T1>(arg));
        made._closure.Hold(arg1);
        return made;
    }

    void Begin(Delegate? action, Action_ByRef<A, Closure> wrapper) => (_wrapper, _closure._delegate) = (wrapper, action);

    public readonly void Invoke(A arg)
    {
        Closure copy = _closure;
        _wrapper?.Invoke(ref arg, ref copy);
    }

    public void Reset() => this = default;
}
