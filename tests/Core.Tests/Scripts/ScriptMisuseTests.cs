/*
 * Runs scripts that hang, exhaust memory or the C stack, misuse library functions, or end
 * themselves and the whole state at awkward moments. Each test then checks the notes, the logged
 * errors, or that the state still evaluates a simple expression. Host functions registered in
 * Start let scripts start, stop and restart things from inside a running call. Tests of endless
 * scripts lower the patience of LuaDLL for their duration and set it back to 5 in a finally block,
 * since it applies beyond the single test.
 */
using System.Linq;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

/// <summary>What would end the process, or leave it waiting, if a script could do it.</summary>
public sealed class ScriptMisuseTests : ScriptFixture
{
    /// <summary>
    /// Runs the new script inside the call of the old one, so scripts that start scripts go deeper
    /// on the native stack.
    /// </summary>
    static readonly lua_CFunction s_start = static L =>
    {
        int id = 0;
        LuaTasker.RunString(lua_tostring(L, 1), ref id);
        return 0;
    };
    static readonly lua_CFunction s_end = static L =>
    {
        (LuaTasker.LuaContext.Lookup(L) ?? LuaTasker.LuaThread.Running)?.Close();   // a finalizer is no part of a script
        return 0;
    };
    /// <summary>
    /// Replaces the state while a script of the old one is still calling, so nothing here may touch
    /// the caller's state afterwards.
    /// </summary>
    static readonly lua_CFunction s_restart = static _ =>
    {
        LuaTasker.Uninitialize();
        LuaTasker.Initialize();
        return 0;
    };

    /// <summary>
    /// Stays set after s_drop has disposed it, so that a test can invoke a disposed handle.
    /// </summary>
    static LuaFunctor? s_kept;
    static readonly lua_CFunction s_keep = static L =>
    {
        s_kept = new LuaFunctor(L, 1, false, null);
        return 0;
    };
    static readonly lua_CFunction s_drop = static _ =>
    {
        s_kept!.Dispose();
        return 0;
    };

    protected override void Start()
    {
        base.Start();
        LuaTasker.RegisterHostFunction("keep", s_keep);
        LuaTasker.RegisterHostFunction("drop", s_drop);
        LuaTasker.RegisterHostFunction("start", s_start);
        LuaTasker.RegisterHostFunction("stop", s_end);
        LuaTasker.RegisterHostFunction("restart", s_restart);
    }

    /// <summary>
    /// The rows mix refusals with uses that must go on working. In the second, f writes to slots 2
    /// to 4 of its caller, beyond the one named local; each of the three tables must still hold two
    /// values, which makes 6. The third shows that a real local can still be set.
    /// </summary>
    [Theory]
    [InlineData("local f = coroutine.wrap(note) debug.setupvalue(f, 1, nil) f('on')", "on")]
    [InlineData("local function f(i) debug.setlocal(2, i, 5) return i end local function g(i) return #{ f(i), f(i) } end note(g(2) + g(3) + g(4))", "6")]
    [InlineData("local a = 1 debug.setlocal(1, 1, 2) note(a)", "2")]
    [InlineData("note(load(string.dump(function() end)) == nil, load('return ...')(3), load(function() end)())", "true 3")]
    [InlineData("note(io.read(), io.stdin:read(), pcall(dofile) or pcall(loadfile), os.exit, debug.getregistry)", "nil nil false nil nil")]
    [InlineData("note((pcall(string.rep, 'x', 2^30)), pcall(createtable, 2^30))", "false false not enough memory")]
    [InlineData("note(debug.getlocal(1, -2^31), debug.setlocal(1, -2^31, 1))", "nil")]
    [InlineData("note((pcall(debug.getinfo, 1, '>S')))", "false")]
    [InlineData("note(os.setlocale(''), os.setlocale('C'), os.setlocale())", "nil C C")]
    [InlineData("note(io.open('/proc/self/mem', 'r+')) note(package.searchpath('zero', '/dev/?') == nil)", "nil /proc/self/mem: Permission denied 13|true")]
    [InlineData("for _, f in ipairs { io.lines, io.input, io.output } do note(pcall(f, '/dev/null')) end",
        "false cannot open file '/dev/null' (Permission denied)|false cannot open file '/dev/null' (Permission denied)|false cannot open file '/dev/null' (Permission denied)")]
    public void A_misused_function_does_no_harm(string script, string notes)
    {
        Run(script);
        Assert.Equal(notes, TakeNotes());
        Assert.Empty(TakeErrors());
    }

    /// <summary>They take their arguments for what the library gives them.</summary>
    [Fact]
    public void No_script_finds_the_librarys_own_functions_and_values_on_the_stack()
    {
        // The finalizer runs in the middle of collectgarbage and looks at level 0 of the
        // collecting thread. getinfo still has to return a table, as indexing nil would raise an
        // error instead of noting nil.
        Run("""
            local collecting = coroutine.running()
            setmetatable({}, { __gc = function() note(debug.getinfo(collecting, 0, 'f').func, debug.getlocal(collecting, 0, 1)) end })
            collectgarbage()
            """);
        Assert.Equal("nil nil", TakeNotes());
    }

    [Fact]
    public void Scripts_write_and_read_ordinary_files()
    {
        // The second template has no question mark, so searchpath tries the temporary file's own
        // name after the first template fails.
        Run("""
            local name = os.tmpname()
            os.remove(name)
            io.open(name, 'w'):write('return 5'):close()
            for line in io.lines(name) do note(line) end
            note(package.searchpath('a.b', '/none/?;' .. name) == name)
            os.remove(name)
            """);
        Assert.Equal("return 5|true", TakeNotes());
    }

    /// <summary>As a message handler it gets its own errors, which quote what it got. That took gigabytes.</summary>
    [Fact]
    public void A_module_has_no_endless_name()
    {
        Run("note(xpcall(error, require))");
        Assert.Equal("false error in error handling", TakeNotes());
        // The bound applies to each error by itself; how many there are is left open.
        Assert.All(TakeErrors(), static error => Assert.InRange(error.Length, 1, 3000));
    }

    /// <summary>Wherever a script hangs, it gets an error that nothing in it catches, and the game goes on.</summary>
    [Theory]
    [InlineData("while true do pcall(function() while true do end end) end")]
    [InlineData("while true do note() end")]   // most of its time passes in managed code
    [InlineData("coroutine.wrap(function() while true do end end)()")]
    [InlineData("local text = '' while true do text = text .. ('x'):rep(1000) end")]
    [InlineData("while true do collectgarbage() end")]
    [InlineData("xpcall(function() while true do end end, function() while true do end end)")]
    [InlineData("xpcall(error, function() while true do end end)")]
    [InlineData("('a'):rep(60):find(('a?'):rep(60) .. ('a'):rep(60))")]
    [InlineData("('a'):rep(2^27):gsub('.', string.upper)")]
    [InlineData("local t = {} for i = 1, 2^21 do t[i] = -i end for i = 1, 1000 do table.sort(t) end")]
    [InlineData("load(function() return ' ' end)")]
    public void A_script_that_does_not_end_is_stopped(string script)
    {
        LuaDLL.SetPatience(0.05);
        try
        {
            // The yield makes Run return before the endless part starts, so the hang takes place
            // in the scheduler's next round. The note behind it would betray a script that
            // survived being stopped.
            Run($"function main() yield(); {script} note('never') end");
            LuaTasker.Run(1);
        }
        finally
        {
            LuaDLL.SetPatience(5);
        }
        Assert.DoesNotContain("never", TakeNotes());
        string error = Assert.Single(TakeErrors());
        Assert.Contains("the script does not end, and was stopped", error);
        Assert.Contains("traceback", error);
        // A long but finite loop must run through, which shows that the stop does not carry over
        // to the next script.
        Run("for i = 1, 1000000 do end note('the next')");
        Assert.Equal("the next", TakeNotes());
    }

    /// <summary>The script in which it happens to be called goes on, also when the finalizer came into its metatable later.</summary>
    [Theory]
    [InlineData("setmetatable({}, { __gc = function() while true do end end })")]
    [InlineData("local mt = { __gc = true } setmetatable({}, mt) mt.__gc = function() while true do end end")]
    public void A_finalizer_that_does_not_end_harms_no_script(string script)
    {
        LuaDLL.SetPatience(0.05);
        try
        {
            Run(script);
            // The first script only leaves garbage; this one collects it, and so has the endless
            // finalizer run in the middle of its own call. In the second row, the placeholder true
            // is what marks the table for finalization, as Lua looks for the field when the
            // metatable is set.
            Run("collectgarbage() note('unharmed')");
        }
        finally
        {
            LuaDLL.SetPatience(5);
        }
        Assert.Equal("unharmed", TakeNotes());
        Assert.Contains("the script does not end, and was stopped", Assert.Single(TakeErrors()));
    }

    /// <summary>Each of them used to run until somebody looked.</summary>
    [Fact]
    public void Many_finalizers_that_do_not_end_leave_the_others_their_turn()
    {
        LuaDLL.SetPatience(0.5);
        try
        {
            // Lua calls finalizers in the reverse order of their marking, so 'honest', marked
            // first, has its turn only after the 200 endless ones. Each of those must still be
            // reported by an error of its own.
            Run("""
                setmetatable({}, { __gc = function() note('honest') end })
                for i = 1, 200 do setmetatable({}, { __gc = function() while true do end end }) end
                local start = os.clock()
                collectgarbage()
                note(os.clock() - start < 5)
                """);
        }
        finally
        {
            LuaDLL.SetPatience(5);
        }
        Assert.Equal("honest|true", TakeNotes());
        Assert.Equal(200, TakeErrors().Length);
    }

    [Fact]
    public void A_table_is_finalized_once_by_what_its_metatable_has_then()
    {
        // The function is looked up at collection time, so 'old' is never noted, and the order 4,
        // 3, 2, 1 reverses that of creation. Table 4 gets its metatable twice but is finalized
        // once. Storing t in kept revives a table; the later collections must not finalize it
        // again.
        Run("""
            local mt = { __gc = function() note('old') end }
            for i = 1, 3 do setmetatable({ i }, mt) end
            mt.__gc = function(t) kept = t note(t[1], getmetatable(t) == mt) end
            setmetatable(setmetatable({ 4 }, mt), mt)
            collectgarbage() kept = nil collectgarbage() collectgarbage()
            """);
        Assert.Equal("4 true|3 true|2 true|1 true", TakeNotes());
    }

    [Fact]
    public void Scripts_that_start_scripts_come_to_an_end()
    {
        // Every level passes through gsub, its callback and start before the next begins, so the C
        // stack limit has to break the chain.
        Run("_G.text = [[string.gsub('a', 'a', function() start(_G.text) end)]] start(_G.text)");
        Assert.Contains(TakeErrors(), static error => error.Contains("C stack overflow") && error.Contains("traceback"));
    }

    [Fact]
    public void A_failing_finalizer_is_reported_and_harms_no_other()
    {
        Run("local function dying() error('dying') end for i = 1, 50 do setmetatable({}, { __gc = dying }) end");
        // No collection is asked for here; the many short-lived tables bring it about. All 50
        // errors must have been reported by the end of this script.
        Run("for i = 1, 100000 do local t = {} end note('unharmed')");
        Assert.Equal("unharmed", TakeNotes());
        string[] errors = TakeErrors();
        Assert.Equal(50, errors.Length);
        Assert.Contains("traceback", errors[0]);
    }

    /// <summary>It runs on whichever thread collects it, also on that of a script which is only being loaded.</summary>
    [Fact]
    public void A_finalizer_may_end_the_script_that_collects_it()
    {
        // A hundred different strings make loading itself allocate, so that a collection can fall
        // into it and call stop() before the script runs. The locals stay below Lua's limit of 200
        // for a function.
        string text = string.Concat(Enumerable.Range(0, 100).Select(static i => $"local a{i} = 'text {i}' "));
        for (int i = 0; i < 300; i++) Run("for i = 1, 10 do setmetatable({}, { __gc = function() stop() end }) end " + text);
        Assert.Equal("2", Eval("1 + 1"));
    }

    [Fact]
    public void An_error_that_Lua_keeps_from_its_handler_is_reported()
    {
        Run("string.rep('x', 2^30)");
        // The first script fails while it is started, this one after a yield, in the scheduler's
        // round. Both paths have to report the error, hence the count of two.
        Run("function main() yield() string.rep('x', 2^30) end");
        LuaTasker.Run(1);
        Assert.Equal(2, TakeErrors().Count(static error => error.Contains("not enough memory")));
    }

    /// <summary>It used to end the process, as the program writes into plain tables without a protected call.</summary>
    [Fact]
    public void The_program_goes_on_when_scripts_have_used_up_their_memory()
    {
        nint L = LuaTasker.GetLuaMainThread();
        int table = lua_gettop(L) + 1, blocks = 0;
        lua_newtable(L);
        // Fills the memory with ever smaller blocks: a size is repeated until it fails and then
        // halved, from 134217728 down to 16. The table keeps the blocks reachable, or a collection
        // would free them again.
        for (int size = 1 << 27; size > 8;)
        {
            try
            {
                lua_newuserdata(L, (nuint)size);
                lua_rawseti(L, table, ++blocks);
            }
            catch (LuaException)
            {
                size /= 2;
            }
        }
        for (int i = 0; i < 100; i++)
        {
            // Each new key needs memory that is hardly there. These writes stand outside the try
            // block, so an exception would fail the test.
            lua_pushboolean(L, true);
            lua_setfield(L, table, $"field {i}");
        }
        // Removes the table together with anything a failed step left above it, which makes the
        // blocks garbage before Eval needs memory.
        lua_settop(L, table - 1);
        Assert.Equal("2", Eval("1 + 1"));
    }

    [Fact]
    public void Globals_may_be_locked()
    {
        // Reading a missing global or adding one now raises an error. Scripts must still be able
        // to define main, and to do without it, with nothing logged.
        Run("setmetatable(_G, { __index = function(_, name) error(name) end, __newindex = function(_, name) error(name) end })");
        Run("function main() note('runs') end");
        Run("note('without main')");
        Assert.Equal("runs|without main", TakeNotes());
        Assert.Empty(TakeErrors());
    }

    /// <summary>A listener that takes itself off used to end the process, once its script had ended.</summary>
    [Fact]
    public void A_function_may_dispose_its_own_handle()
    {
        // After drop() the function goes on without its handle. The collections and new coroutines
        // that follow are there to expose anything freed too early.
        Run("""
            function main()
                keep(function()
                    drop()
                    local t = {}
                    for i = 1, 100 do coroutine.wrap(collectgarbage)() t[i] = coroutine.create(note) end
                    note('unharmed')
                end)
            end
            """);
        // These rounds let main's thread end and be released, so the function is invoked after its
        // script is gone.
        LuaTasker.Run(1);
        LuaTasker.Run(1);
        s_kept!.Invoke();
        Assert.Equal("unharmed", TakeNotes());
        // Invoking the disposed handle must do nothing: no second note and no error.
        s_kept.Invoke();
        Assert.Equal("", TakeNotes());
        Assert.Empty(TakeErrors());
    }

    [Theory]
    [InlineData("function main() coroutine.wrap(finish)() note('never') end")]
    [InlineData("function main() pcall(table.sort, { 2, 1 }, finish) note('never') end")]
    [InlineData("pcall(finish) note('never') function main() note('never') end")]
    [InlineData("function main() note('never') end coroutine.wrap(finish)() note('never')")]
    public void A_script_ends_itself_wherever_it_is(string script)
    {
        // The rows call finish from a coroutine, from a sort comparison under pcall, and while the
        // script is still loading, before or after main is defined. Neither pcall nor a coroutine
        // boundary may hold exit() up, and the atexit function runs once, after it.
        Run("atexit(function() note('exit') end) local function finish() note('ends') exit() note('never') end " + script);
        LuaTasker.Run(1);
        LuaTasker.Run(1);
        Assert.Equal("ends|exit", TakeNotes());
        Assert.False(LuaTasker.IsWorking());
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void Scripts_may_start_anew_at_the_end_of_one()
    {
        // The script is still waiting in its yield when the state is closed, so its atexit
        // function restarts the scheduler from within Uninitialize. Eval must then find a working
        // state.
        Run("function main() atexit(restart) yield() end");
        LuaTasker.Uninitialize();
        Assert.Equal("2", Eval("1 + 1"));
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void A_script_ends_itself_or_its_state_while_it_runs()
    {
        // After stop() the script still runs up to its next yield, and the many tables force
        // collections while its thread is already closed.
        Run("function main() stop() for i = 1, 100000 do local t = { i } end note('ended') yield() note('never') end");
        Run("function main() yield() restart() for i = 1, 100000 do local t = { i } end note('closed') yield() note('never') end");
        // Taken while the second script waits in its first yield; the restart happens in the
        // following round, after which L has to be another state.
        nint old = L;
        LuaTasker.Run(1);
        Assert.NotEqual(old, L);
        // Further rounds on the new state would show a 'never' if either script were resumed after
        // its last yield.
        LuaTasker.Run(1);
        LuaTasker.Run(1);
        Assert.Equal("ended|closed", TakeNotes());
        Assert.Equal("2", Eval("1 + 1"));
        Assert.Empty(TakeErrors());
    }
}
