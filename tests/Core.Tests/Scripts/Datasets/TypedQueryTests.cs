using System;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua.Tests;

public sealed class TypedAccessTests : LuaFixture
{
    readonly LuaDatabase _data;

    public TypedAccessTests()
    {
        _data = new LuaDatabase(L);
        Run("Database.list, Database.none, Database.mixed = { 4, false, '6' }, 5, { 1, 'x' }");
    }

    [Fact]
    public void OnlyADeclaredResultComesBack()
    {
        Run("n = 0 function f(a, b) n = n + 1 return a + b end return f");
        using var bare = new LuaFunctor(L, -1, false, null);
        using var declared = new LuaFunctor(L, "int f(int, int)", false, null, null);
        Assert.Equal((0, 5, 1), (bare.RInvoke<int, int, int>(2, 3), declared.RInvoke<int, int, int>(2, 3), lua_gettop(L)));
        Assert.Equal("2", Eval("n"));
    }

    [Fact]
    public void ViewsAreArgumentsAndATruthTheResult()
    {
        Run("function same(a, b) return a.k == b.k and #a.k end return { k = '' }, { k = '' }");
        Table first = new(L, 1), second = new(L, 2);
        first.Set("k", "日本語");
        second.Set("k", "日本語");
        string view = typeof(Table).FullName!;
        using var same = new LuaFunctor(L, $"bool same({view}, {view})", false, null, null);
        Assert.True(same.RInvoke<bool, Table, Table>(first, second));
        second.Set("k", 5);
        Assert.False(same.RInvoke<bool, Table, Table>(first, second));
        Assert.Equal(("9", 2), (Eval("#'" + first.Get<string>("k") + "'"), lua_gettop(L)));
    }

    [Fact]
    public void ASingleArgumentCountsAsWhatItIs()
    {
        Run("function f(a) last = a end");
        using var functor = new LuaFunctor(L, "void f(string)", false, null, null);
        functor.Invoke<object>("text");
        Assert.Equal("text", Eval("last"));
        functor.Invoke(5);
        Assert.Equal(["Parameter 0 type[String] missmatch with arg[Int32]!"], TakeLog());
        Assert.Throws<ArgumentNullException>(() => functor.Invoke<string?>(null));
        Assert.Equal(("text", 0), (Eval("last"), lua_gettop(L)));
    }

    [Fact]
    public void ValuesOfDatasetsAreReadByType()
    {
        Assert.Equal([4, 0, 6], _data.GetTableIValues<int>("list"));
        Assert.Equal(["4", "", "6"], _data.GetTableIValues<string>("list"));
        Assert.Empty(_data.GetTableIValues<int>("none"));
        Assert.Equal((2, 1.5f, "x"), (_data.QueryValue<int>("1, 2"), _data.QueryStringValue<float>("local a = 3 return a / 2"), _data.QueryValue<string>("'x'")));
        Assert.Equal((0, 0), (_data.QueryValue<int>("list", ["a"]), _data.QueryStringValue<int>("a = 1")));
        Assert.True(_data.TryGetValue("#Database.list", out int count) && count == 3);
        Assert.Empty(TakeLog());
        Assert.Equal(0, lua_gettop(L));
    }

    [Fact]
    public void AQueryThatFailsLeavesNothingOnTheStack()
    {
        Assert.Throws<LuaException>(() => _data.GetTableIValues<Version>("mixed"));
        Assert.Throws<LuaException>(() => _data.QueryValue<Version>("5"));
        Assert.False(_data.TryGetValue<Version>("5", out _));
        Assert.Empty(TakeLog());
        Assert.False(_data.TryGetValue<int>("none.x", out _));
        Assert.Equal(0, _data.QueryValue<int>("("));
        Assert.Equal((3, 0), (TakeLog().Length, lua_gettop(L)));
    }

    [Fact]
    public void AFormattedErrorKeepsItsPercentSigns()
    {
        lua_register(L, "fail", static L => luaL_error(L, "{0} of {1}", "50%d", 3));
        lua_register(L, "choose", static L =>
        {
            lua_pushstring(L, luaL_opt(L, luaL_checkstring, 2, "default"));
            return 1;
        });
        Assert.Equal("50%d of 3", Eval("select(2, pcall(fail))"));
        Assert.Equal("default default b", Eval("table.concat({ choose(1), choose(1, nil), choose(1, 'b') }, ' ')"));
    }
}
