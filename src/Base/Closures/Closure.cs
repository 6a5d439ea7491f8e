using System;
using System.Diagnostics.CodeAnalysis;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>
/// A function and up to four values to call it with later. The function captures nothing, so it is made once, and the values lie
/// in the closure: binding and calling allocate nothing.
/// </summary>
public partial struct Closure
{
    public SValue _0, _1, _2, _3;
    public Delegate? _delegate;

    // The generated overloads name the values like this.
    [UnscopedRef] ref SValue arg1 => ref _0;
    [UnscopedRef] ref SValue arg2 => ref _1;
    [UnscopedRef] ref SValue arg3 => ref _2;
    [UnscopedRef] ref SValue arg4 => ref _3;

    // Each value is written where it stays: a closure is large, and copying it would take longer than all the rest.
    internal void Hold<T0>(T0 ctx0) => _0.Write(ctx0);

    internal void Hold<T0, T1>(T0 ctx0, T1 ctx1)
    {
        Hold(ctx0);
        _1.Write(ctx1);
    }

    internal void Hold<T0, T1, T2>(T0 ctx0, T1 ctx1, T2 ctx2)
    {
        Hold(ctx0, ctx1);
        _2.Write(ctx2);
    }

    internal void Hold<T0, T1, T2, T3>(T0 ctx0, T1 ctx1, T2 ctx2, T3 ctx3)
    {
        Hold(ctx0, ctx1, ctx2);
        _3.Write(ctx3);
    }

    public static implicit operator bool(in Closure exists) => exists._delegate != null;

    /// <summary>Lets go of everything; what the values refer to stays as it is.</summary>
    public void Reset() => this = default;

    public T? ctx_0<T>() => _0.Read<T>();
    public T? ctx_1<T>() => _1.Read<T>();
    public T? ctx_2<T>() => _2.Read<T>();
    public T? ctx_3<T>() => _3.Read<T>();

    readonly T Target<T>() where T : Delegate => _delegate as T ??
        throw new NullReferenceException(
            _delegate == null ? "The closure has no function" : $"The closure holds a {_delegate.GetType()}, called as a {typeof(T)}");

    public readonly void Invoke() => Target<Action>()();
    [Overloads(4)]
    public void Invoke<T1>() => Target<Action<T1>>()(arg1.Read<T1>()!);

    public readonly void Invoke<A>(A arg) => Target<Action<A>>()(arg);
    [Overloads(4)]
    public void Invoke<A, T1>(A arg) => Target<Action<A, T1>>()(arg, arg1.Read<T1>()!);

    public readonly TResult RInvoke<TResult>() => Target<Func<TResult>>()();
    [Overloads(4)]
    public TResult RInvoke<T1, TResult>() => Target<Func<T1, TResult>>()(arg1.Read<T1>()!);

    public readonly TResult RInvoke<A, TResult>(A arg) => Target<Func<A, TResult>>()(arg);
    [Overloads(4)]
    public TResult RInvoke<A, T1, TResult>(A arg) => Target<Func<A, T1, TResult>>()(arg, arg1.Read<T1>()!);

    public readonly SValue SRInvoke<TResult>() => Result(RInvoke<TResult>());
    [Overloads(4)]
    public SValue SRInvoke<T1, TResult>() => Result(RInvoke<T1, TResult>());

    public readonly SValue SRInvoke<A, TResult>(A arg) => Result(RInvoke<A, TResult>(arg));
    [Overloads(4)]
    public SValue SRInvoke<A, T1, TResult>(A arg) => Result(RInvoke<A, T1, TResult>(arg));

    static SValue Result<T>(T value)
    {
        SValue result = default;
        result.Write(value);
        return result;
    }
}
