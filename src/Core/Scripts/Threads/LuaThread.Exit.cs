using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    // The functions that a script registers by name or for its end. They lie in a table of the thread.
    partial class LuaThread
    {
        internal void PushLocalTable(nint L)
        {
            if (localMethodsRef == LUA_NOREF)
            {
                lua_newtable(L);
                localMethodsRef = luaL_ref(L, LUA_REGISTRYINDEX);
            }
            lua_rawgeti(L, LUA_REGISTRYINDEX, localMethodsRef);
        }

        internal bool HasLocalTable => localMethodsRef != LUA_NOREF;

        /// <summary>Adds the function at index 1.</summary>
        internal void AtExit(nint L)
        {
            PushLocalTable(L);
            luaL_getsubtable(L, -1, ATEXIT_CALL_LIST_NAME);
            lua_pushvalue(L, 1);
            lua_rawseti(L, -2, (int)lua_rawlen(L, -2) + 1);
            lua_pop(L, 2);
        }

        /// <summary>The script that runs, also while one of its coroutines does.</summary>
        static LuaThread? Running;

        internal readonly ref struct AtWork : IDisposable
        {
            readonly LuaThread? _outer;

            internal AtWork(LuaThread thread) => (_outer, Running) = (Running, thread);

            public void Dispose() => Running = _outer;
        }

        /// <summary>A coroutine ends its script as well: that stops when it gets the word back.</summary>
        internal int Terminate(nint L)
        {
            exit = true;
            if (lua_isnumber(L, 1)) exitCode = lua_tointeger(L, 1);
            DoExitCall();
            if (L != self && self != 0) StopScript(self);
            return lua_yieldk(L, 0, 0, CoContinueFunc_Empty);
        }

        /// <summary>
        /// Calls the exit functions once, the last one first. They run on a Lua thread made for them: that of the script may wait
        /// anywhere, or have failed.
        /// </summary>
        void DoExitCall()
        {
            if (exitCallDone) return;
            exitCallDone = true;
            if (localMethodsRef == LUA_NOREF || ctx.mainThread is not (var main and not 0)) return;
            int top = lua_gettop(main);
            lua_checkstack(main, 1);
            nint L = lua_newthread(main);
            ctx.RegisterThread(L, this);
            try
            {
                CallExitFunctions(L);
            }
            finally
            {
                ctx.UnregisterThread(ref L);
                lua_settop(main, top);
            }
        }

        void CallExitFunctions(nint L)
        {
            lua_pushcfunction(L, LuaTinker.ReportRunTimeError);
            PushLocalTable(L);
            lua_pushstring(L, ATEXIT_CALL_LIST_NAME);
            lua_rawget(L, 2);
            if (!lua_istable(L, 3)) return;
            for (int i = (int)lua_rawlen(L, 3); i > 0; i--)
            {
                lua_rawgeti(L, 3, i);
                if (lua_isfunction(L, -1)) lua_pcall(L, 0, 0, 1);
                lua_settop(L, 3);
            }
        }
    }
}
