using System.Collections.Generic;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    /// <summary>One script on a Lua thread of its own.</summary>
    public sealed partial class LuaThread
    {
        static int idGen;

        int id;
        internal LuaContext ctx;
        internal LuaThreadBank? bank;
        nint self;
        int stateRef = LUA_NOREF, localMethodsRef = LUA_NOREF;
        int waitFrame, waitTime, runTime, exitCode;
        bool exit, exitCallDone;
        internal EnvType envType = EnvType.Default;
        string sourceFile = "", sourceCode = "";
        Dictionary<string, object>? tls;

        LuaThread(LuaContext owner) => ctx = owner;

        /// <summary>0 when the thread has ended.</summary>
        public int threadId => id;
        public bool wantExit => exit;
        public nint handle => self;
        public int luaStateRef { get => stateRef; set => stateRef = value; }
        /// <summary>What the script ended with.</summary>
        public int ExitCode => exitCode;

        public string GetSourceFileName() => sourceFile;
        public void SetSourceFileName(string name) => sourceFile = name.Replace('\\', '/');
        public void SetEnvType(EnvType type) => envType = type;

        public void StoreSourceCode(string source)
        {
            if (sourceFile == "" && sourceCode == "") sourceCode = source;
        }

        public bool TlsSetValue(string name, object value)
        {
            (tls ??= [])[name] = value;
            return true;
        }

        public object? TlsGetValue(string name) => tls?.GetValueOrDefault(name);

        public static int GenId() => ++idGen;

        /// <summary>An id below 1 asks for a new one.</summary>
        public static LuaThread? CreateThread(LuaContext ctx, int threadId)
        {
            nint main = ctx.mainThread;
            if (main == 0 || !lua_checkstack(main, 1)) return null;
            var thread = new LuaThread(ctx) { id = threadId >= 1 ? threadId : GenId() };
            thread.self = lua_newthread(main);
            ctx.RegisterThread(thread.self, thread);
            thread.stateRef = luaL_ref(main, LUA_REGISTRYINDEX);
            return thread;
        }

        /// <summary>A thread that waits or whose wait is over takes part in the frame; one that has nothing more to do ends.</summary>
        public void Internal_Run(int timeMS)
        {
            if (stateRef == LUA_NOREF) return;
            if (!exit && waitFrame >= 1) waitFrame--;
            else if (!exit && waitTime >= 1) waitTime -= timeMS;
            else if (exit || lua_status(self) != LUA_YIELD) Destroy();
            else Step();
            runTime += timeMS;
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
        internal unsafe int Resume(int arguments)
        {
            nint thread = self;
            using var atWork = new AtWork(this);
            int status = ResumeScript(thread, ctx.mainThread, arguments, out ScriptWait wait, _takesCalls && continueAction != null ? &CallAction : null);
            if (stateRef == LUA_NOREF) return status;
            if (status == LUA_YIELD)
            {
                // Added to what is left of the last wait, so that no time is lost between two.
                waitFrame += wait.Frames;
                waitTime += wait.Milliseconds;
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
            if (self == 0 || stateRef == LUA_NOREF) return;
            exit = true;
            DoExitCall();
            if (self == 0) return;   // an exit function has closed it
            luaL_unref(ctx.mainThread, LUA_REGISTRYINDEX, localMethodsRef);
            ctx.ReleaseThread(self, stateRef);
            ctx.UnregisterThread(ref self);
            Forget();
        }

        /// <summary>The Lua thread is gone.</summary>
        internal void Forget()
        {
            exit = true;
            (self, stateRef, localMethodsRef) = (0, LUA_NOREF, LUA_NOREF);
            (id, waitFrame, waitTime, tls, continueAction) = (0, 0, 0, null, null);
        }
    }
}
