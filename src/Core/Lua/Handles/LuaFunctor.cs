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
public sealed partial class LuaFunctor : LuaHandle
{
    /// <summary>What a signature declares; null without one.</summary>
    internal Type? m_returnType;
    internal Type[]? m_parametersType;

    /// <summary>Holds nothing when there is no function at the index. With luaGC, the state disposes the handle at its end.</summary>
    public LuaFunctor(nint L, int index, bool luaGC, string? debugName) : base(L)
    {
        if (L != 0 && lua_isfunction(L, index)) Bind(index, luaGC);
    }

    public int functionId => m_ref;

    public static implicit operator bool(LuaFunctor? functor) => functor is { IsBound: true };

    /// <summary>Pushes the function, or nil where there is none; without a state nothing.</summary>
    public bool PushToStack()
    {
        if (L == 0) return false;
        Push(m_L);
        return lua_isfunction(m_L, -1);
    }

    /// <summary>Gives up the function.</summary>
    public void Reset()
    {
        (m_returnType, m_parametersType) = (null, null);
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
        m_returnType = result == "" ? typeof(void) : types.FindType(result);
        if (m_returnType == null) return false;
        if (arguments == null) return true;
        m_parametersType = new Type[arguments.Count];
        for (int i = 0; i < arguments.Count; i++)
        {
            if (types.FindType(arguments[i]) is not { } type) return false;
            m_parametersType[i] = type;
        }
        return true;
    }

    bool PushFunction(string path)
    {
        string name = TypeHelper.RemoveNamespace(path, out List<string>? tables);
        PushTable(tables);
        if (!lua_istable(m_L, -1)) return false;
        lua_getfield(m_L, -1, name);
        return lua_isfunction(m_L, -1);
    }

    void PushTable(List<string>? path)
    {
        if (path == null) lua_pushglobaltable(m_L);
        else if (path.Count == 1 && TryParseIndex(path[0], out int index))
        {
            if (index != 0 && Math.Abs((long)index) <= lua_gettop(m_L)) lua_pushvalue(m_L, index);
            else lua_pushnil(m_L);
        }
        else
        {
            lua_getglobal(m_L, path[0]);
            for (int i = 1; i < path.Count && lua_istable(m_L, -1); i++) lua_getfield(m_L, -1, path[i]);
        }
    }

    static bool TryParseIndex(string text, out int index)
    {
        index = -1;
        return text == "local" || int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out index);
    }

    /// <summary>
    /// Runs the action inside a script thread that waits, which waits on afterwards. False: that thread cannot take it.
    /// </summary>
    internal static Func<nint, Action, bool>? RunInThread;

    bool IsInWaitingThread => IsOnOwnThread && IsBound && RunInThread != null && lua_status(m_L) == LUA_YIELD;

    /// <summary>One call: the function lies above the message handler, and the arguments go on top.</summary>
    ref struct Call : IDisposable
    {
        readonly int _results;
        /// <summary>The height of the stack to go back to; negative when there is nothing to do.</summary>
        int _top = -1;

        internal Call(LuaFunctor functor, bool wantsResult, int arguments)
        {
            if (!functor.IsBound) return;
            // A thread that waits or has failed cannot run anything.
            L = functor.IsOnOwnThread && lua_status(functor.m_L) != LUA_OK ? functor.MainThread : functor.m_L;
            _top = BeginCall(L, functor.m_ref, arguments);
            if (_top < 0) L = 0;
            _results = wantsResult && functor.m_returnType is { } type && type != typeof(void) ? 1 : 0;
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
        }
    }

    /// <summary>Whether the library can make the whole call in one step: scripts of components are called like that in every frame.</summary>
    bool TakesNumbersAtOnce => !IsOnOwnThread && m_parametersType == null && IsBound;

    public void Invoke()
    {
        if (TakesNumbersAtOnce)
        {
            CallWithNumbers(m_L, m_ref, 0, 0, 0);
            return;
        }
        if (IsInWaitingThread && RunInThread!(m_L, Invoke)) return;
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
        int count = m_parametersType?.Length ?? args?.Length ?? 0;
        using var call = new Call(this, true, count);
        if (call.L == 0) return null;
        for (int i = 0; i < count; i++)
        {
            object? argument = i < args?.Length ? args[i] : null;
            if (argument != null && m_parametersType != null && argument.GetType() != m_parametersType[i])
            {
                LuaTinker.LogError("Parameter type missmatch!");
                return null;
            }
            LuaTinker.PushObject(call.L, argument);
        }
        bool succeeded = call.Run(count) == LUA_OK;
        if (!call.HasResult) return null;
        if (succeeded) return LuaTinker.ReadObjectAsType(call.L, m_returnType!, -1);
        return m_returnType!.IsValueType ? Activator.CreateInstance(m_returnType) : null;
    }

    bool InvokeInThread(object?[]? args, out object? result)
    {
        object? value = null;
        bool ran = RunInThread!(m_L, () => value = Invoke(args));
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
}
