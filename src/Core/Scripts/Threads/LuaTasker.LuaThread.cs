using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    /// <summary>One script on a Lua thread of its own.</summary>
    public sealed unsafe class LuaThread
    {
        static readonly lua_KFunction s_goOn = static (_, _, _) => 0;

        static int s_idGen;

        /// <summary>The script that runs, also while one of its coroutines does.</summary>
        internal static LuaThread? Running { get; private set; }

        int _id;
        internal LuaContext ctx;
        internal LuaThreadBank? bank;
        nint _self;
        int _stateRef = LUA_NOREF, _localMethodsRef = LUA_NOREF;
        int _waitFrame, _waitTime, _runTime, _exitCode;
        bool _exit, _exitCallDone, _isStopped;
        internal EnvType envType = EnvType.Default;
        string _sourceFile = "", _sourceCode = "";

        /// <summary>What the script keeps here by name. Handles that were made for it end with it.</summary>
        Dictionary<string, (object Value, bool IsOwn)>? _tls;

        /// <summary>What managed code wants to run inside this thread while it waits.</summary>
        Action? _continueAction;

        /// <summary>Whether the thread waits in one of its own functions, not somewhere in Lua's coroutines.</summary>
        bool _takesCalls;

        LuaThread(LuaContext owner) => ctx = owner;

        /// <summary>0 when the thread has ended.</summary>
        public int threadId => _id;
        public bool wantExit => _exit;
        public nint handle => _self;
        public int luaStateRef { get => _stateRef; set => _stateRef = value; }
        /// <summary>Milliseconds since its start.</summary>
        internal int RunTime => _runTime;
        /// <summary>What the script ended with.</summary>
        public int ExitCode => _exitCode;

        public string GetSourceFileName() => _sourceFile;
        public void SetSourceFileName(string name) => _sourceFile = name.Replace('\\', '/');
        public void SetEnvType(EnvType type) => envType = type;

        public void StoreSourceCode(string source)
        {
            if (_sourceFile == "" && _sourceCode == "") _sourceCode = source;
        }

        public bool TlsSetValue(string name, object value)
        {
            Store(name, value, isOwn: false);
            return true;
        }

        /// <summary>Null takes away what is there.</summary>
        internal void Store(string name, object? value, bool isOwn)
        {
            if (_tls != null && _tls.Remove(name, out var former)) Release(former);
            if (value != null) (_tls ??= [])[name] = (value, isOwn);
        }

        static void Release((object Value, bool IsOwn) stored)
        {
            if (stored.IsOwn) (stored.Value as LuaHandle)?.Dispose();
        }

        public object? TlsGetValue(string name) => _tls?.GetValueOrDefault(name).Value;

        /// <summary>A number that no script has: callers choose some of them.</summary>
        public static int GenId()
        {
            do s_idGen++;
            while (LuaContext.HasThread(s_idGen));
            return s_idGen;
        }

        /// <summary>An id below 1 asks for a new one.</summary>
        public static LuaThread? CreateThread(LuaContext ctx, int threadId)
        {
            nint main = ctx.mainThread;
            if (main == 0 || !lua_checkstack(main, 1)) return null;
            var thread = new LuaThread(ctx) { _id = threadId >= 1 ? threadId : GenId() };
            thread._self = lua_newthread(main);
            ctx.RegisterThread(thread._self, thread);
            thread._stateRef = luaL_ref(main, LUA_REGISTRYINDEX);
            return thread;
        }

        /// <summary>A thread that waits or whose wait is over takes part in the frame; one that has nothing more to do ends.</summary>
        public void Internal_Run(int timeMS)
        {
            if (_stateRef == LUA_NOREF) return;
            if (!_exit && _waitFrame >= 1) _waitFrame--;
            else if (!_exit && _waitTime >= 1) _waitTime -= timeMS;
            else if (_exit || lua_status(_self) != LUA_YIELD) Destroy();
            else Step();
            _runTime += timeMS;
        }

        void Step()
        {
            LuaThread? previous = ctx.currentThread;
            ctx.currentThread = this;
            try
            {
                Resume(0);
            }
            finally
            {
                ctx.currentThread = previous;
            }
        }

        /// <summary>Runs the script until it waits again or ends. An error ends this script alone and is reported.</summary>
        internal int Resume(int arguments)
        {
            nint thread = _self;
            using var atWork = new AtWork(this);
            int status = ResumeScript(thread, ctx.mainThread, arguments, out ScriptWait wait, _takesCalls && _continueAction != null ? &CallAction : null);
            if (_stateRef == LUA_NOREF) return status;
            if (status == LUA_YIELD)
            {
                // Added to what is left of the last wait, so that no time is lost between two. One that should be over already takes none from the next.
                _waitFrame += Math.Max(0, wait.Frames);
                _waitTime += Math.Max(0, wait.Milliseconds);
                _takesCalls = wait.TakesCalls != 0;
                return status;
            }
            if (status != LUA_OK) LuaErrors.ReportThreadError(ctx.mainThread, thread);
            Destroy();
            return status;
        }

        /// <summary>Ends the thread, after what it wanted done at its exit.</summary>
        public ResultCode Close()
        {
            Destroy();
            return ResultCode.OK;
        }

        internal void Destroy()
        {
            if (_self == 0 || _stateRef == LUA_NOREF) return;
            _exit = true;
            DoExitCall();
            if (_self == 0) return;   // an exit function has closed it
            luaL_unref(ctx.mainThread, LUA_REGISTRYINDEX, _localMethodsRef);
            ctx.ReleaseThread(_self, _stateRef);
            ctx.UnregisterThread(ref _self);
            Forget();
        }

        /// <summary>The Lua thread is gone.</summary>
        internal void Forget()
        {
            _exit = true;
            if (_tls != null)
            {
                foreach (var stored in _tls.Values) Release(stored);
            }
            (_self, _stateRef, _localMethodsRef) = (0, LUA_NOREF, LUA_NOREF);
            (_id, _waitFrame, _waitTime, _tls, _continueAction) = (0, 0, 0, null, null);
        }

        // The functions that the script registers by name or for its end. They lie in a table of the thread.

        internal void PushLocalTable(nint L)
        {
            if (_localMethodsRef == LUA_NOREF)
            {
                lua_newtable(L);
                // A script that has ended keeps nothing. Its end, or another table, may have come from a finaliser that ran for this one.
                if (_self == 0) return;
                if (_localMethodsRef == LUA_NOREF) _localMethodsRef = luaL_ref(L, LUA_REGISTRYINDEX);
                else lua_pop(L, 1);
            }
            lua_rawgeti(L, LUA_REGISTRYINDEX, _localMethodsRef);
        }

        internal bool HasLocalTable => _localMethodsRef != LUA_NOREF;

        /// <summary>Adds the function at index 1.</summary>
        internal void AtExit(nint L)
        {
            PushLocalTable(L);
            luaL_getsubtable(L, -1, ATEXIT_CALL_LIST_NAME);
            lua_pushvalue(L, 1);
            lua_rawseti(L, -2, (int)lua_rawlen(L, -2) + 1);
            lua_pop(L, 2);
        }

        internal readonly ref struct AtWork : IDisposable
        {
            readonly LuaThread? _outer;

            internal AtWork(LuaThread thread) => (_outer, Running) = (Running, thread);

            public void Dispose() => Running = _outer;
        }

        /// <summary>
        /// Ends the script, which stops as soon as it would go on. Where Lua lets nothing wait, such as in a sort or before the function "main" has
        /// begun, that is an error at each instruction, so that nothing catches it.
        /// </summary>
        internal int Terminate(nint L)
        {
            _exit = true;
            if (lua_isnumber(L, 1)) _exitCode = lua_tointeger(L, 1);
            DoExitCall();
            _isStopped = true;
            if (_self != 0) SetStopped(_self, true);
            return lua_yieldk(L, 0, 0, s_goOn);
        }

        /// <summary>Whether this is no fault, but the way in which the script that runs is ended.</summary>
        internal static bool IsEnd(string error) => Running is { _isStopped: true } && error.Contains("attempt to yield ", StringComparison.Ordinal);

        /// <summary>
        /// Calls the exit functions once, the last one first. They run on a Lua thread made for them: that of the script may wait
        /// anywhere, or have failed.
        /// </summary>
        void DoExitCall()
        {
            if (_exitCallDone) return;
            _exitCallDone = true;
            if (_localMethodsRef == LUA_NOREF || ctx.mainThread is not (var main and not 0)) return;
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
            lua_pushcfunction(L, LuaErrors.ReportRunTimeError);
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

        // How managed code calls a function of a script that waits.

        public void SetContinueAction(Action? action) => _continueAction = action;

        static LuaThread() => LuaFunctor.RunInThread = RunInThread;

        [UnmanagedCallersOnly]
        static int CallAction(nint L)
        {
            try
            {
                LuaThread? thread = LuaContext.Lookup(L);
                Action? action = thread?._continueAction;
                thread?._continueAction = null;
                action?.Invoke();
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
            return 0;
        }

        static bool RunInThread(nint L, Action action)
        {
            if (LuaContext.Lookup(L) is not { _takesCalls: true, _exit: false } thread || lua_status(L) != LUA_YIELD) return false;
            thread._continueAction = action;
            thread.Resume(0);
            return true;
        }
    }
}
