using System;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    // How a script waits, and how host code calls a function of a script that waits.
    partial class LuaThread
    {
        static readonly lua_KFunction CoContinueFunc = static (L, _, _) => LuaContext.Lookup(L) is { } thread ? thread.GoOn(L) : 0;
        static readonly lua_KFunction CoContinueFunc_Empty = static (_, _, _) => 0;

        Action? continueAction;

        /// <summary>It waits where <see cref="CoContinueFunc"/> goes on, not somewhere in Lua's own coroutines.</summary>
        bool _takesCalls;

        public void SetContinueAction(Action? action) => continueAction = action;

        static LuaThread() => LuaFunctor.RunInThread = RunInThread;

        /// <summary>The number is added to what is left of the last wait, so that no time is lost between two.</summary>
        internal static int Wait(nint L, bool frames)
        {
            if (LuaContext.Lookup(L) is not { } thread || thread.self != L) return lua_yieldk(L, 0, 0, CoContinueFunc_Empty);
            if (lua_isnumber(L, 1))
            {
                int amount = (int)lua_tonumber(L, 1);
                if (frames) thread.waitFrame += amount;
                else thread.waitTime += amount;
            }
            return thread.Yield(L);
        }

        int Yield(nint L)
        {
            _takesCalls = true;
            return lua_yieldk(L, 0, 0, CoContinueFunc);
        }

        int GoOn(nint L)
        {
            if (continueAction is not { } action) return 0;
            continueAction = null;
            try
            {
                action();
            }
            catch (Exception e)
            {
                ULogFile.sharedInstance.LogException(e);
            }
            return Yield(L);   // the script itself waits on
        }

        static bool RunInThread(nint L, Action action)
        {
            if (LuaContext.Lookup(L) is not { _takesCalls: true, exit: false } thread || lua_status(L) != LUA_YIELD) return false;
            thread.continueAction = action;
            thread.Resume(0);
            return true;
        }
    }
}
