using System;

namespace Morvek.Base;

/// <summary>
/// A callback that carries the state of one request. Its delegate is made once and outlives <see cref="Dispose"/>, so an
/// object that comes from a pool is handed out again without allocating.
/// </summary>
public abstract class TActionWrapper<T1, T2> : IDisposable
{
    Action<T1, T2>? _function;

    public Action<T1, T2> function => _function ??= Invoke;

    public void Invoke(T1 arg1, T2 arg2) => OnInvoke(arg1, arg2);

    public void Dispose() => OnDispose();

    protected abstract void OnInvoke(T1 arg1, T2 arg2);

    protected abstract void OnDispose();
}

/// <inheritdoc cref="TActionWrapper{T1,T2}"/>
public abstract class TActionWrapper<T1, T2, T3> : IDisposable
{
    Action<T1, T2, T3>? _function;

    public Action<T1, T2, T3> function => _function ??= Invoke;

    public void Invoke(T1 arg1, T2 arg2, T3 arg3) => OnInvoke(arg1, arg2, arg3);

    public void Dispose() => OnDispose();

    protected abstract void OnInvoke(T1 arg1, T2 arg2, T3 arg3);

    protected abstract void OnDispose();
}
