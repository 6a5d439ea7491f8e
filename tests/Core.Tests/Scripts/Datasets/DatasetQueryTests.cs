using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class DatasetQueryTests : DatasetFixture
{
    protected override void Start()
    {
        base.Start();
        luaL_dostring(L, "Database.a = setmetatable({ n = '12', f = 0.1, t = {}, yes = true, ['名'] = 2.5 }, { __index = { d = 7, s = 'default' } })");
    }

    [Fact]
    public void Fields_are_read_by_texts_and_bytes_alike()
    {
        using LuaDatabase.Query query = Data.CreateQuery("a", "test")!;
        Assert.Equal(("test", true), (query.tag, query.IsTable()));
        Assert.Equal((12, "12", 12, "12"), (query.GetInt("n"), query.GetString("n"), query.GetInt("n"u8), query.GetString("n"u8)));
        Assert.Equal((null, 0, true, true), (query.GetString("t"), query.GetInt("t"), query.GetBoolean("t"), query.RawGetBoolean("yes")));
        Assert.Equal((7, 0, "default", ""), (query.GetInt("d"), query.RawGetInt("d"), query.GetString("s"), query.RawGetString("s")));
        Assert.Equal((0.1f, 0.1, 2.5), (query.RawGetFloat("f"), query.GetNumber("f"), query.RawGetNumber("名")));
        Assert.Equal("default", Marshal.PtrToStringUTF8(query.GetStringPtr("s", out int length), length));
        Assert.Equal("2.5", Marshal.PtrToStringUTF8(query.GetStringPtr("名", out length), length));
        Assert.Equal((0, 0), (query.RawGetStringPtr("s", out length), length));
        int top = lua_gettop(L);
        query.GetField("d");
        Assert.Equal((7, top + 1), (lua_tointeger(L, -1), lua_gettop(L)));
        lua_settop(L, 0);
        Assert.Equal((7, 7f), (query.GetInt("d"), query.ToTable().Get<float>("d")));
    }

    [Fact]
    public void A_query_without_a_table_reads_nothing()
    {
        using (LuaDatabase.Query query = Data.CreateQuery("none", "first")!)
        {
            Assert.False(query.Validate());
            Assert.Equal((0, "", false), (query.GetInt("n"), query.GetString("n"), query.ToTable().Validate()));
        }
        Assert.Equal(0, lua_gettop(L));
        lua_getglobal(L, "Database");
        LuaDatabase.Query next = Data.CreateQuery(-1, null)!;
        Assert.Equal((null, "Database"), (next.tag, next.GetString("__name")));
        next.Dispose();
        next.Dispose();
        lua_settop(L, 0);
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void A_forgotten_query_leaves_the_stack()
    {
        MainDispatcher.Create();
        Forget();
        Assert.NotEqual(0, lua_gettop(L));
        GC.Collect();
        GC.WaitForPendingFinalizers();
        TestHost.Get().Step(0.01);
        Assert.Equal(0, lua_gettop(L));

        [MethodImpl(MethodImplOptions.NoInlining)]
        static void Forget() => Assert.Equal(12, Data.CreateQuery("a", null)!.GetInt("n"));
    }

    [Fact]
    public void A_query_outlives_its_state()
    {
        LuaDatabase.Query query = Data.CreateQuery("a", null)!;
        LuaTasker.Uninitialize();
        Assert.Equal((0, "", false), (query.GetInt("n"), query.GetString("n"), query.Validate()));
        query.GetField("n");
        query.Dispose();
        LuaTasker.Initialize();
    }
}
