using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaFunctor
{
    /// <summary>
    /// Runs the action inside a script thread that waits, which waits on afterwards. False: that thread cannot take it.
    /// </summary>
    internal static Func<nint, Action, bool>? RunInThread;

    bool IsInWaitingThread => IsBound && RunInThread != null && lua_status(m_L) == LUA_YIELD;

    /// <summary>One call: the function lies above the message handler, and the arguments go on top.</summary>
    readonly ref struct Call : IDisposable
    {
        readonly int _top;
        readonly int _results;

        internal Call(LuaFunctor functor, bool wantsResult, int arguments)
        {
            if (!functor.IsBound) return;
            // A thread that waits or has failed cannot run anything.
            L = lua_status(functor.m_L) == LUA_OK ? functor.m_L : functor.MainThread;
            _top = lua_gettop(L);
            _results = wantsResult && functor.m_returnType is { } type && type != typeof(void) ? 1 : 0;
            lua_checkstack(L, arguments + 4);
            lua_pushcfunction(L, LuaTinker.ReportRunTimeError);
            lua_rawgeti(L, LUA_REGISTRYINDEX, functor.m_ref);
            if (lua_isfunction(L, -1)) return;
            lua_settop(L, _top);   // a script has taken it from the registry
            L = 0;
        }

        /// <summary>0: there is no function.</summary>
        internal nint L { get; }

        internal bool HasResult => _results != 0;

        internal int Run(int arguments) => lua_pcall(L, arguments, _results, _top + 1);

        internal T? Run<T>(int arguments) => Run(arguments) == LUA_OK && HasResult ? LuaTinker.Pop<T>(L) : default;

        public void Dispose()
        {
            if (L != 0) lua_settop(L, _top);
        }
    }

    public void Invoke()
    {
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
}
