using System.Collections.Generic;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class DatabaseToolTests : DatasetFixture
{
    protected override void Start()
    {
        base.Start();
        luaL_dostring(L, """
            t = {
                'one', { 2, { true } }, nil, 4, name = 'a "quoted"\n\\line\0 名', ['end'] = 1, ['a b'] = false, [1.5] = 0.1, [-1] = 1 / 3,
                [true] = 1e300, big = 2^53 + 1, zero = {}, most = math.huge, least = -math.huge, ['1'] = '1', __name = 'x',
            }
            function same(a, b)
                if type(a) ~= 'table' or type(b) ~= 'table' then return a == b end
                for key, value in pairs(a) do if not same(value, b[key]) then return false end end
                for key in pairs(b) do if a[key] == nil then return false end end
                return true
            end
            """);
    }

    LuaTinker.Table Global(string name) => new(L, name);

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public void What_is_written_reads_back_the_same(bool skipNewLines, bool compact)
    {
        using LuaTinker.Table table = Global("t");
        string text = Data.SerializeTable(table, skipNewLines, compact);
        Assert.Equal(skipNewLines, !text.Contains('\n'));
        using LuaTable read = Data.DeserializeTable(text)!;
        read.PushToStack();
        lua_setglobal(L, "read");
        Assert.Equal("true", Eval("same(t, read)"));
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void Texts_have_one_form()
    {
        Assert.Equal("{1,{[3]=3,b=2},a=\"x\"}", Text("{ 1, { b = 2, [3] = 3 }, a = 'x' }"));
        Assert.Equal("{\n    1,\n    a = {\n        b = {}\n    }\n}", Eval("DatabaseTool.SerializeTable { 1, a = { b = {} } }"));
        Assert.Equal("{1: \"x\", \"a\": True, \"n\": float(\"nan\")}", Eval("DatabaseTool.SerializeTableToPythonDict({ 'x', a = true, n = 0 / 0 }, true)"));
        Data.SetNumberSerializedFormat("%.2f");
        Assert.Equal("{[0.125]=0,1,0.33}", Text("{ 1, 1 / 3, [0.125] = 0 }"));
        Data.SetNumberSerializedFormat("%s!");
        Assert.Contains("'%s!' writes no numbers", TakeErrors()[0]);
        Data.SetNumberSerializedFormat("");
        Assert.Equal("{0.1}", Text("{ 0.1 }"));
    }

    [Fact]
    public void What_has_no_text_form_is_an_error()
    {
        luaL_dostring(L, "self = {} self.self = self code = { f = print }");
        foreach (string name in new[] { "self", "code" })
        {
            using LuaTinker.Table table = Global(name);
            Assert.Equal("", Data.SerializeTable(table));
            Assert.Contains("cannot be written as text", Assert.Single(TakeErrors()));
            Data.PrintDataset(table);
            Assert.Empty(TakeErrors());
        }
        Assert.Null(Data.DeserializeTable(""));
        foreach (string text in new[] { "{", "5", "{ os.exit() }", "{}, x", "\u001bLua" })
        {
            Assert.True(Data.DeserializeTable(text) == null || text == "{}, x", text);
            Assert.Equal(text == "{}, x" ? 0 : 1, TakeErrors().Length);
        }
    }

    [Fact]
    public void Visitors_get_the_keys_of_their_kind_in_order()
    {
        var seen = new List<object>();
        using LuaTinker.Table table = Global("t");
        Assert.False(Data.VisitDataset(table, (int key, object _) => seen.Add(key), (double key, double _) => seen.Add(key),
            (string key, string _) => seen.Add(key), null, false));
        Assert.Equal([-1, 1, 1.5, 2, 4, "1", "a b", "big", "end", "least", "most", "name", "zero"], seen);

        seen.Clear();
        Assert.True(Data.VisitDataset(table, (int key, object value) =>
        {
            seen.Add(key);
            return value is 4;
        }, null, null, null, true));
        Assert.Equal([-1, 1, 2, 1, 2, 1, 4], seen);
        Assert.Empty(TakeErrors());
    }

    static int s_count;

    [Fact]
    public void Functions_visit_without_conversion()
    {
        s_count = 0;
        int own = 0;
        using LuaTinker.Table table = Global("t");
        Assert.False(Data.WalkDataset(table, static L => 0 * ++s_count, L => 0 * ++own, null, static L => 0 * ++s_count, false));
        Assert.Equal((14, 0), (s_count, own));
        using var visitor = new LuaTinker.Table(L);
        Assert.False(Data.WalkDataset_Default(LuaTinker.Table.Empty, visitor) || Data.WalkDataset_Default(table, visitor));
    }
}
