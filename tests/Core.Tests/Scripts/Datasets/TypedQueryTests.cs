using System;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class TypedQueryTests : LuaFixture
{
    readonly LuaDatabase _data;

    public TypedQueryTests()
    {
        _data = new LuaDatabase(L);
        Run("Database.list, Database.none, Database.mixed = { 4, false, '6' }, 5, { 1, 'x' }");
    }

    [Fact]
    public void Values_of_datasets_are_read_by_type()
    {
        Assert.Equal([4, 0, 6], _data.GetTableIValues<int>("list"));
        Assert.Equal(["4", "", "6"], _data.GetTableIValues<string>("list"));
        Assert.Empty(_data.GetTableIValues<int>("none"));
        Assert.Equal((2, 1.5f, "x"),
            (_data.QueryValue<int>("1, 2"), _data.QueryStringValue<float>("local a = 3 return a / 2"), _data.QueryValue<string>("'x'")));
        Assert.Equal((0, 0), (_data.QueryValue<int>("list", ["a"]), _data.QueryStringValue<int>("a = 1")));
        Assert.True(_data.TryGetValue("#Database.list", out int count) && count == 3);
        Assert.Empty(TakeErrors());
        Assert.Equal(0, lua_gettop(L));
    }

    [Fact]
    public void A_query_that_fails_leaves_nothing_on_the_stack()
    {
        Assert.Throws<LuaException>(() => _data.GetTableIValues<Version>("mixed"));
        Assert.Throws<LuaException>(() => _data.QueryValue<Version>("5"));
        Assert.False(_data.TryGetValue<Version>("5", out _));
        Assert.Empty(TakeErrors());
        Assert.False(_data.TryGetValue<int>("none.x", out _));
        Assert.Equal(0, _data.QueryValue<int>("("));
        Assert.Equal((3, 0), (TakeErrors().Length, lua_gettop(L)));
    }
}
