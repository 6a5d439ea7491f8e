/*
 * Builds scripts from random lists of Lua statements and checks that no list leaves anything
 * behind. Body nests the statements into one another, Play runs the resulting scripts until the
 * scheduler is idle, and CountReferences compares the registry before and after. The callbacks
 * share s_kept and s_calls, so Play resets the count first and drops the handles last.
 */
using System.Collections.Generic;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

/// <summary>Random scripts that wait, fail, end themselves, and hand functions to managed code, which calls or drops them at any moment.</summary>
public sealed class ScriptDisorderTests : ScriptFixture
{
    /// <summary>
    /// Both are bounds against endless runs: a kept function may itself contain call(), and a
    /// script may wait again and again.
    /// </summary>
    const int MostCalls = 40, MostSteps = 60;

    /// <summary>What a body follows has "{0}" for it.</summary>
    static readonly string[] s_statements =
    [
        "yield()", "sleep(5)", "coroutine.yield()", "exit()", "stop()", "error('on purpose')", "collectgarbage()", "call()", "drop()",
        "keep(function() {0} end)", "atexit(function() {0} end)", "pcall(function() {0} end)", "coroutine.wrap(function() {0} end)()",
        "setmetatable({{}}, {{ __gc = function() {0} end }})", "table.sort({{ 2, 1 }}, function(a, b) {0} return a < b end)",
    ];

    static readonly List<LuaFunctor> s_kept = [];
    static int s_calls;

    static readonly lua_CFunction
        s_stop = static L =>
        {
            (LuaTasker.LuaContext.Lookup(L) ?? LuaTasker.LuaThread.Running)?.Close();
            return 0;
        },
        s_keep = static L =>
        {
            s_kept.Add(new LuaFunctor(L, 1, false, null));
            return 0;
        },
        s_call = static _ =>
        {
            // The count rises before it serves as an index: with three functions kept, the first
            // calls pick 1, 2 and 0. An empty list uses up no call.
            if (s_kept.Count > 0 && s_calls++ < MostCalls) s_kept[s_calls % s_kept.Count].Invoke();
            return 0;
        },
        s_drop = static _ =>
        {
            // A kept function may contain drop(), so a handle can be disposed here while its own
            // Invoke is still under way.
            foreach (LuaFunctor function in s_kept) function.Dispose();
            s_kept.Clear();
            return 0;
        };

    protected override void Start()
    {
        base.Start();
        LuaTasker.RegisterHostFunction("stop", s_stop);
        LuaTasker.RegisterHostFunction("keep", s_keep);
        LuaTasker.RegisterHostFunction("call", s_call);
        LuaTasker.RegisterHostFunction("drop", s_drop);
    }

    [Fact]
    public void Scripts_do_what_they_like_and_come_to_an_end()
    {
        Play(["keep(function() end)"]);   // some tables are made at their first use
        RandomSteps.Check(800, 30, static random => s_statements[random.Next(s_statements.Length)], static steps =>
        {
            int held = CountReferences();
            return Play(steps) ?? (CountReferences() != held ? "the registry holds other values than before" : null);
        });
    }

    static string? Play(IEnumerable<string> steps)
    {
        // Body takes statements out of the queue, so it gets a copy and the caller's steps stay
        // whole.
        var left = new Queue<string>(steps);
        s_calls = 0;
        while (left.Count > 0) Run($"function main() {Body(left, 6)} end");
        for (int i = 0; i < MostSteps && LuaTasker.IsWorking(); i++) LuaTasker.Run(4);
        s_drop(L);
        LuaTasker.Run(4);   // lets go of threads that ended while they ran
        return LuaTasker.IsWorking() ? "a script goes on" : lua_gettop(L) != 0 ? "something is left on the stack" : null;
    }

    /// <summary>What managed code keeps in the state; free places there hold a number.</summary>
    static int CountReferences()
    {
        int count = 0;
        for (int i = (int)lua_rawlen(L, LUA_REGISTRYINDEX); i > 0; i--)
        {
            lua_rawgeti(L, LUA_REGISTRYINDEX, i);
            if (lua_type(L, -1) != LUA_TNUMBER) count++;
            lua_pop(L, 1);
        }
        return count;
    }

    /// <summary>
    /// All depths draw on one queue, so a statement is used once. The limit halves from 6 to 3, 1
    /// and 0, where a body stays empty: the steps keep, yield, exit become keep(function() yield()
    /// exit() end).
    /// </summary>
    static string Body(Queue<string> statements, int most)
    {
        string text = "";
        for (int i = 0; i < most && statements.TryDequeue(out string? next); i++)
            text += (next.Contains("{0}") ? string.Format(next, Body(statements, most / 2)) : next) + " ";
        return text;
    }
}
