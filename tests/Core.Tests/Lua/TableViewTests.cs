/*
 * Tests Table, a view of a Lua table that sits on the stack, through typed reads and writes,
 * sub-tables and globals. A view made here holds a stack slot until Remove or Dispose takes it
 * off, so the tests check the stack height too.
 */
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua.Tests;

public sealed class TableViewTests : LuaFixture
{
    [Fact]
    public void A_view_follows_its_table_on_the_stack_until_it_leaves()
    {
        lua_pushnil(L);
        lua_pushnil(L);
        var table = new Table(L);
        table.Set("k", "日本語");
        // The table moves from index 3 to 1, and the view has to find it there.
        lua_remove(L, 1);
        lua_remove(L, 1);
        lua_pushnil(L);
        Assert.Equal(("日本語", 1, 2), (table.Get<string>("k"), table.index, lua_gettop(L)));
        lua_pushvalue(L, 1);
        // Only the copy is left, at another index, and the view must still recognise it.
        lua_remove(L, 1);
        Assert.True(table.Remove());
        Assert.False(table.Remove());
        Assert.Empty(TakeErrors());
        Assert.Equal((1.5f, "", 0), (table.Get("k", 1.5f), table.Get("k", null), table.Length));
        Assert.Equal(["invalid table!", "invalid table!"], TakeErrors());
    }

    [Fact]
    public void Fields_and_elements_are_read_by_type()
    {
        Run("return setmetatable({ 11, 12, [0] = 10, no = false, t = { x = 1 } }, { __index = { d = 2.5 } })");
        var table = new Table(L, -1);
        // ArrayGet counts from 0 and Get from Lua's own index, so ArrayGet(0) is element 1.
        Assert.Equal((11, 12, 10, 2), (table.ArrayGet<int>(0), table.Get<int>(2), table.Get<int>(0), table.Length));
        Assert.Equal((2.5f, 0, 1.5f, 3), (table.Get<float>("d"), table.Get<int>("none"), table.Get("none", 1.5f), table.Get("none", 3)));
        Assert.True(table.TryGet("no", out bool no, true) && !no);
        table.ArraySet(2, 13);
        table.Set("o", (object)7);
        Assert.Equal((13, 7, 1), (table.Get<int>(3), table.Get<int>("o"), lua_gettop(L)));
        Assert.Equal(Table.Empty, table.GetSubTable("none"));
        using (Table inner = table.GetSubTable("t")) Assert.Equal(1, inner.Get<int>("x"));
        Assert.Equal(1, lua_gettop(L));
        // A failed conversion throws but must not leave the value on the stack.
        Assert.Throws<LuaException>(() => table.Get<System.Version>("o"));
        Assert.Equal(1, lua_gettop(L));
    }

    [Fact]
    public void A_global_table_is_made_where_there_is_none()
    {
        Run("n = 5");
        // The global holds a number, which the constructor replaces with a new table.
        using (var table = new Table(L, "n")) table.Set("x", true);
        Assert.Equal(("true", 0), (Eval("n.x"), lua_gettop(L)));
    }
}
