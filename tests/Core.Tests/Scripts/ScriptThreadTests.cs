/*
 * Checks how LuaTasker starts, steps, delays and ends scripts, judged by what the scripts leave in
 * the fixture's notes and errors. A test starts a script with Run, which takes main up to its
 * first wait, then moves time on through LuaTasker.Run or the Steps helper and compares what
 * TakeNotes and TakeErrors give back. Taking empties the record, so each comparison covers only
 * what came since the last one, and the order of steps and takes matters. Notes are joined by a
 * bar, the values within one note by a blank.
 */
using System.Linq;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class ScriptThreadTests : ScriptFixture
{
    /// <summary>
    /// Steps until no script is working and counts the steps. The limit ends the loop for scripts
    /// that never finish, so a result equal to the limit can also mean that work was left.
    /// </summary>
    static int Steps(int milliseconds, int limit = 20)
    {
        int steps = 0;
        while (LuaTasker.IsWorking() && steps < limit)
        {
            LuaTasker.Run(milliseconds);
            steps++;
        }
        return steps;
    }

    [Fact]
    public void A_sleep_starts_with_what_is_left_of_the_last_one()
    {
        // Trace in steps of 33 ms: four steps use up 132 ms, and the script goes on in the fifth,
        // 32 ms late. Those 32 ms count towards the second sleep, which has 68 ms to go: three
        // steps cover 99 ms and the fourth resumes the script. Without the carried time it would
        // take five steps, like a sleep(100) on its own.
        Run("function main() sleep(100) note(LuaThread.GetRunTime()) sleep(100) note(LuaThread.GetRunTime()) end");
        for (int i = 0; i < 4; i++) LuaTasker.Run(33);
        Assert.Equal("", TakeNotes());
        LuaTasker.Run(33);
        Assert.Equal("132", TakeNotes());
        Assert.Equal(4, Steps(33));
        Assert.Equal("264", TakeNotes());
    }

    /// <summary>
    /// The step that resumes a script is counted too: yield(2) lets two steps pass and goes on in
    /// the third. A negative wait costs one step and earns no credit, so sleep(-1000) sleep(100)
    /// makes 1 + 5. WaitFrame(1) takes 2 steps and WaitTime(50) takes 3. An empty main ends inside
    /// Run and leaves no step to do.
    /// </summary>
    [Theory]
    [InlineData("yield(2)", 3)]
    [InlineData("yield()", 1)]
    [InlineData("sleep(100)", 5)]
    [InlineData("sleep(-1000) sleep(100)", 6)]
    [InlineData("yield(-9) yield(2)", 4)]
    [InlineData("LuaThread.WaitFrame(1) LuaThread.WaitTime(50)", 5)]
    [InlineData("coroutine.yield()", 1)]
    [InlineData("", 0)]
    public void A_wait_lasts_so_many_steps(string wait, int steps)
    {
        Assert.Equal(LuaTasker.ResultCode.OK, Run($"function main() {wait} end"));
        Assert.Equal(steps, Steps(33));
    }

    [Fact]
    public void A_failed_script_is_reported_with_its_traceback_and_harms_no_other()
    {
        Run("local function deep() error('late') end function main() yield() deep() end");
        Run("function main() yield() yield() note('other') end");
        Assert.Equal(LuaTasker.ResultCode.Failed, Run("function main() error({}) end"));
        Assert.Equal(LuaTasker.ResultCode.CompileError, Run("function main( end"));
        // Drops what the two scripts that failed at once have reported, so that the single error
        // below must be the one raised during a step.
        TakeErrors();
        // The first script fails in step one and the other ends in step two, so a count of 2 shows
        // that the failure did not stop the stepping.
        Assert.Equal(2, Steps(1));
        string error = Assert.Single(TakeErrors());
        Assert.Contains("late", error);
        Assert.Contains("in function 'deep'", error);
        Assert.Equal("other", TakeNotes());
        Assert.Equal(0, lua_gettop(L));
    }

    [Fact]
    public void Exit_functions_run_last_first_wherever_the_script_stands()
    {
        // The middle one of three exit functions raises an error; 3 and 1 must still note, in that
        // order, with one error reported. The comparison notes true because a script run from a
        // string has an empty source file name.
        const string register = "for i = 1, 3 do atexit(function() if i == 2 then error('two') end note(i, LuaThread.GetSourceFile() == '') end) end ";
        Run("function main() " + register + "end");
        Assert.Equal("3 true|1 true", TakeNotes());
        Assert.Contains("two", Assert.Single(TakeErrors()));

        Run("function main() " + register + "exit(5) note('not reached') end");
        // The thread is fetched while the context still lists it, since its exit code and its
        // number, reset to 0, are read after it has ended.
        LuaTasker.LuaThread thread = LuaTasker.GetContext()!.children[0];
        Assert.Equal(1, Steps(1));
        Assert.Equal(("3 true|1 true", 5, 0), (TakeNotes(), thread.ExitCode, thread.threadId));

        Run("function main() " + register + "coroutine.yield() note('not reached') end");
        // Close runs the exit functions itself, without a step, although the script still waits in
        // coroutine.yield.
        LuaTasker.GetContext()!.children[0].Close();
        Assert.Equal("3 true|1 true", TakeNotes());
    }

    [Fact]
    public void A_script_keeps_its_globals_to_itself()
    {
        // This run must come before the one with EnvType.None, which writes x into the shared
        // globals; after that _G.x would no longer be nil. The second run also shows that main may
        // come from a returned table.
        Run("x = 1 function main() note(x, _G.x, main ~= nil, _G.main) end");
        Run("x = 1 local t = {} function t.main() note(x, _G.x) end return t", EnvType.None);
        // The refused write does not stop the script: y stays nil and is noted, while the report
        // names the key and the value.
        Run("y = 2 note(y)", EnvType.GRead | EnvType.DisableWrite);
        Assert.Equal("1 nil true nil|1 1|nil", TakeNotes());
        Assert.Contains("[\"y\"] = 2", Assert.Single(TakeErrors()));
        // note is itself looked up as a global, so with reading disabled the call does not get as
        // far as noting anything.
        Run("note('unreachable')", EnvType.DisableRead);
        Assert.Equal("", TakeNotes());
        // This script replaces __index in its own metatable and thereby loses print. The next
        // script still finds print, so the change has not spread to other environments.
        Run("getmetatable(_ENV).__index = { note = note } note(print)");
        Run("note(print ~= nil, getmetatable(_ENV) == debug.getmetatable(_ENV))");
        Assert.Equal("nil|true true", TakeNotes());
    }

    [Fact]
    public void Scripts_asked_for_during_a_step_run_at_its_end_and_their_own_in_the_next()
    {
        Write("LuaRoot/next.lua", "function main() note(LuaThread.GetSourceFile()) end");
        Run("""LuaThread.PostRunSource [[ note('first') LuaThread.PostRunFile('next') LuaThread.PostRunFile('../next') ]]""");
        // The posted source runs in this step. The two files it asks for in turn wait for the next
        // step, where one runs and the path that leaves the script folder is reported as an error.
        LuaTasker.Run(1);
        Assert.Equal("first", TakeNotes());
        LuaTasker.Run(1);
        Assert.Equal("next.lua", TakeNotes());
        Assert.Contains(TakeErrors(), error => error.Contains("../next"));
        Assert.False(Steps(1) > 1);

        // The scripts of components and the console ask, too, and have no thread.
        Assert.Equal(LUA_OK, luaL_dostring(L, "LuaThread.PostRunFile('next') coroutine.wrap(LuaThread.PostRunSource)('note(1)')"));
        LuaTasker.Run(1);
        Assert.Equal("next.lua|1", TakeNotes());
    }

    [Fact]
    public void A_number_that_a_caller_chose_is_given_to_no_other_script()
    {
        const string waiting = "function main() yield() end";
        // Zero asks for a free number, which comes back through the ref argument; another value is
        // taken as given. If the first script gets n, the second claims n + 1, so the third must
        // be given n + 2. All three wait in yield, which keeps their numbers in use.
        int first = 0, made = 0;
        LuaTasker.RunString(waiting, ref first);
        int chosen = first + 1;
        LuaTasker.RunString(waiting, ref chosen);
        LuaTasker.RunString(waiting, ref made);
        Assert.Equal((first + 1, first + 2), (chosen, made));
    }

    [Fact]
    public void Host_code_calls_a_function_inside_a_waiting_script()
    {
        // The script stores f in the shared globals so that the host can fetch it from the main
        // state, and registers it as a callback as well. Setting 'none' to nil removes the value,
        // so f notes nil for it.
        Run("""
            function main()
                LuaThread.TlsSetValue('name', 'mine') LuaThread.TlsSetValue('none', 1) LuaThread.TlsSetValue('none', nil)
                _G.f = function(n) note(LuaThread.TlsGetValue('name'), LuaThread.TlsGetValue('none')) return n + 1 end
                _G.bind()
                yield(1)
                note('done')
            end
            """.Replace("_G.bind()", "LuaThread.RegisterCallback('f', f)"));
        LuaTasker.LuaThread thread = LuaTasker.GetContext()!.children[0];
        lua_getglobal(L, "f");
        lua_xmove(L, thread.handle, 1);
        using var function = new LuaFunctor(thread.handle, -1, false, null);
        // The functor has to hold the function by itself from here on, because the stack slot it
        // was made from is gone before the first call.
        lua_pop(thread.handle, 1);
        // Both calls come while main waits in yield(1). They must see the script's own stored
        // values and leave its wait alone, which still takes two steps.
        function.Invoke(1);
        function.Invoke(1);
        Assert.Equal("mine nil|mine nil", TakeNotes());
        Assert.Equal(2, Steps(1));
        Assert.Equal("done", TakeNotes());
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void A_coroutine_belongs_to_its_script()
    {
        // The exit function, the stored value and the callback are all set inside a coroutine that
        // has finished before main goes on. 'exit' is noted last because the exit function belongs
        // to the end of the script, not to that of the coroutine.
        Run("""
            function main()
                coroutine.wrap(function()
                    atexit(function() note('exit') end)
                    LuaThread.TlsSetValue('name', 'mine')
                    LuaThread.RegisterCallback('hear', function(text) note(text) end)
                end)()
                LuaThread.InvokeCallback('hear', LuaThread.TlsGetValue('name'))
            end
            """);
        Assert.Equal("mine|exit", TakeNotes());
    }

    [Fact]
    public void What_a_script_keeps_for_itself_goes_with_it()
    {
        // Weak keys let the table watch objects without keeping them alive; an entry vanishes once
        // nothing else refers to its key.
        Assert.Equal(LUA_OK, luaL_dostring(L, "left = setmetatable({}, { __mode = 'k' })"));
        // Each act closes over its list, so the stored values act1 to act3 keep all three lists
        // alive even though 'list' is overwritten in each round. Only releasing the script's
        // stored values frees them.
        Run("""
            function main()
                for i = 1, 3 do
                    local list = {}
                    local function act() return list end
                    _G.left[list], _G.left[act] = i, i
                    LuaThread.TlsSetValue('list', list) LuaThread.TlsSetValue('act' .. i, act)
                end
            end
            """);
        LuaTasker.Run(1);
        // collectgarbage() returns 0, which counts as true in Lua, so next(left) is evaluated
        // after the collection; nil means that the table is empty.
        Assert.Equal("nil", Eval("collectgarbage() and next(left)"));
    }

    [Fact]
    public void A_callback_may_wait_and_its_caller_with_it()
    {
        // The yield inside the callback suspends main too, and the step that resumes them yields
        // "1 2" first and the three results after it. A failing callback gives false and a report,
        // a missing one gives false without a report.
        Run("""
            function main()
                LuaThread.RegisterCallback('wait', function(a, b) yield() note(a, b) end)
                LuaThread.RegisterCallback('fail', function() error('callback') end)
                note(LuaThread.InvokeCallback('wait', 1, 2), LuaThread.InvokeCallback('fail'), LuaThread.InvokeCallback('none'))
            end
            """);
        Assert.Equal(1, Steps(1));
        Assert.Equal("1 2|true false false", TakeNotes());
        Assert.Contains("callback", Assert.Single(TakeErrors()));
    }

    [Fact]
    public void A_step_of_waiting_and_running_scripts_allocates_nothing()
    {
        for (int i = 0; i < 100; i++) Run(i % 2 == 0 ? "function main() while true do yield() end end" : "function main() while true do sleep(50) end end");
        // Warm-up: ten steps take the sleeping scripts through several rounds of waiting and
        // resuming, so that one-time allocations are over before the counter is read.
        for (int i = 0; i < 10; i++) LuaTasker.Run(33);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++) LuaTasker.Run(33);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }

    [Fact]
    public void A_bank_is_stepped_by_its_owner()
    {
        // Scripts in a bank of their own are not counted by IsWorking and move only when their
        // thread is run directly. The preCall pushes the arguments of main and returns how many
        // there are. After its end the script is still listed in the bank, but its reference to
        // the Lua state is released.
        var bank = new LuaTasker.LuaThreadBank();
        int id = 7;
        LuaTasker.RunString("function main(a) yield() note(a) end", ref id, bank: bank, preCall: static (L, data) =>
        {
            lua_pushstring(L, (string?)data);
            return 1;
        }, userData: "argument");
        Assert.False(LuaTasker.IsWorking());
        LuaTasker.GetThread(7, bank)!.Internal_Run(1);
        Assert.Equal("argument", TakeNotes());
        Assert.Equal(LUA_NOREF, bank.scripts!.Single().luaStateRef);
    }
}
