using System;

namespace Morvek.Base;

/// <summary>Spare instances of a class whose <see cref="IDisposable.Dispose"/> makes them ready for the next user. Main thread only.</summary>
public static class DisposableObjectPool<T> where T : class, IDisposable, new()
{
    /// <summary>For dynamic values that hold such an instance: gives it back when the value ends.</summary>
    public static readonly Action_ByRef<SValue> dtor = Free;

    static DisposableObjectPool()
    {
        SimplePool<T>.CreateInstance = static () => new T();
        SimplePool<T>.DtorFunc = static instance => instance.Dispose();
    }

    public static T Allocate() => SimplePool<T>.sharedInstance.Allocate();
    public static void Free(ref T? o) => SimplePool<T>.sharedInstance.Free(ref o);
    public static void Free(T? o) => SimplePool<T>.sharedInstance.Free(ref o);

    /// <summary>Gives back what the value holds, when that is a T, and empties the value.</summary>
    public static void Free(ref SValue value)
    {
        if (!value.HasValue) return;
        try
        {
            Free(value.Get<T>());
        }
        finally
        {
            value.Reset();
        }
    }
}
