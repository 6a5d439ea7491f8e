using System;
using System.Collections.Generic;
using System.Globalization;
using System.Runtime.CompilerServices;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// A Lua function that managed code can call. An error in it is logged and never reaches the caller; the stack is after a call what
/// it was before.
/// </summary>
public sealed class LuaFunctor : LuaHandle
{
    /// <summary>What a signature declares; null without one.</summary>
    internal Type? _returnType;
    internal Type[]? _parameterTypes;

    /// <summary>
    /// Runs the action inside a script thread that waits, which waits on afterwards. False: that thread cannot take it.
    /// </summary>
    internal static Func<nint, Action, bool>? RunInThread;

    /// <summary>Holds nothing when there is no function at the index. With luaGC, the state disposes the handle at its end.</summary>
    public LuaFunctor(nint L, int index, bool luaGC, string? debugName) : base(L)
    {
        if (L != 0 && lua_isfunction(L, index)) Bind(index, luaGC);
    }

    public int functionId => _ref;

    public static implicit operator bool(LuaFunctor? functor) => functor is { IsBound: true };

    /// <summary>Pushes the function, or nil where there is none; without a state nothing.</summary>
    public bool PushToStack()
    {
        if (L == 0) return false;
        Push(_L);
        return lua_isfunction(_L, -1);
    }

    /// <summary>Gives up the function.</summary>
    public void Reset()
    {
        (_returnType, _parameterTypes) = (null, null);
        Release();
    }

    protected override void Dispose(bool disposing) => Reset();

    /// <summary>
    /// The function that a text like "int Tool.Add( int a, int b )" names, with the types that it declares. "local.Add" is looked for
    /// in the table on top of the stack and "-2.Add" in the one at that index. Holds nothing when there is no such function or type.
    /// </summary>
    public LuaFunctor(nint L, string signature, bool luaGC, TypeHelper? typeHelper, string? debugName) : base(L)
    {
        if (L == 0) return;
        int top = lua_gettop(L);
        try
        {
            if (Declare(signature, typeHelper ?? TypeHelper.sharedInstance, out string path) && PushFunction(path)) Bind(-1, luaGC);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    bool Declare(string signature, TypeHelper types, out string path)
    {
        if (!types.ParseMethodSignature(signature, out string result, out path, out _, out List<string>? arguments)) return false;
        _returnType = result == "" ? typeof(void) : types.FindType(result);
        if (_returnType == null) return false;
        if (arguments == null) return true;
        _parameterTypes = new Type[arguments.Count];
        for (int i = 0; i < arguments.Count; i++)
        {
            if (types.FindType(arguments[i]) is not { } type) return false;
            _parameterTypes[i] = type;
        }
        return true;
    }

    bool PushFunction(string path)
    {
        string name = TypeHelper.RemoveNamespace(path, out List<string>? tables);
        PushTable(tables);
        if (!lua_istable(_L, -1)) return false;
        lua_getfield(_L, -1, name);
        return lua_isfunction(_L, -1);
    }

    void PushTable(List<string>? path)
    {
        if (path == null) lua_pushglobaltable(_L);
        else if (path.Count == 1 && TryParseIndex(path[0], out int index))
        {
            if (index != 0 && Math.Abs((long)index) <= lua_gettop(_L)) lua_pushvalue(_L, index);
            else lua_pushnil(_L);
        }
        else
        {
            lua_getglobal(_L, path[0]);
            for (int i = 1; i < path.Count && lua_istable(_L, -1); i++) lua_getfield(_L, -1, path[i]);
        }
    }

    static bool TryParseIndex(string text, out int index)
    {
        index = -1;
        return text == "local" || int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out index);
    }

    bool IsInWaitingThread => IsOnOwnThread && IsBound && RunInThread != null && lua_status(_L) == LUA_YIELD;

    /// <summary>One call: the function lies above the message handler, and the arguments go on top.</summary>
    ref struct Call : IDisposable
    {
        readonly LuaFunctor? _functor;
        readonly int _results;
        /// <summary>The height of the stack to go back to; negative when there is nothing to do.</summary>
        int _top = -1;

        internal Call(LuaFunctor functor, bool wantsResult, int arguments)
        {
            if (!functor.IsBound) return;
            // A thread that waits or has failed cannot run anything.
            L = functor.IsOnOwnThread && lua_status(functor._L) != LUA_OK ? functor.MainThread : functor._L;
            _top = BeginCall(L, functor._ref, arguments);
            if (_top < 0) L = 0;
            else (_functor = functor).BeginUse();
            _results = wantsResult && functor._returnType is { } type && type != typeof(void) ? 1 : 0;
        }

        /// <summary>0: there is no function.</summary>
        internal nint L { get; }

        internal readonly bool HasResult => _results != 0;

        internal int Run(int arguments)
        {
            int status = EndCall(L, _top, arguments, _results);
            if (status == LUA_OK && _results == 0) _top = -1;
            return status;
        }

        internal T? Run<T>(int arguments) => Run(arguments) == LUA_OK && HasResult ? LuaTinker.Pop<T>(L) : default;

        public readonly void Dispose()
        {
            if (_top >= 0) lua_settop(L, _top);
            _functor?.EndUse(L);
        }
    }

    /// <summary>Whether the library can make the whole call in one step: scripts of components are called like that in every frame.</summary>
    bool TakesNumbersAtOnce => !IsOnOwnThread && _parameterTypes == null && IsBound;

    public void Invoke()
    {
        if (TakesNumbersAtOnce)
        {
            CallWithNumbers(_L, _ref, 0, 0, 0);
            return;
        }
        if (IsInWaitingThread && RunInThread!(_L, Invoke)) return;
        using var call = new Call(this, false, 0);
        if (call.L != 0) call.Run(0);
    }

    /// <summary>
    /// Missing arguments are nil. With a signature, an argument of another type than the declared one is logged and nothing is called;
    /// the result is that of the declared type, its default after an error.
    /// </summary>
    public object? Invoke(object?[]? args)
    {
        if (IsInWaitingThread && InvokeInThread(args, out object? result)) return result;
        int count = _parameterTypes?.Length ?? args?.Length ?? 0;
        using var call = new Call(this, true, count);
        if (call.L == 0) return null;
        for (int i = 0; i < count; i++)
        {
            object? argument = i < args?.Length ? args[i] : null;
            if (argument != null && _parameterTypes != null && argument.GetType() != _parameterTypes[i])
            {
                LuaTinker.LogError("Parameter type missmatch!");
                return null;
            }
            LuaTinker.PushObject(call.L, argument);
        }
        bool succeeded = call.Run(count) == LUA_OK;
        if (!call.HasResult) return null;
        if (succeeded) return LuaTinker.ReadObjectAsType(call.L, _returnType!, -1);
        return _returnType!.IsValueType ? Activator.CreateInstance(_returnType) : null;
    }

    bool InvokeInThread(object?[]? args, out object? result)
    {
        object? value = null;
        bool ran = RunInThread!(_L, () => value = Invoke(args));
        result = value;
        return ran;
    }

    /// <summary>
    /// Pushes an argument by its static type; one of a general class by its own type, so that a number or text in it arrives as such.
    /// </summary>
    internal static class _GPush<T>
    {
        internal static void Invoke(nint L, T value)
        {
            // Known when this is compiled: the values that most functions get are pushed without a delegate.
            if (typeof(T) == typeof(int)) LuaDLL.lua_pushinteger(L, Unsafe.As<T, int>(ref value));
            else if (typeof(T) == typeof(float)) LuaDLL.lua_pushnumber(L, Unsafe.As<T, float>(ref value));
            else if (typeof(T) == typeof(double)) LuaDLL.lua_pushnumber(L, Unsafe.As<T, double>(ref value));
            else if (typeof(T) == typeof(bool)) LuaDLL.lua_pushboolean(L, Unsafe.As<T, bool>(ref value));
            else if (LuaTinker.GPush<T>._invoke is { } push) push(L, value);
            else LuaTinker.PushValue(L, value);
        }
    }

    // Without a declared result type there is no result: RInvoke gives the default.

    public void Invoke<T>(T arg)
    {
        if (IsNumber<T>() && TakesNumbersAtOnce)
        {
            if (LuaDLL.CallWithNumbers(_L, _ref, 1, ToNumber(arg), 0) >= LuaDLL.LUA_ERRRUN) LogFailure(arg);
            return;
        }
        if (IsInWaitingThread && RunInThread!(_L, Later(this, arg))) return;
        using var call = new Call(this, false, 1);
        if (call.L == 0 || !Accepts(arg)) return;
        _GPush<T>.Invoke(call.L, arg);
        if (call.Run(1) >= LuaDLL.LUA_ERRRUN) LogFailure(arg);

        static Action Later(LuaFunctor functor, T arg) => () => functor.Invoke(arg);
        static void LogFailure(T arg) => LuaTinker.LogError("LuaFunctor.Call<{0}>( {1} ) failed!", typeof(T).Name, arg);
    }

    public void Invoke<T1, T2>(T1 arg1, T2 arg2)
    {
        if (IsNumber<T1>() && IsNumber<T2>() && TakesNumbersAtOnce)
        {
            if (LuaDLL.CallWithNumbers(_L, _ref, 2, ToNumber(arg1), ToNumber(arg2)) >= LuaDLL.LUA_ERRRUN) LogFailure(arg1, arg2);
            return;
        }
        if (IsInWaitingThread && RunInThread!(_L, Later(this, arg1, arg2))) return;
        using var call = new Call(this, false, 2);
        if (call.L == 0 || !Accepts(0, 1, typeof(T1)) || !Accepts(1, 2, typeof(T2))) return;
        _GPush<T1>.Invoke(call.L, arg1);
        _GPush<T2>.Invoke(call.L, arg2);
        if (call.Run(2) >= LuaDLL.LUA_ERRRUN) LogFailure(arg1, arg2);

        static Action Later(LuaFunctor functor, T1 arg1, T2 arg2) => () => functor.Invoke(arg1, arg2);
        static void LogFailure(T1 arg1, T2 arg2) =>
            LuaTinker.LogError("LuaFunctor.Call<{0}, {1}>( {2}, {3} ) failed!", typeof(T1).Name, typeof(T2).Name, arg1, arg2);
    }

    public void Invoke<T1, T2, T3>(T1 arg1, T2 arg2, T3 arg3)
    {
        if (IsInWaitingThread && RunInThread!(_L, Later(this, arg1, arg2, arg3))) return;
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

    // The compiler settles these two for each type, so that no test is left at run time.
    static bool IsNumber<T>() => typeof(T) == typeof(int) || typeof(T) == typeof(float) || typeof(T) == typeof(double);

    static double ToNumber<T>(T value) =>
        typeof(T) == typeof(int) ? Unsafe.As<T, int>(ref value) : typeof(T) == typeof(float) ? Unsafe.As<T, float>(ref value) : Unsafe.As<T, double>(ref value);

    bool ResultInThread<TRet>(Func<LuaFunctor, TRet?> invoke, out TRet? result)
    {
        TRet? value = default;
        bool ran = RunInThread!(_L, () => value = invoke(this));
        result = value;
        return ran;
    }

    /// <summary>A single argument counts as what it is, so null cannot be one where a type is declared.</summary>
    bool Accepts<T>(T arg) => _parameterTypes == null || AcceptsAsItIs(arg);

    bool AcceptsAsItIs<T>(T arg)
    {
        ArgumentNullException.ThrowIfNull(arg);
        return Check(0, 0, arg.GetType(), typeof(T));
    }

    /// <summary>The number is what the message calls the parameter.</summary>
    bool Accepts(int parameter, int number, Type type) => _parameterTypes == null || Check(parameter, number, type);

    bool Check(int parameter, int number, Type type, Type? named = null)
    {
        if (parameter >= _parameterTypes!.Length || _parameterTypes[parameter] == type) return true;
        LuaTinker.LogError("Parameter {0} type[{1}] missmatch with arg[{2}]!", number, _parameterTypes[parameter].Name, (named ?? type).Name);
        return false;
    }
}
