/*
 * Tests the managed binding of the Lua API: errors, yields and continuations, threads, text,
 * upvalues, libraries and argument checks. The constructor opens a state and registers small
 * managed functions as globals, and scripts then call them to cross between Lua and managed code.
 * Run turns a chunk's results or its error into one line of text, which the theories compare with
 * the expected one. Other tests work on the stack directly, where absolute indices count from the
 * bottom.
 */
using System;
using System.Text;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class LuaStateTests : IDisposable
{
    /// <summary>
    /// Formats in the .NET way, so a percent sign stands for itself and the message is "100%
    /// broken".
    /// </summary>
    static readonly lua_CFunction s_raise = static L => luaL_error(L, "{0}% broken", 100);
    static readonly lua_CFunction s_throw = static _ => throw new InvalidOperationException("not now");
    /// <summary>
    /// Without format arguments no error is raised: the script that calls this expects to go on
    /// with no results.
    /// </summary>
    static readonly lua_CFunction s_onlyLog = static L => luaL_error(L, "one text");
    static readonly lua_CFunction s_yieldArguments = static L => lua_yield(L, lua_gettop(L));
    /// <summary>
    /// A continuation that pushes status * 100 + ctx and returns the whole stack, so a result shows
    /// how it was reached. With ctx 7, a plain finish (0) gives 7, a yield (1) gives 107 and a
    /// runtime error (2) gives 207.
    /// </summary>
    static readonly lua_KFunction s_addStatus = static (L, status, ctx) =>
    {
        lua_pushinteger(L, status * 100 + (int)ctx);
        return lua_gettop(L);
    };
    /// <summary>
    /// Yields no values; those of the next resume are on the stack when the continuation runs, so
    /// co('a') gives "a 107".
    /// </summary>
    static readonly lua_CFunction s_yieldAndGoOn = static L => new NLuaState(L).YieldK(0, 7, s_addStatus);
    /// <summary>
    /// Calls its first argument with the others. The continuation's results are expected even when
    /// nothing yielded, so string.rep gives "aaa 7" and a caught error "c 207".
    /// </summary>
    static readonly lua_CFunction s_callAndGoOn = static L => lua_pcallk(L, lua_gettop(L) - 1, LUA_MULTRET, 0, 7, s_addStatus);
    /// <summary>
    /// Has no continuation, so a yield from inside the called function cannot cross it and becomes
    /// an error.
    /// </summary>
    static readonly lua_CFunction s_call = static L =>
    {
        lua_call(L, lua_gettop(L) - 1, LUA_MULTRET);
        return lua_gettop(L);
    };
    static readonly lua_CFunction s_upvalues = static L =>
    {
        for (int i = 1; i <= 5; i++) lua_pushvalue(L, lua_upvalueindex(i));
        return 5;
    };

    NLuaState _lua = NLuaState.NewState();

    nint L => _lua;

    /// <summary>
    /// xUnit creates an instance for each case, so no case sees the globals or the stack of
    /// another.
    /// </summary>
    public LuaStateTests()
    {
        _lua.L_OpenLibs();
        lua_register(L, "raise", s_raise);
        lua_register(L, "throw", s_throw);
        lua_register(L, "onlylog", s_onlyLog);
        lua_register(L, "yieldarguments", s_yieldArguments);
        lua_register(L, "yieldandgoon", s_yieldAndGoOn);
        lua_register(L, "callandgoon", s_callAndGoOn);
        lua_register(L, "call", s_call);
    }

    public void Dispose() => _lua.Close();

    /// <summary>The results of a chunk as Lua prints them, or the error behind its status.</summary>
    string Run(string chunk)
    {
        // Only what the chunk leaves above this mark is printed, and the mark is restored at the
        // end, so Run can be used with values already on the stack.
        int top = lua_gettop(L);
        int status = luaL_dostring(L, chunk);
        var text = new StringBuilder(status == LUA_OK ? "" : $"error {status}:");
        for (int i = top + 1, end = lua_gettop(L); i <= end; i++)
        {
            if (text.Length > 0) text.Append(' ');
            // luaL_tolstring pushes its text, which is popped at once; the end of the loop was
            // fixed before, so these pushes do not extend it.
            text.Append(luaL_tolstring(L, i, out _));
            lua_pop(L, 1);
        }
        lua_settop(L, top);
        return text.ToString();
    }

    [Theory]
    [InlineData("return pcall(raise)", "false 100% broken")]
    [InlineData("local function f() raise() end return pcall(f)", "false [string \"local function f() raise() end return pcall(f...\"]:1: 100% broken")]
    [InlineData("return pcall(throw)", "false InvalidOperationException: not now")]
    [InlineData("return onlylog()", "")]
    [InlineData("return select('#', pcall(call, error, nil))", "2")]
    [InlineData("local e = {} return select(2, pcall(call, error, e)) == e", "true")]
    [InlineData("function f() call(f) end return select(2, pcall(f)):match('%a+ stack overflow')", "C stack overflow")]
    [InlineData("return 1 +", "error 3: [string \"return 1 +\"]:1: unexpected symbol near <eof>")]
    [InlineData("local t = setmetatable({}, {__gc = function() error 'dying' end}) t = nil collectgarbage() return 1", "1")]
    public void An_error_reaches_the_script_that_can_catch_it(string chunk, string result) => Assert.Equal(result, Run(chunk));

    /// <summary>
    /// In the first case co(1, 2) yields both arguments but is cut to 1, as it is not last in the
    /// list; co(3) resumes, and 3 becomes the function's result and ends the coroutine, so the
    /// third call fails. In the fourth, the called yield hands out 5, and 'b' arrives in the
    /// continuation with status 1, hence 107.
    /// </summary>
    [Theory]
    [InlineData("local co = coroutine.wrap(yieldarguments) return co(1, 2), co(3), pcall(co)", "1 3 false cannot resume dead coroutine")]
    [InlineData("local co = coroutine.wrap(yieldandgoon) co() return co('a')", "a 107")]
    [InlineData("return callandgoon(string.rep, 'a', 3)", "aaa 7")]
    [InlineData("local co = coroutine.wrap(callandgoon) return co(coroutine.yield, 5), co('b')", "5 b 107")]
    [InlineData("return callandgoon(error, 'c')", "c 207")]
    [InlineData("return pcall(yieldarguments)", "false attempt to yield from outside a coroutine")]
    [InlineData("return coroutine.wrap(function() return pcall(call, coroutine.yield) end)()", "false attempt to yield across a C-call boundary")]
    public void A_managed_function_yields_and_goes_on(string chunk, string result) => Assert.Equal(result, Run(chunk));

    [Fact]
    public void A_waiting_thread_takes_new_values_with_its_next_step()
    {
        nint thread = lua_newthread(L);
        luaL_loadstring(thread, "local text, t = coroutine.yield() return text .. #t");
        Assert.Equal(LUA_YIELD, lua_resume(thread, L, 0));
        // Both values are pushed onto the thread's own stack, not onto L, and become the results
        // of coroutine.yield because the resume counts 2 arguments.
        lua_pushstring(thread, "items: ");
        lua_newtable(thread);
        lua_pushstring(thread, "one");
        lua_rawseti(thread, -2, 1);
        Assert.Equal(LUA_OK, lua_resume(thread, L, 2));
        Assert.Equal("items: 1", lua_tostring(thread, -1));
    }

    [Fact]
    public void Stepping_threads_allocates_nothing()
    {
        var threads = new nint[1000];
        // Each new thread stays on L's stack, which needs the room and keeps the threads from
        // being collected.
        lua_checkstack(L, threads.Length);
        for (int i = 0; i < threads.Length; i++)
        {
            threads[i] = lua_newthread(L);
            // Every thread sets the shared counter to 0 in its first step and adds 1 in each later
            // one. The four steps therefore leave 0, 1000, 2000 and 3000.
            luaL_loadstring(threads[i], "steps = 0 while true do yieldandgoon() steps = steps + 1 end");
        }
        void Step()
        {
            foreach (nint thread in threads) lua_resume(thread, L, 0);
        }
        // Warms up first, so that whatever is allocated once falls outside the measured step.
        for (int i = 0; i < 3; i++) Step();
        long before = GC.GetAllocatedBytesForCurrentThread();
        Step();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Assert.Equal("3000", Run("return steps"));
    }

    [Fact]
    public void Errors_in_a_row_harm_nothing()
    {
        Assert.Equal("200000", Run("local n = 0 for i = 1, 200000 do if not pcall(raise) then n = n + 1 end end return n"));
        Assert.Equal(0, lua_gettop(L));
    }

    [Fact]
    public void An_error_of_a_metamethod_is_an_exception_for_managed_code()
    {
        // Level 0 adds no position to the first error, so the message can be compared whole. The
        // second error is a table, not text, and must still arrive as a LuaException.
        Run("t = setmetatable({}, {__index = function(t, k) error('no ' .. k, 0) end, __newindex = function() error({}) end})");
        lua_getglobal(L, "t");
        Assert.Equal("no 名字", Assert.Throws<LuaException>(() => lua_getfield(L, 1, "名字")).Message);
        lua_pushnil(L);
        Assert.Throws<LuaException>(() => lua_setfield(L, 1, "a"));
        lua_settop(L, 0);
        lua_newtable(L);
        lua_pushnil(L);
        lua_pushnil(L);
        // Only the last 12 characters, the length of "index is nil", are compared, so text in
        // front of them does not matter.
        Assert.Equal("index is nil", Assert.Throws<LuaException>(() => lua_rawset(L, 1)).Message[^12..]);
    }

    [Fact]
    public void A_scripts_failing_finalizer_does_not_stop_managed_code()
    {
        Run("for i = 1, 1000 do setmetatable({}, {__gc = function() error 'dying' end}) end");
        // These allocations drive the collector, so the failing finalizers can run in the middle
        // of a push or a table creation; neither may throw or upset the stack.
        for (int i = 0; i < 20000; i++)
        {
            lua_pushstring(L, "text " + i);
            lua_newtable(L);
            Assert.Equal("text " + i, lua_tostring(L, -2));
            lua_settop(L, 0);
        }
    }

    /// <summary>
    /// Each repeat is four UTF-16 units but seven UTF-8 bytes, so the last case has about
    /// MAX_STACKALLOC_SIZE characters and more bytes than that.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(5000)]
    [InlineData(MAX_STACKALLOC_SIZE / 4)]
    public void Text_goes_both_ways_unchanged(int repeats)
    {
        string text = string.Concat(System.Linq.Enumerable.Repeat("日é\0a", repeats));
        lua_pushstring(L, text);
        Assert.Equal(text, lua_tostring(L, -1));
        Assert.Equal(Encoding.UTF8.GetByteCount(text), (int)lua_rawlen(L, -1));

        // Lua's API takes field names as zero-terminated strings, so a key must not contain the
        // zero that the text above may.
        string key = text.Replace('\0', '本');
        lua_newtable(L);
        lua_pushinteger(L, 5);
        lua_setfield(L, -2, key);
        lua_getfield(L, -1, key);
        Assert.Equal("5", lua_tostring(L, -1));
        lua_setglobal(L, key);
        lua_getglobal(L, key);
        Assert.Equal(5, lua_tointeger(L, -1));
    }

    [Fact]
    public void Values_read_as_other_types_give_neutral_results()
    {
        // A null string is pushed as an empty one, not as nil. The stack then holds "", nil, true,
        // a table and a number at 1 to 5, and index 9 lies beyond its top.
        lua_pushstring(L, (string?)null);
        Assert.Equal((LUA_TSTRING, ""), (lua_type(L, -1), lua_tostring(L, -1)));
        lua_pushnil(L);
        lua_pushboolean(L, true);
        lua_newtable(L);
        for (int i = 2; i <= 4; i++) Assert.Equal("", lua_tostring(L, i));
        // Needs more than 32 bits: the int reading keeps the low half, 5, and the long reading the
        // whole number.
        lua_pushinteger64(L, (1L << 32) + 5);
        Assert.Equal((5, (1L << 32) + 5), (_lua.ToInteger(-1), _lua.ToInteger64(-1)));
        Assert.Equal("table", luaL_typename(L, 4));
        Assert.True(lua_isnoneornil(L, 2) && lua_isnoneornil(L, 9) && lua_isnone(L, 9) && !lua_isnone(L, 2));
        Assert.Equal("", luaL_optstring(L, 9, ""));
        Assert.Equal(502, lua_version(L));
        Assert.Throws<ArgumentNullException>(() => lua_getfield(L, 4, null!));
    }

    [Fact]
    public void A_function_finds_its_upvalues()
    {
        // Makes closures with 0 to 5 upvalues, as each must lead back to the same delegate
        // whatever their count. Only the last stays, at index 1, since s_upvalues reads five.
        for (int i = 0; i <= 5; i++)
        {
            for (int n = 1; n <= i; n++) lua_pushinteger(L, n * 11);
            lua_pushcclosure(L, s_upvalues, i);
            Assert.Equal(s_upvalues, LuaCallbacks.Function(lua_tocfunction(L, -1)));
            if (i < 5) lua_pop(L, 1);
        }
        // Calls a copy, because the call consumes it and index 1 is needed for the upvalue checks
        // after it.
        lua_pushvalue(L, -1);
        lua_call(L, 0, 5);
        Assert.Equal((11, 55), (lua_tointeger(L, -5), lua_tointeger(L, -1)));
        Assert.Null(lua_getupvalue(L, 1, 9));
        lua_pushnil(L);
        Assert.Equal("", lua_setupvalue(L, 1, 9));
    }

    [Fact]
    public void A_library_is_opened_alone()
    {
        NLuaState bare = NLuaState.NewState();
        // Leaves the module on the stack at 1, so the chunk's results are at 2 and 3; os is nil
        // because no other library was opened.
        bare.L_RequireF("maths", luaopen_math, true);
        Assert.Equal(LUA_OK, luaL_dostring(bare, "return maths.max(1, 2), os"));
        Assert.Equal((2, true), (lua_tointeger(bare, 2), lua_isnil(bare, 3)));
        bare.Close();
    }

    [Fact]
    public void A_wrong_argument_is_named()
    {
        lua_CFunction half = static L =>
        {
            lua_pushnumber(L, luaL_checknumber(L, 1) / 2);
            return 1;
        };
        // The entry of nulls ends the list.
        luaL_newlib(L, [new luaL_Reg("half", half), new luaL_Reg(null, null)]);
        lua_setglobal(L, "lib");
        Assert.Equal("2.5 false", Run("return lib.half(5), (pcall(lib.half, {}))"));
        Assert.EndsWith("1: bad argument #1 to 'half' (number expected, got no value)", Run("return lib.half()"));
        // Called with a colon, the function gets lib itself as argument 1, which Lua reports as a
        // bad self instead of counting it.
        Assert.EndsWith("1: calling 'half' on bad self (number expected, got table)", Run("return lib:half()"));
    }

    [Fact]
    public void A_missing_argument_has_its_default()
    {
        // The check runs only if argument 2 is there and not nil; otherwise the default is taken.
        lua_register(L, "choose", static L =>
        {
            lua_pushstring(L, luaL_opt(L, luaL_checkstring, 2, "default"));
            return 1;
        });
        Assert.Equal("default default b", Run("return choose(1), choose(1, nil), choose(1, 'b')"));
    }
}
