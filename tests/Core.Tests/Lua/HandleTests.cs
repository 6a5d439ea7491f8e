/*
 * Checks LuaFunctor and LuaTable, the handles by which managed code holds Lua functions and
 * tables: typed calls, lookup by signature, error reports and release. A handle keeps its value
 * alive in Lua until it is disposed or finalized. The tests observe this through tables with weak
 * keys, whose entries lua_gc removes once nothing else refers to the key. Checks of lua_gettop
 * show that calls leave the stack as they found it. Forget drops managed references, and Collect
 * then runs their finalizers.
 */
using System;
using System.Runtime.CompilerServices;
using Morvek.Base;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua.Tests;

public sealed class HandleTests : LuaFixture
{
    /// <summary>
    /// The handle is made from the value on top of the stack and has its own hold on it, so the
    /// stack can be emptied afterwards. Callers must not have values there that they still need.
    /// </summary>
    LuaFunctor Function(string expression, bool luaGC = false)
    {
        Run("return " + expression);
        var functor = new LuaFunctor(L, -1, luaGC, null);
        lua_settop(L, 0);
        return functor;
    }

    [Fact]
    public void A_function_is_called_with_managed_values()
    {
        using LuaFunctor add = Function("function(a, b) sum = (a or 0) + (b or 0) return sum end");
        add.Invoke(2, 3);
        Assert.Equal("5", Eval("sum"));
        // The missing b arrives as nil, so the script's own default makes it 4 + 0.
        add.Invoke([4]);
        Assert.Equal("4", Eval("sum"));
        Assert.Equal(0, add.RInvoke<int, int, int>(7, 8));   // no result type was declared
        Assert.Equal("15", Eval("sum"));
        // Until now the function ran, but its result was dropped for the default 0; with a
        // declared type the result is read.
        add._returnType = typeof(int);
        Assert.Equal((5, 5), (add.RInvoke<int, int, int>(2, 3), add.Invoke([2, 3])));
        // Declared parameter types are checked against the arguments: one argument for two
        // parameters is refused with null, and the int 2 is reported where a string is declared.
        add._parameterTypes = [typeof(int), typeof(string)];
        Assert.Empty(TakeErrors());
        Assert.Null(add.Invoke([4L]));
        Assert.Equal(["Parameter type missmatch!"], TakeErrors());
        add.Invoke(1, 2);
        Assert.Equal(["Parameter 2 type[String] missmatch with arg[Int32]!"], TakeErrors());
        Assert.Equal(0, lua_gettop(L));
    }

    [Fact]
    public void Views_are_arguments_and_a_truth_the_result()
    {
        Run("function same(a, b) return a.k == b.k and #a.k end return { k = '' }, { k = '' }");
        Table first = new(L, 1), second = new(L, 2);
        first.Set("k", "日本語");
        second.Set("k", "日本語");
        string view = typeof(Table).FullName!;
        // The Lua function returns a length, not a bool: 9, the UTF-8 bytes of the three
        // characters. In Lua, values other than nil and false count as true, so the result reads
        // as true; with k = 5 the comparison itself gives false.
        using var same = new LuaFunctor(L, $"bool same({view}, {view})", false, null, null);
        Assert.True(same.RInvoke<bool, Table, Table>(first, second));
        second.Set("k", 5);
        Assert.False(same.RInvoke<bool, Table, Table>(first, second));
        Assert.Equal(("9", 2), (Eval("#'" + first.Get<string>("k") + "'"), lua_gettop(L)));
    }

    [Fact]
    public void A_single_argument_counts_as_what_it_is()
    {
        Run("function f(a) last = a end");
        using var functor = new LuaFunctor(L, "void f(string)", false, null, null);
        // The value's own type is checked, not the static type object, so the text passes. The
        // refused 5 and the null leave the variable last as it was.
        functor.Invoke<object>("text");
        Assert.Equal("text", Eval("last"));
        functor.Invoke(5);
        Assert.Equal(["Parameter 0 type[String] missmatch with arg[Int32]!"], TakeErrors());
        Assert.Throws<ArgumentNullException>(() => functor.Invoke<string?>(null));
        Assert.Equal(("text", 0), (Eval("last"), lua_gettop(L)));
    }

    [Theory]
    [InlineData("int Tool.Add( int a, int b )", 5)]
    [InlineData("void Tool.Add( int a, int b )", null)]
    [InlineData("int sum(int,int)", 5)]
    [InlineData("string local.Add(int, int)", "5")]
    [InlineData("float -2.Add(int, int)", 5f)]
    public void A_function_is_found_by_its_signature(string signature, object? result)
    {
        // Tool stays on the stack twice, for the signatures that begin with local or -2 instead of
        // a global. The declared result type decides what 2 + 3 comes back as: an int, a string, a
        // float, or null for void.
        Run("Tool = { Add = function(a, b) return a + b end } sum = Tool.Add return Tool, Tool");
        using var functor = new LuaFunctor(L, signature, false, null, null);
        Assert.True(functor);
        Assert.Equal(result, functor.Invoke([2, 3]));
        Assert.Equal(2, lua_gettop(L));
    }

    [Theory]
    [InlineData("int Nowhere.Add(int a)")]
    [InlineData("int Tool.None(int a)")]
    [InlineData("int print.x.Add(int a)")]
    [InlineData("int 7.Add(int a)")]
    [InlineData("int local.Add(int a)")]
    [InlineData("NoSuchType print(int a)")]
    [InlineData("void print(NoSuchType a)")]
    [InlineData("")]
    public void A_handle_on_no_function_holds_nothing(string signature)
    {
        // Tool exists but has no fields, and the stack is empty, so local.Add finds no table. An
        // unknown type leaves the handle empty too, although print exists.
        Run("Tool = {}");
        using var functor = new LuaFunctor(L, signature, false, null, null);
        Assert.False(functor);
        Assert.Equal((null, 0), (functor.Invoke([1]), lua_gettop(L)));
    }

    [Fact]
    public void An_error_is_reported_with_its_traceback_and_gives_the_default()
    {
        Run("function inner() error('broken') end");
        using LuaFunctor functor = Function("function(a) inner() end");
        functor._returnType = typeof(int);
        Assert.Equal(0, functor.Invoke(null));
        string log = Assert.Single(TakeErrors());
        Assert.Contains("broken", log);
        // The traceback names inner, so it is taken before the failed call's frames are gone.
        Assert.Contains("in function 'inner'", log);
        functor.Invoke("x");
        // Calls with typed arguments log a second entry with the types and values; the call
        // without arguments logs just the error.
        Assert.Equal("LuaFunctor.Call<String>( x ) failed!", TakeErrors()[1]);
        functor.Invoke();
        Assert.Contains("in function 'inner'", Assert.Single(TakeErrors()));
        functor.Invoke(5, 0.5f);
        Assert.Equal("LuaFunctor.Call<Int32, Single>( 5, 0.5 ) failed!", TakeErrors()[1]);
        Assert.Equal(0, lua_gettop(L));
    }

    [Fact]
    public void A_handle_is_released_once_and_then_holds_nothing()
    {
        Run("t = setmetatable({}, { __mode = 'k' }) f = function() end t[f] = 1 return f");
        var functor = new LuaFunctor(L, -1, true, null);
        var table = new LuaTable(L, -1, false);
        // The value on the stack is a function, so a LuaTable made from it holds nothing.
        Assert.False(table.PushToStack() || table.ToStackTable() != Table.Empty);
        Run("f = nil");
        lua_settop(L, 0);
        lua_gc(L, LUA_GCCOLLECT, 0);
        // With f cleared and the stack emptied, the handle alone keeps the function alive.
        Assert.Equal(("function", true), (Eval("type(next(t))"), (bool)functor));
        functor.Dispose();
        functor.Dispose();
        lua_gc(L, LUA_GCCOLLECT, 0);
        Assert.Equal(("nil", false), (Eval("type(next(t))"), (bool)functor));
        functor.Invoke();
        Push(L, functor);
        Push(L, table);
        // A handle that holds nothing still pushes one value, nil, so the positions of other
        // values on the stack stay as expected.
        Assert.True(lua_gettop(L) == 2 && lua_isnil(L, 1) && lua_isnil(L, 2));
    }

    [Fact]
    public void Nothing_keeps_a_value_that_managed_code_has_read_and_forgotten()
    {
        Run("t = setmetatable({}, { __mode = 'k' }) local list, act = {}, function() return t end t[list], t[act] = 1, 1 return list, act");
        Forget(() =>
        {
            // The handles read here are not disposed, so it falls to their finalizers to release
            // the values.
            Assert.NotNull(ReadObjectAsType(L, typeof(LuaTable), 1));
            Read(L, 1, out LuaTable table);
            Assert.True(GRead<LuaFunctor>.Invoke(L, 2) && table.IsBound);
        });
        // The stack and the handles would both keep the keys alive, so they have to go before
        // lua_gc runs.
        lua_settop(L, 0);
        Collect();
        lua_gc(L, LUA_GCCOLLECT, 0);
        Assert.Equal("nil", Eval("next(t)"));
    }

    [Fact]
    public void A_handle_is_pushed_on_every_thread_of_its_state_but_on_no_other()
    {
        Run("return { 7 }");
        using var table = new LuaTable(L, -1, false);
        nint thread = lua_newthread(L);
        Push(thread, table);
        // ArrayGet counts from 0, so index 0 is Lua's element 1.
        Assert.Equal(7, new Table(thread, -1).ArrayGet<int>(0));
        NLuaState other = NLuaState.NewState();
        Push(other, table);
        Assert.True(lua_isnil(other, -1));
        other.Close();
    }

    [Fact]
    public void A_handle_outlives_the_thread_it_was_made_on()
    {
        nint thread = lua_newthread(L);
        luaL_dostring(thread, "return function() ran = true end");
        using var functor = new LuaFunctor(thread, -1, false, null);
        // The stack held the thread, so the collection can now free it, and the call has to run
        // without it.
        lua_settop(L, 0);
        lua_gc(L, LUA_GCCOLLECT, 0);
        functor.Invoke();
        Assert.Equal("true", Eval("ran"));
    }

    [Fact]
    public void A_function_of_a_waiting_thread_runs_on_the_main_thread()
    {
        nint thread = lua_newthread(L);
        luaL_loadstring(thread, "coroutine.yield(function() ran = select(2, coroutine.running()) end) finished = true");
        // The thread stops at the yield with the function on top of its stack.
        Assert.Equal(LUA_YIELD, lua_resume(thread, L, 0));
        using var functor = new LuaFunctor(thread, -1, false, null);
        functor.Invoke();
        // On the main thread, coroutine.running gives true as its second result. The waiting
        // thread is not resumed: finished is nil and the status is still LUA_YIELD.
        Assert.Equal(("true", "nil", LUA_YIELD), (Eval("ran"), Eval("finished"), lua_status(thread)));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_handle_of_a_closed_state_is_harmless(bool luaGC)
    {
        LuaFunctor functor = Function("print", luaGC);
        Run("return {}");
        var table = new LuaTable(L, -1, luaGC);
        // This handle is left to its finalizer, which Collect can run after the state has been
        // closed.
        Forget(() => Function("print"));
        Lua.Close();
        functor.Invoke();
        Assert.False(functor || functor.PushToStack() || table.PushToStack());
        functor.Dispose();
        table.Dispose();
        Collect();
    }

    [Fact]
    public void An_error_that_managed_code_catches_is_given_back()
    {
        Run("errors = setmetatable({}, { __mode = 'k' }) function fail() local e = {} errors[e] = true error(e) end");
        Forget(() =>
        {
            lua_getglobal(L, "fail");
            Assert.Throws<LuaException>(() => lua_call(L, 0, 0));
        });
        // While the exception lives it can hold the error value, so it is finalized before Lua
        // collects and the weak entry is checked.
        Collect();
        lua_gc(L, LUA_GCCOLLECT, 0);
        Assert.Equal("nil", Eval("next(errors)"));
    }

    /// <summary>Runs the action in a frame of its own, which keeps nothing of it alive.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    static void Forget(Action action) => action();

    static void Collect()
    {
        MainDispatcher.Create();
        // The order matters: finalizers run on a thread of their own, so they are awaited first,
        // and the host is stepped after them to do the work they leave to it.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        TestHost.Get().Step(0.01);
    }
}
