/*
 * Calls the Lua function with up to three typed arguments, with Invoke for no result and RInvoke
 * for one. One or two numbers can go to the library in a single step when TakesNumbersAtOnce
 * holds. Otherwise, a function on a waiting thread is first offered to RunInThread, which runs the
 * same call again as an action; if it declines, the ordinary path follows. That path opens a Call,
 * checks the arguments against the declared types, pushes them in order and runs. Disposing the
 * Call restores the stack on early returns too.
 */
using System;
using System.Runtime.CompilerServices;

namespace NativeLua;

// Without a declared result type there is no result: RInvoke gives the default.
partial class LuaFunctor
{
    public void Invoke<T>(T arg)
    {
        // This path checks no types, which is right only because TakesNumbersAtOnce requires that
        // no parameter types are declared.
        if (IsNumber<T>() && TakesNumbersAtOnce)
        {
            // Codes below LUA_ERRRUN are success and yield, so only real errors are logged.
            if (LuaDLL.CallWithNumbers(m_L, m_ref, 1, ToNumber(arg), 0) >= LuaDLL.LUA_ERRRUN) LogFailure(arg);
            return;
        }
        if (IsInWaitingThread && RunInThread!(m_L, Later(this, arg))) return;
        using var call = new Call(this, false, 1);
        // Here the function already lies on the stack; leaving now relies on Dispose to take it
        // off.
        if (call.L == 0 || !Accepts(arg)) return;
        _GPush<T>.Invoke(call.L, arg);
        if (call.Run(1) >= LuaDLL.LUA_ERRRUN) LogFailure(arg);

        // The closure is made in a function of its own. A lambda written directly in Invoke would
        // capture its parameter and allocate at each call, even on the path for numbers.
        static Action Later(LuaFunctor functor, T arg) => () => functor.Invoke(arg);
        static void LogFailure(T arg) => LuaTinker.LogError("LuaFunctor.Call<{0}>( {1} ) failed!", typeof(T).Name, arg);
    }

    public void Invoke<T1, T2>(T1 arg1, T2 arg2)
    {
        if (IsNumber<T1>() && IsNumber<T2>() && TakesNumbersAtOnce)
        {
            if (LuaDLL.CallWithNumbers(m_L, m_ref, 2, ToNumber(arg1), ToNumber(arg2)) >= LuaDLL.LUA_ERRRUN) LogFailure(arg1, arg2);
            return;
        }
        if (IsInWaitingThread && RunInThread!(m_L, Later(this, arg1, arg2))) return;
        using var call = new Call(this, false, 2);
        if (call.L == 0 || !Accepts(0, 1, typeof(T1)) || !Accepts(1, 2, typeof(T2))) return;
        _GPush<T1>.Invoke(call.L, arg1);
        _GPush<T2>.Invoke(call.L, arg2);
        if (call.Run(2) >= LuaDLL.LUA_ERRRUN) LogFailure(arg1, arg2);

        static Action Later(LuaFunctor functor, T1 arg1, T2 arg2) => () => functor.Invoke(arg1, arg2);
        static void LogFailure(T1 arg1, T2 arg2) => LuaTinker.LogError("LuaFunctor.Call<{0}, {1}>( {2}, {3} ) failed!", typeof(T1).Name, typeof(T2).Name, arg1, arg2);
    }

    public void Invoke<T1, T2, T3>(T1 arg1, T2 arg2, T3 arg3)
    {
        // CallWithNumbers has room for two numbers, so three arguments take the ordinary path even
        // if all are numbers.
        if (IsInWaitingThread && RunInThread!(m_L, Later(this, arg1, arg2, arg3))) return;
        using var call = new Call(this, false, 3);
        if (call.L == 0 || !Accepts(0, 1, typeof(T1)) || !Accepts(1, 2, typeof(T2)) || !Accepts(2, 3, typeof(T3))) return;
        _GPush<T1>.Invoke(call.L, arg1);
        _GPush<T2>.Invoke(call.L, arg2);
        _GPush<T3>.Invoke(call.L, arg3);
        if (call.Run(3) < LuaDLL.LUA_ERRRUN) return;
        LuaTinker.LogError("LuaFunctor.Call<{0}, {1}, {2}>( {3}, {4}, {5} ) failed!",
            typeof(T1).Name, typeof(T2).Name, typeof(T3).Name, arg1, arg2, arg3);

        static Action Later(LuaFunctor functor, T1 arg1, T2 arg2, T3 arg3) => () => functor.Invoke(arg1, arg2, arg3);
    }

    /// <summary>
    /// Gives the default of TRet when there is no function or the run fails.
    /// </summary>
    public TRet? RInvoke<TRet>()
    {
        if (IsInWaitingThread && ResultInThread(static f => f.RInvoke<TRet>(), out TRet? result)) return result;
        using var call = new Call(this, true, 0);
        return call.L != 0 ? call.Run<TRet>(0) : default;
    }

    public TRet? RInvoke<TRet, T>(T arg)
    {
        if (IsInWaitingThread && ResultInThread(Later(arg), out TRet? result)) return result;
        using var call = new Call(this, true, 1);
        // A refused argument gives the default, which the caller cannot tell from a result of that
        // value.
        if (call.L == 0 || !Accepts(arg)) return default;
        _GPush<T>.Invoke(call.L, arg);
        return call.Run<TRet>(1);

        static Func<LuaFunctor, TRet?> Later(T arg) => f => f.RInvoke<TRet, T>(arg);
    }

    public TRet? RInvoke<TRet, T1, T2>(T1 arg1, T2 arg2)
    {
        if (IsInWaitingThread && ResultInThread(Later(arg1, arg2), out TRet? result)) return result;
        using var call = new Call(this, true, 2);
        if (call.L == 0 || !Accepts(0, 1, typeof(T1)) || !Accepts(1, 2, typeof(T2))) return default;
        _GPush<T1>.Invoke(call.L, arg1);
        _GPush<T2>.Invoke(call.L, arg2);
        return call.Run<TRet>(2);

        static Func<LuaFunctor, TRet?> Later(T1 arg1, T2 arg2) => f => f.RInvoke<TRet, T1, T2>(arg1, arg2);
    }

    /// <summary>Arguments of another type than declared are only reported here: the call is made.</summary>
    public TRet? RInvoke<TRet, T1, T2, T3>(T1 arg1, T2 arg2, T3 arg3)
    {
        if (IsInWaitingThread && ResultInThread(Later(arg1, arg2, arg3), out TRet? result)) return result;
        using var call = new Call(this, true, 3);
        if (call.L == 0) return default;
        Accepts(0, 1, typeof(T1));
        Accepts(1, 2, typeof(T2));
        Accepts(2, 3, typeof(T3));
        _GPush<T1>.Invoke(call.L, arg1);
        _GPush<T2>.Invoke(call.L, arg2);
        _GPush<T3>.Invoke(call.L, arg3);
        return call.Run<TRet>(3);

        static Func<LuaFunctor, TRet?> Later(T1 arg1, T2 arg2, T3 arg3) => f => f.RInvoke<TRet, T1, T2, T3>(arg1, arg2, arg3);
    }

    // Both are known when the caller is compiled.
    static bool IsNumber<T>() => typeof(T) == typeof(int) || typeof(T) == typeof(float) || typeof(T) == typeof(double);

    /// <summary>
    /// Call this only where IsNumber is true for T. The bits are reinterpreted, not converted, and
    /// the last branch takes any remaining type for a double.
    /// </summary>
    static double ToNumber<T>(T value) =>
        typeof(T) == typeof(int) ? Unsafe.As<T, int>(ref value) : typeof(T) == typeof(float) ? Unsafe.As<T, float>(ref value) : Unsafe.As<T, double>(ref value);

    bool ResultInThread<TRet>(Func<LuaFunctor, TRet?> invoke, out TRet? result)
    {
        // A lambda cannot capture an out parameter, so the result goes through a local. If the
        // thread declines, it stays the default and callers ignore it.
        TRet? value = default;
        bool ran = RunInThread!(m_L, () => value = invoke(this));
        result = value;
        return ran;
    }

    /// <summary>A single argument counts as what it is, so null cannot be one where a type is declared.</summary>
    bool Accepts<T>(T arg) => m_parametersType == null || AcceptsAsItIs(arg);

    /// <summary>
    /// The type at run time is compared: with int declared, an object holding 5 passes here. With
    /// two or three arguments the static type counts, so the same object is reported as a mismatch.
    /// </summary>
    bool AcceptsAsItIs<T>(T arg)
    {
        ArgumentNullException.ThrowIfNull(arg);
        return Check(0, 0, arg.GetType(), typeof(T));
    }

    /// <summary>The number is the parameter's in the message.</summary>
    bool Accepts(int parameter, int number, Type type) => m_parametersType == null || Check(parameter, number, type);

    bool Check(int parameter, int number, Type type, Type? named = null)
    {
        // Types must be identical; a derived class does not match. Arguments beyond the declared
        // ones pass unchecked: with one declared parameter, the second argument has index 1, which
        // is not below the length 1.
        if (parameter >= m_parametersType!.Length || m_parametersType[parameter] == type) return true;
        LuaTinker.LogError("Parameter {0} type[{1}] missmatch with arg[{2}]!", number, m_parametersType[parameter].Name, (named ?? type).Name);
        return false;
    }
}
