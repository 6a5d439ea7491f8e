/*
 * Tests how managed objects become Lua userdata and come back, and when each side lets go of them.
 * PushGlobal and Global move an object through a global variable and leave the stack as it was, so
 * a test can drop the variable from a script and force a collection. Class instances keep their
 * identity, value types are copied and compared by content, and destroyed engine objects turn into
 * nil. The later tests cover finalisers that run late, twice, on the wrong value or while the
 * state closes.
 */
using System;
using System.Numerics;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua.Tests;

public sealed class ObjectCacheTests : LuaFixture
{
    /// <summary>Equal to every other of its class.</summary>
    sealed class Same
    {
        /// <summary>
        /// Makes a cache that looks objects up by Equals fail, since it would give two instances
        /// the same userdata.
        /// </summary>
        public override bool Equals(object? obj) => obj is Same;
        public override int GetHashCode() => 1;
    }

    void PushGlobal(string name, object? o)
    {
        lua_pushobject(L, o);
        lua_setglobal(L, name);
    }

    /// <summary>
    /// Gives null for a Lua value that holds no managed object, such as the function print.
    /// </summary>
    object? Global(string name)
    {
        lua_getglobal(L, name);
        object? o = lua_toobject(L, -1);
        lua_pop(L, 1);
        return o;
    }

    [Fact]
    public void An_object_has_one_userdata_and_comes_back_as_itself()
    {
        object a = new Same(), b = new Same();
        PushGlobal("a", a);
        PushGlobal("again", a);
        PushGlobal("b", b);
        // Even Lua's == tells the two apart, although Equals calls them equal.
        Assert.Equal("true false false", Eval("rawequal(a, again)") + " " + Eval("rawequal(a, b)") + " " + Eval("a == b"));
        Assert.Same(a, Global("a"));
        Assert.Same(b, Global("b"));
        Assert.Equal((0, null), (lua_gettop(L), Global("print")));
    }

    [Fact]
    public void A_value_is_copied_each_time_and_equal_by_what_is_in_it()
    {
        object box = new Vector2(1, 2);
        PushGlobal("v", box);
        PushGlobal("w", box);
        PushGlobal("other", new Vector2(1, 3));
        Assert.Equal("false true false", Eval("rawequal(v, w)") + " " + Eval("v == w") + " " + Eval("v == other"));
        // Each read makes a new box, so a caller cannot change the value that Lua holds through
        // it.
        Assert.NotSame(box, Global("v"));
        Assert.Equal(box, Global("v"));
        Run("v = nil collectgarbage()");
        Assert.Equal(box, Global("w"));
    }

    [Fact]
    public void A_destroyed_engine_object_is_nil()
    {
        var o = new Engine.GameObject("short-lived");
        PushGlobal("o", o);
        Engine.EngineObject.DestroyImmediate(o);
        PushGlobal("again", o);
        Assert.Equal("nil", Eval("again"));
    }

    [Fact]
    public void Lua_keeps_an_object_alive_until_it_collects_the_userdata()
    {
        // The object is created in a function of its own so that no local variable of the test can
        // keep it alive past the first collection.
        WeakReference Push()
        {
            var o = new object();
            PushGlobal("o", o);
            return new WeakReference(o);
        }

        WeakReference reference = Push();
        GC.Collect();
        Assert.True(reference.IsAlive);
        Run("o = nil collectgarbage()");
        GC.Collect();
        Assert.False(reference.IsAlive);
    }

    [Fact]
    public void An_object_pushed_while_its_old_userdata_dies_keeps_its_new_one()
    {
        var o = new object();
        PushGlobal("o", o);
        // Finalisers run in the reverse order of their marking: this one pushes the object before the old userdata's own has run.
        lua_register(L, "push", L =>
        {
            lua_pushobject(L, o);
            lua_setglobal(L, "revived");
            return 0;
        });
        // When the old userdata's finaliser runs, the object already belongs to a newer userdata.
        // It must not remove that entry, or the object would be lost to "revived".
        Run("local t = setmetatable({}, { __gc = function() push() end }) o = nil t = nil collectgarbage() collectgarbage()");
        Assert.Same(o, Global("revived"));
    }

    [Fact]
    public void Scripts_cannot_break_the_cache_through_its_collectors()
    {
        var o = new object();
        PushGlobal("o", o);
        lua_newtable(L);
        ObjectCache.AddGCCallback(L, -1, static _ => { }, false);
        lua_setglobal(L, "t");
        // Scripts can get at the collector and call it with a foreign userdata, twice with the
        // same object, or with nothing; Run fails the test if any call raises an error.
        Run("gc = getmetatable(o).__gc gc(io.stdout) gc(o) gc(o) gc()");
        Run("gc = getmetatable(t['<gc_callback>']).__gc gc(io.stdout) gc(o) gc(t['<gc_callback>']) gc(t['<gc_callback>'])");
        // Collected by hand, the old userdata reads as null, but pushing the object again must
        // give a working one.
        Assert.Null(Global("o"));
        PushGlobal("o", o);
        Assert.Same(o, Global("o"));
    }

    [Fact]
    public void A_busy_script_leaves_few_dead_objects_behind()
    {
        lua_register(L, "make", static L =>
        {
            lua_pushobject(L, new object());
            return 1;
        });
        // Measures Lua's memory against a base of 1000 live objects while 200,000 more are made
        // and dropped, sampling every 100. With a base of 100 KB, the peak may reach 800 KB but
        // not more.
        Run("""
            most, kept = 0, {}
            for i = 1, 1000 do kept[i] = make() end
            collectgarbage()
            local before = collectgarbage('count')
            for i = 1, 200000 do
                make()
                if i % 100 == 0 then most = math.max(most, collectgarbage('count') / before) end
            end
            """);
        Assert.InRange(double.Parse(Eval("most"), System.Globalization.CultureInfo.InvariantCulture), 1, 8);
    }

    [Fact]
    public void The_callback_of_a_table_runs_when_it_is_collected()
    {
        nint collected = 0;
        lua_newtable(L);
        // Taken while the table is alive, to compare with the pointer that the callback gets after
        // its death.
        nint table = lua_topointer(L, -1);
        Assert.True(ObjectCache.AddGCCallback(L, -1, pointer => collected = pointer, false));
        // A table takes one callback; the second is refused, so -1 must never show up.
        Assert.False(ObjectCache.AddGCCallback(L, -1, _ => collected = -1, false));
        lua_gc(L, LUA_GCCOLLECT, 0);
        Assert.Equal(0, collected);
        lua_settop(L, 0);
        lua_gc(L, LUA_GCCOLLECT, 0);
        Assert.Equal(table, collected);
    }

    [Fact]
    public void A_closed_state_leaves_nothing_for_the_next_at_its_address()
    {
        var o = new object();
        // Twenty rounds give the allocator many chances to reuse a closed state's address, where
        // leftover cache entries would be taken for those of the new state.
        for (int i = 0; i < 20; i++)
        {
            NLuaState state = NLuaState.NewState();
            state.L_OpenLibs();
            lua_register(state, "push", L =>
            {
                lua_pushobject(L, o);
                return 1;
            });
            // The last finaliser asks for the cache when that is gone.
            Assert.Equal(0, luaL_dostring(state, "last = setmetatable({}, { __gc = function() push() end }) o = push()"));
            lua_getglobal(state, "o");
            Assert.Same(o, lua_toobject(state, -1));
            state.Close();
        }
    }
}
