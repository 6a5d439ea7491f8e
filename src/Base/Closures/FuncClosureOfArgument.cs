/*
 * Binds a function or an action and up to four values, to be called later with a first argument
 * from the caller. Create fills a fresh struct through Init, while Init can also rebind an
 * existing one in place. Each overload pairs the delegate with a static wrapper that knows the
 * types and returns the result as an SValue, which Invoke reads as TResult and VInvoke drops.
 */
using System;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>A <see cref="Closure"/> with a result, whose caller gives the first argument. One made from an action gives the default result.</summary>
public partial struct FuncClosure<A, TResult>
{
    public static readonly FuncClosure<A, TResult> Empty;

    delegate SValue Wrapper(A arg, ref Closure closure);

    Closure _closure;
    /// <summary>Reads the bound values by their types and calls the function. Made once for all closures with these types.</summary>
    Wrapper? _wrapper;

    public static implicit operator bool(in FuncClosure<A, TResult> exists) => exists._wrapper != null && exists._closure;

    public static FuncClosure<A, TResult> Create(Func<A, TResult>? func)
    {
        FuncClosure<A, TResult> made = default;
        // Init returns a reference to the local; returning it by value copies the struct out.
        return Init(ref made, func);
    }

    [Overloads(4)]
    public static FuncClosure<A, TResult> Create<T1>(Func<A, T1, TResult>? func, T1 arg1)
    {
        FuncClosure<A, TResult> made = default;
        return Init(ref made, func, arg1);
    }

    public static FuncClosure<A, TResult> Create(Action<A>? func)
    {
        FuncClosure<A, TResult> made = default;
        return Init(ref made, func);
    }

    [Overloads(4)]
    public static FuncClosure<A, TResult> Create<T1>(Action<A, T1>? func, T1 arg1)
    {
        FuncClosure<A, TResult> made = default;
        return Init(ref made, func, arg1);
    }

    public static ref FuncClosure<A, TResult> Init(ref FuncClosure<A, TResult> closure, Func<A, TResult>? func)
    {
        closure.Begin(func, static (arg, ref e) => e.SRInvoke<A, TResult>(arg));
        return ref closure;
    }

    [Overloads(4)]
    public static ref FuncClosure<A, TResult> Init<T1>(ref FuncClosure<A, TResult> closure, Func<A, T1, TResult>? func, T1 arg1)
    {
        closure.Begin(func, static (arg, ref e) => e.SRInvoke<A, T1, TResult>(arg));
        // Only after Begin, which clears the whole closure and would wipe a value held earlier.
        closure._closure.Hold(arg1);
        return ref closure;
    }

    public static ref FuncClosure<A, TResult> Init(ref FuncClosure<A, TResult> closure, Action<A>? func)
    {
        closure.Begin(func, static (arg, ref e) =>
        {
            e.Invoke(arg);
            // An action has no result, so Invoke reads its TResult from an empty SValue.
            return default;
        });
        return ref closure;
    }

    [Overloads(4)]
    public static ref FuncClosure<A, TResult> Init<T1>(ref FuncClosure<A, TResult> closure, Action<A, T1>? func, T1 arg1)
    {
        closure.Begin(func, static (arg, ref e) =>
        {
            e.Invoke<A, T1>(arg);
            return default;
        });
        closure._closure.Hold(arg1);
        return ref closure;
    }

    void Begin(Delegate? func, Wrapper wrapper)
    {
        // Rebinding starts from nothing: a closure that held four values and now gets one keeps no
        // references to the other three.
        this = default;
        _wrapper = wrapper;
        _closure._delegate = func;
    }

    /// <summary>The default result when the closure is empty.</summary>
    public readonly TResult? Invoke(A arg)
    {
        // Only a missing wrapper gives the default. A closure made from a null function has a
        // wrapper and throws a NullReferenceException when called, so test it as a bool first.
        if (_wrapper == null) return default;
        Closure copy = _closure;
        return _wrapper(arg, ref copy).Read<TResult>();
    }

    public readonly void VInvoke(A arg)
    {
        Closure copy = _closure;
        _wrapper?.Invoke(arg, ref copy);
    }

    public void Reset() => this = default;
}
