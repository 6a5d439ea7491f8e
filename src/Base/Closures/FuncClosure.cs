using System;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>A <see cref="Closure"/> with a result. One made from an action gives the default result.</summary>
public partial struct FuncClosure<TResult>
{
    Closure _closure;
    /// <summary>Reads the bound values by their types and calls the function. Made once for all closures with these types.</summary>
    Func_ByRef<Closure, SValue>? _wrapper;

    public static ref FuncClosure<TResult> Init(ref FuncClosure<TResult> closure, Func<TResult>? func)
    {
        closure.Begin(func, static (ref Closure e) => e.SRInvoke<TResult>());
        return ref closure;
    }

    [Overloads(4)]
    public static ref FuncClosure<TResult> Init<T1>(ref FuncClosure<TResult> closure, Func<T1, TResult>? func, T1 arg1)
    {
        closure.Begin(func, static (ref Closure e) => e.SRInvoke<T1, TResult>());
        closure._closure.Hold(arg1);
        return ref closure;
    }

    public static ref FuncClosure<TResult> Init(ref FuncClosure<TResult> closure, Action? func)
    {
        closure.Begin(func, static (ref Closure e) =>
        {
            e.Invoke();
            return default;
        });
        return ref closure;
    }

    [Overloads(4)]
    public static ref FuncClosure<TResult> Init<T1>(ref FuncClosure<TResult> closure, Action<T1>? func, T1 arg1)
    {
        closure.Begin(func, static (ref Closure e) =>
        {
            e.Invoke<T1>();
            return default;
        });
        closure._closure.Hold(arg1);
        return ref closure;
    }

    void Begin(Delegate? func, Func_ByRef<Closure, SValue> wrapper)
    {
        this = default;
        _wrapper = wrapper;
        _closure._delegate = func;
    }

    /// <summary>The default result when the closure is empty.</summary>
    public readonly TResult? Invoke()
    {
        if (_wrapper == null) return default;
        // To read a value can clear its reference to an object that is back in its pool: that must happen in the copy only.
        Closure copy = _closure;
        return _wrapper(ref copy).Read<TResult>();
    }

    public readonly void VInvoke()
    {
        Closure copy = _closure;
        _wrapper?.Invoke(ref copy);
    }

    public void Reset() => this = default;
}
