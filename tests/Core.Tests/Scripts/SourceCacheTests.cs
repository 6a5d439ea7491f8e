/*
 * Checks when SourceCache compiles a script file anew, that runs of one compiled file keep their
 * environments apart, and how long a cache lives. The Load helper loads a file through the cache,
 * runs it and gives back its result as text, while a counter on FileUtils.onFileLoad tells real
 * file reads from cache hits. The debug switch changes the caching, so tests that depend on it set
 * it themselves, and Dispose puts the old value back.
 */
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class SourceCacheTests : ScriptFixture
{
    readonly bool _debug = UDebug.enabled;

    public override void Dispose()
    {
        UDebug.SetEnable(_debug, false);
        base.Dispose();
    }

    /// <summary>What the script gives back; one value must be on the stack, whatever happens.</summary>
    static string Load(string name, bool force = false)
    {
        // The height is kept so that the stack can be restored whether the load gave a function or
        // failed.
        int top = lua_gettop(L);
        bool loaded = SourceCache.Get(L).RawLoadFromFile(name, force);
        Assert.Equal(top + 1, lua_gettop(L));
        if (loaded) Assert.Equal(LUA_OK, lua_pcall(L, 0, 1, 0));
        string result = loaded ? lua_tostring(L, -1) : "none";
        lua_settop(L, top);
        return result;
    }

    [Fact]
    public void A_file_is_compiled_again_only_when_it_must_be()
    {
        int loads = 0;
        void Count(string file) => loads += file.EndsWith("ui/main.luac") ? 1 : 0;
        FileUtils.onFileLoad += Count;
        try
        {
            UDebug.SetEnable(false, false);
            Write("LuaRoot/ui/main.luac", "return 'old'");
            // Tuple members are evaluated from left to right, so loads is read after both calls.
            // Two loads of an unchanged file make one read.
            Assert.Equal(("old", "old", 1), (Load("ui/main"), Load("ui/main"), loads));
            Write("LuaRoot/ui/main.luac", "return 'new'");
            // The rewritten file is not noticed until a load is forced; that load also replaces
            // the cached version for the plain load after it.
            Assert.Equal(("old", "new", "new", 2), (Load("ui/main"), Load("ui/main", true), Load("ui/main"), loads));
            Write("LuaRoot/ui/main.luac", "return return");
            // A forced load that does not compile counts as a read but leaves the last good
            // version in the cache.
            Assert.Equal(("none", "new", 3), (Load("ui/main", true), Load("ui/main"), loads));
            Assert.Contains("Load lua failed: ui/main.luac, ui/main", Assert.Single(TakeErrors()));
            Write("LuaRoot/ui/main.luac", "return 'newer'");
            UDebug.SetEnable(true, false);
            // With debugging on, each load reads the file again, which takes the count from 3 to 5
            // and finds the change without force.
            Assert.Equal(("newer", "newer", 5), (Load("ui/main"), Load("ui/main"), loads));
            Assert.Equal(("none", "none"), (Load("ui/none"), Load("../main")));
        }
        finally
        {
            FileUtils.onFileLoad -= Count;
        }
    }

    /// <summary>
    /// Runs the shared file with the table given as first argument as its environment. The static
    /// field keeps the delegate alive for as long as a Lua state may call it.
    /// </summary>
    static readonly lua_CFunction s_runWith = static L =>
    {
        LuaTasker.RunFileOnMainThreadEx("shared", static (L, path) => SourceCache.Get(L).RawLoadFromFile(path, false), EnvType.Default, 1);
        return 0;
    };

    [Fact]
    public void Each_run_keeps_its_own_environment()
    {
        UDebug.SetEnable(false, false);
        LuaTasker.RegisterHostFunction("runWith", s_runWith);
        Write("LuaRoot/shared.lua", "if inner then runWith(inner) end function get() return owner end");
        // Running with b starts a nested run with c before b's own get is defined, so one compiled
        // file is active twice. Each get must still find the owner of its own table. b has no
        // runWith, so reading it has to fall through to the globals.
        Assert.Equal(LUA_OK, luaL_dostring(L, """
            a, b, c = { owner = 'a' }, { owner = 'b' }, { owner = 'c' }
            b.inner = c
            runWith(a)
            runWith(b)
            """));
        Assert.Equal("abc", Eval("a.get() .. b.get() .. c.get()"));
        Assert.Equal("nil", Eval("get"));
    }

    [Fact]
    public void All_threads_of_a_state_share_its_cache_which_ends_with_it()
    {
        SourceCache cache = SourceCache.Get(L);
        Assert.Same(cache, SourceCache.Get(lua_newthread(L)));
        // A closed cache refuses to load even for someone who still holds it, and TryGet does not
        // make a new one, unlike Get.
        SourceCache.Close();
        Assert.Null(SourceCache.TryGet(L));
        Assert.False(cache.RawLoadFromFile("any", false));

        cache = SourceCache.Get(L);
        LuaTasker.Uninitialize();
        LuaTasker.Initialize();
        Assert.False(cache.RawLoadFromFile("any", false));
        Assert.Null(SourceCache.TryGet(L));
    }
}
