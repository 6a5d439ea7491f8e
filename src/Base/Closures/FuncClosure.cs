using System;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>A <see cref="Closure"/> with a result. One made from an action gives the default result.</summary>
public partial struct FuncClosure<TResult>
{
    Closure _closure;
    /// <summary>Knows the types of the context; made once for all closures of a signature.</summary>
    Func_ByRef<Closure, SValue>? _wrapper;

    public static ref FuncClosure<TResult> Init(ref FuncClosure<TResult> closure, Func<TResult>? func) =>
        ref Fill(ref closure, new Closure(func, []), static (ref Closure e) => e.SRInvoke<TResult>());

    [Overloads(4)]
    public static ref FuncClosure<TResult> Init<T1>(ref FuncClosure<TResult> closure, Func<T1, TResult>? func, T1 arg1) =>
        ref Fill(ref closure, new Closure(func, [SValue.Writer<T1>.invoke(arg1)]), static (ref Closure e) => e.SRInvoke<T1, TResult>());

    public static ref FuncClosure<TResult> Init(ref FuncClosure<TResult> closure, Action? func) =>
        ref Fill(ref closure, new Closure(func, []), static (ref Closure e) =>
        {
            e.Invoke();
            return default;
        });

    [Overloads(4)]
    public static ref FuncClosure<TResult> Init<T1>(ref FuncClosure<TResult> closure, Action<T1>? func, T1 arg1) =>
        ref Fill(ref closure, new Closure(func, [SValue.Writer<T1>.invoke(arg1)]), static (ref Closure e) =>
        {
            e.Invoke<T1>();
            return default;
        });

    static ref FuncClosure<TResult> Fill(ref FuncClosure<TResult> closure, scoped in Closure bound, Func_ByRef<Closure, SValue> wrapper)
    {
        closure._closure = bound;
        closure._wrapper = wrapper;
        return ref closure;
    }

    /// <summary>The default result when the closure is empty.</summary>
    public readonly TResult? Invoke()
    {
        if (_wrapper == null) return default;
        // A read may clear what it finds recycled: in the copy only.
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
