using System;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>A <see cref="Closure"/> with a result, whose caller gives the first argument. One made from an action gives the default result.</summary>
public partial struct FuncClosure<A, TResult>
{
    public static readonly FuncClosure<A, TResult> Empty;

    delegate SValue Wrapper(A arg, ref Closure closure);

    Closure _closure;
    /// <summary>Knows the types of the context; made once for all closures of a signature.</summary>
    Wrapper? _wrapper;

    FuncClosure(in Closure bound, Wrapper wrapper) => (_closure, _wrapper) = (bound, wrapper);

    public static implicit operator bool(in FuncClosure<A, TResult> exists) => exists._wrapper != null && exists._closure;

    public static FuncClosure<A, TResult> Create(Func<A, TResult>? func) =>
        new(new Closure(func, []), static (arg, ref e) => e.SRInvoke<A, TResult>(arg));

    [Overloads(4)]
    public static FuncClosure<A, TResult> Create<T1>(Func<A, T1, TResult>? func, T1 arg1) =>
        new(new Closure(func, [SValue.Writer<T1>.invoke(arg1)]), static (arg, ref e) => e.SRInvoke<A, T1, TResult>(arg));

    public static FuncClosure<A, TResult> Create(Action<A>? func) =>
        new(new Closure(func, []), static (arg, ref e) =>
        {
            e.Invoke(arg);
            return default;
        });

    [Overloads(4)]
    public static FuncClosure<A, TResult> Create<T1>(Action<A, T1>? func, T1 arg1) =>
        new(new Closure(func, [SValue.Writer<T1>.invoke(arg1)]), static (arg, ref e) =>
        {
            e.Invoke<A, T1>(arg);
            return default;
        });

    public static ref FuncClosure<A, TResult> Init(ref FuncClosure<A, TResult> closure, Func<A, TResult>? func) => ref Fill(ref closure, Create(func));
    [Overloads(4)]
    public static ref FuncClosure<A, TResult> Init<T1>(ref FuncClosure<A, TResult> closure, Func<A, T1, TResult>? func, T1 arg1) => ref Fill(ref closure, Create(func, arg1));

    public static ref FuncClosure<A, TResult> Init(ref FuncClosure<A, TResult> closure, Action<A>? func) => ref Fill(ref closure, Create(func));
    [Overloads(4)]
    public static ref FuncClosure<A, TResult> Init<T1>(ref FuncClosure<A, TResult> closure, Action<A, T1>? func, T1 arg1) => ref Fill(ref closure, Create(func, arg1));

    static ref FuncClosure<A, TResult> Fill(ref FuncClosure<A, TResult> closure, scoped in FuncClosure<A, TResult> value)
    {
        closure = value;
        return ref closure;
    }

    /// <summary>The default result when the closure is empty.</summary>
    public readonly TResult? Invoke(A arg)
    {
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
