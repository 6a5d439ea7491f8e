using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaFunctor
{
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
}
