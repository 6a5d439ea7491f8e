using System.Collections.Generic;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Morvek.Core;

partial class LuaBehaviour
{
    /// <summary>The routines of a component. Those that are started in a frame take part from the next step on.</summary>
    internal sealed class Coros
    {
        readonly List<CoroInfo> _list = [], _newList = [];
        CoroInfo? _running;

        /// <summary>While the script is loaded, wakes or starts, which it does once.</summary>
        internal bool IsBeginning { get; set; }

        /// <summary>Runs the function at index 1 until it first waits. The result is the routine's id.</summary>
        internal int Start(nint L)
        {
            nint thread = lua_newthread(L);
            lua_pushvalue(L, -1);
            var routine = new CoroInfo(thread, luaL_ref(L, LUA_REGISTRYINDEX), IsBeginning);
            _newList.Add(routine);
            lua_pushvalue(L, 1);
            lua_xmove(L, thread, 1);
            Resume(L, routine);
            return routine._instId;
        }

        /// <summary>An error ends this routine alone.</summary>
        bool Resume(nint L, CoroInfo routine)
        {
            CoroInfo? outer = _running;
            _running = routine;
            int status = lua_resume(routine._thread, L, 0);
            _running = outer;
            if (status is not (LUA_OK or LUA_YIELD)) LuaErrors.ReportThreadError(L, routine._thread);
            return status == LUA_YIELD;
        }

        /// <summary>
        /// Lets the running routine wait. False: the caller is no routine of this component. One that was stopped meanwhile waits too, and so comes
        /// to its end: else it would never leave its loop.
        /// </summary>
        internal bool Wait(nint L, int frames, float seconds)
        {
            if (_running?._thread != L) return false;
            // A wait that should be over already takes nothing from the next one.
            if (frames > 0) _running._waitFrame += frames;
            if (seconds > 0) _running._waitTime += seconds;
            return true;
        }

        internal void Update(float deltaTime)
        {
            _list.AddRange(_newList);
            _newList.Clear();
            if (_list.Count == 0) return;
            nint L = LuaTasker.GetLuaMainThread();
            bool hasEnded = false;
            for (int i = 0; i < _list.Count; i++)
            {
                CoroInfo routine = _list[i];
                if (routine.IsDue(deltaTime, out bool isAlive))
                {
                    // It stays on the stack while it runs: it may stop itself, and must not be collected then.
                    lua_checkstack(L, 1);
                    lua_rawgeti(L, LUA_REGISTRYINDEX, routine._ref);
                    isAlive = Resume(L, routine);
                    lua_pop(L, 1);
                }
                if (isAlive) continue;
                routine.Destroy(false);
                hasEnded = true;
            }
            if (hasEnded) _list.RemoveAll(static routine => routine._ref == LUA_NOREF);
        }

        /// <summary>Takes effect when the routine next waits.</summary>
        internal void Stop(int id)
        {
            CoroInfo? routine = Find(_newList, id) ?? Find(_list, id);
            if (routine != null) routine._exited = true;
        }

        static CoroInfo? Find(List<CoroInfo> routines, int id)
        {
            foreach (CoroInfo routine in routines)
            {
                if (routine._instId == id) return routine;
            }
            return null;
        }

        /// <summary>Ends the routines that belong to one use of a pooled object. The next step removes them.</summary>
        internal void EndUse()
        {
            foreach (CoroInfo routine in _list)
            {
                if (!routine._isLasting) routine.Destroy(false);
            }
            foreach (CoroInfo routine in _newList)
            {
                if (!routine._isLasting) routine.Destroy(false);
            }
        }

        /// <summary>Ends all routines. One of them may be running: it ends when it next waits.</summary>
        internal void Clear(bool fromLua)
        {
            foreach (CoroInfo routine in _list) routine.Destroy(fromLua);
            foreach (CoroInfo routine in _newList) routine.Destroy(fromLua);
            _list.Clear();
            _newList.Clear();
        }

        /// <summary>A function of the script that goes on over many frames, on a Lua thread of its own.</summary>
        internal sealed class CoroInfo(nint thread, int reference, bool isLasting)
        {
            static int s_instIdGen;

            internal readonly nint _thread = thread;
            internal readonly int _instId = ++s_instIdGen;
            internal readonly bool _isLasting = isLasting;
            internal int _ref = reference;
            internal int _waitFrame;
            internal float _waitTime;
            internal bool _exited;

            /// <summary>False: it has ended.</summary>
            internal bool IsDue(float deltaTime, out bool isAlive)
            {
                isAlive = _ref != LUA_NOREF && !_exited && lua_status(_thread) == LUA_YIELD;
                if (!isAlive) return false;
                if (_waitFrame > 0) _waitFrame--;
                if (_waitTime > 0) _waitTime -= deltaTime;
                return _waitFrame <= 0 && _waitTime <= 0;
            }

            /// <param name="fromLua">The state is being closed, and its registry with it.</param>
            internal void Destroy(bool fromLua)
            {
                _exited = true;
                if (!fromLua && _ref != LUA_NOREF) luaL_unref(LuaTasker.GetLuaMainThread(), LUA_REGISTRYINDEX, _ref);
                _ref = LUA_NOREF;
            }
        }
    }
}
