using System;
using System.Collections.Generic;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    /// <summary>One Lua state with its scripts. Disposing it ends them and closes the state.</summary>
    public sealed class LuaContext : IDisposable
    {
        /// <summary>Every script thread of the process.</summary>
        static readonly Dictionary<nint, LuaThread> s_threads = [];

        /// <summary>States that were closed by one of their own scripts, which still has to return.</summary>
        static readonly List<nint> s_ended = [];

        /// <summary>
        /// Threads that ended while they ran, by their references in the registry. Those are kept until then: Lua does not see that a thread runs,
        /// and would collect it.
        /// </summary>
        readonly List<int> _endedThreads = [];

        internal nint mainThread;
        internal string name = "";
        /// <summary>Stepped by <see cref="Run"/>, in the order of their start.</summary>
        internal readonly List<LuaThread> children = [];
        internal LuaThread? currentThread;
        internal readonly List<PostRunInfo> postRunInfo = [];
        internal LuaTinker.Context? tinker;

        public nint GetMainThread() => mainThread;

        /// <summary>The script thread that runs on that Lua thread.</summary>
        public static LuaThread? Lookup(nint L) => s_threads.GetValueOrDefault(L);

        internal static bool HasThread(int threadId)
        {
            foreach ((_, LuaThread thread) in s_threads)
            {
                if (thread.threadId == threadId) return true;
            }
            return false;
        }

        public void RegisterThread(nint L, LuaThread thread)
        {
            if (!s_threads.TryAdd(L, thread))
            {
                LuaTinker.LogError("RegisterThread:There is ready a LuaThread");
                s_threads[L] = thread;
            }
        }

        public bool UnregisterThread(ref nint L)
        {
            bool known = s_threads.Remove(L);
            L = 0;
            return known;
        }

        public void Dispose()
        {
            if (mainThread == 0) return;
            nint L = mainThread;
            foreach (LuaThread thread in children.ToArray()) thread.Close();
            if (mainThread == 0) return;   // an exit function has disposed this
            children.Clear();
            postRunInfo.Clear();
            currentThread = null;
            tinker?.Close(L);
            mainThread = 0;
            s_ended.Add(L);
            CloseEnded();
            Forget();
        }

        internal void ReleaseThread(nint L, int reference)
        {
            var frame = new lua_Debug();
            if (lua_status(L) == LUA_OK && lua_getstack(L, 0, ref frame)) _endedThreads.Add(reference);
            else luaL_unref(mainThread, LUA_REGISTRYINDEX, reference);
        }

        /// <summary>Lets go of what has ended while it ran.</summary>
        internal void Tidy()
        {
            CloseEnded();
            if (_endedThreads.Count == 0 || IsCalledByLua) return;
            foreach (int reference in _endedThreads) luaL_unref(mainThread, LUA_REGISTRYINDEX, reference);
            _endedThreads.Clear();
        }

        static void CloseEnded()
        {
            if (s_ended.Count == 0 || IsCalledByLua) return;
            foreach (nint L in s_ended.ToArray())
            {
                s_ended.Remove(L);
                lua_close(L);
                using var magenta = UDebug.ChangeColor(ColorIndex.Magenta);
                UDebug.Print("lua state closed: 0x{0:x16}", L);
            }
        }

        /// <summary>The state is gone. Threads that a bank still holds are gone with it.</summary>
        void Forget()
        {
            mainThread = 0;
            tinker = null;
            foreach ((nint L, LuaThread thread) in s_threads)
            {
                if (thread.ctx != this) continue;
                s_threads.Remove(L);
                thread.Forget();
            }
            if (s_defaultContext == this) s_defaultContext = null;
            if (s_currentContext == this) SetCurrent(null);
        }

        /// <summary>Lies in the state, so that the context learns when somebody else closes that.</summary>
        internal sealed class EndOfState(LuaContext ctx) : IDisposable
        {
            public void Dispose()
            {
                if (ctx.mainThread != 0) ctx.Forget();
            }
        }
    }
}
