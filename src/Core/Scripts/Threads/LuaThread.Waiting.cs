/*
 * Lets host code run an action inside a script that is waiting. RunInThread, which the static
 * constructor hands to LuaFunctor, parks the action in continueAction and resumes the script.
 * Resume then passes CallAction along, which takes the action out and runs it.
 */
using System;
using System.Runtime.InteropServices;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    // How host code calls a function of a script that waits.
    unsafe partial class LuaThread
    {
        static readonly lua_KFunction CoContinueFunc_Empty = static (_, _, _) => 0;

        Action? continueAction;

        /// <summary>It waits in one of its own functions, not somewhere in Lua's coroutines.</summary>
        bool _takesCalls;

        public void SetContinueAction(Action? action) => continueAction = action;

        static LuaThread() => LuaFunctor.RunInThread = RunInThread;

        [UnmanagedCallersOnly]
        static int CallAction(nint L)
        {
            // An exception must not leave an UnmanagedCallersOnly method, so it ends in the log.
            try
            {
                LuaThread? thread = LuaContext.Lookup(L);
                Action? action = thread?.continueAction;
                // Cleared before the call, so that the action runs once and may itself set the
                // next one.
                thread?.continueAction = null;
                action?.Invoke();
            }
            catch (Exception e)
            {
                ULogFile.sharedInstance.LogException(e);
            }
            return 0;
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
