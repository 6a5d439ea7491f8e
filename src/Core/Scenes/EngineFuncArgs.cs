/*
 * Carries the arguments of a listener and the result it writes into ret, with one class for each
 * count of arguments from zero to four. A static constructor in each gives SimplePool the delegate
 * that creates an instance and the one that empties it. Every closed generic type runs its own
 * static constructor, so the classes for string and int results are set up separately.
 */
using Morvek.Base;

namespace ZUVovadar;

// The arguments and the result of a listener. Pooled; they are empty when they come out of the pool.

public sealed class EngineFuncArgs<TReturn>
{
    public TReturn? ret;

    static EngineFuncArgs()
    {
        SimplePool<EngineFuncArgs<TReturn>>.CreateInstance = static () => new EngineFuncArgs<TReturn>();
        // Without this reset a listener that writes nothing would seem to return the result of the
        // previous use.
        SimplePool<EngineFuncArgs<TReturn>>.DtorFunc = static args => args.ret = default;
    }
}

public sealed class EngineFuncArgs<T, TReturn>
{
    public T? arg0;
    public TReturn? ret;

    static EngineFuncArgs()
    {
        SimplePool<EngineFuncArgs<T, TReturn>>.CreateInstance = static () => new EngineFuncArgs<T, TReturn>();
        SimplePool<EngineFuncArgs<T, TReturn>>.DtorFunc = static args => (args.arg0, args.ret) = (default, default);
    }
}

public sealed class EngineFuncArgs<T0, T1, TReturn>
{
    public T0? arg0;
    public T1? arg1;
    public TReturn? ret;

    static EngineFuncArgs()
    {
        SimplePool<EngineFuncArgs<T0, T1, TReturn>>.CreateInstance = static () => new EngineFuncArgs<T0, T1, TReturn>();
        SimplePool<EngineFuncArgs<T0, T1, TReturn>>.DtorFunc = static args => (args.arg0, args.arg1, args.ret) = (default, default, default);
    }
}

public sealed class EngineFuncArgs<T0, T1, T2, TReturn>
{
    public T0? arg0;
    public T1? arg1;
    public T2? arg2;
    public TReturn? ret;

    static EngineFuncArgs()
    {
        SimplePool<EngineFuncArgs<T0, T1, T2, TReturn>>.CreateInstance = static () => new EngineFuncArgs<T0, T1, T2, TReturn>();
        // A field added to the class has to be added to both tuples here, or its old value
        // survives into the next use.
        SimplePool<EngineFuncArgs<T0, T1, T2, TReturn>>.DtorFunc =
            static args => (args.arg0, args.arg1, args.arg2, args.ret) = (default, default, default, default);
    }
}

public sealed class EngineFuncArgs<T0, T1, T2, T3, TReturn>
{
    public T0? arg0;
    public T1? arg1;
    public T2? arg2;
    public T3? arg3;
    public TReturn? ret;

    static EngineFuncArgs()
    {
        SimplePool<EngineFuncArgs<T0, T1, T2, T3, TReturn>>.CreateInstance = static () => new EngineFuncArgs<T0, T1, T2, T3, TReturn>();
        SimplePool<EngineFuncArgs<T0, T1, T2, T3, TReturn>>.DtorFunc =
            static args => (args.arg0, args.arg1, args.arg2, args.arg3, args.ret) = (default, default, default, default, default);
    }
}
