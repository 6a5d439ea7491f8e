/*
 * Checks how LuaStartup brings up a Lua state: the DatabaseTool script is loaded, then Startup.lua
 * runs once for that state. Start replaces the init hook so that note is registered in each new
 * state, and writes a small DatabaseTool; a test then supplies Startup.lua as a loose file or
 * through the package hooks. The hooks are static, so Dispose shuts the state down first and then
 * puts them back.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class StartupTests : ScriptFixture
{
    /// <summary>
    /// Field initializers run before constructor bodies, so the old hook is saved before Start can
    /// replace it.
    /// </summary>
    readonly Action<nint>? _before = LuaInitHook.onLuaInit;

    protected override void Start()
    {
        LuaInitHook.onLuaInit = static _ => LuaTasker.RegisterHostFunction("note", s_note);
        Write("LuaRoot/DatabaseTool.lua", "return { from = 'tool' }");
    }

    public override void Dispose()
    {
        LuaStartup.Uninitialize();
        LuaInitHook.onLuaInit = _before;
        StreamingAssetsLoader.SetPackageFileSizeHook(null);
        StreamingAssetsLoader.SetFindPackageFileHook(null);
        base.Dispose();
    }

    [Fact]
    public void The_first_script_runs_once_for_each_state()
    {
        byte[] packed = "note('packed')"u8.ToArray();
        // A size of -1 tells the loader that the package lacks the file. While the loose
        // Startup.lua exists it wins over the packed one, which is used once the loose file is
        // deleted.
        StreamingAssetsLoader.SetPackageFileSizeHook(name => name == "LuaRoot/Startup.lua" ? packed.Length : -1);
        StreamingAssetsLoader.SetFindPackageFileHook(_ => (packed.Length, new MemoryStream(packed)));
        Write("LuaRoot/Startup.lua", "note(DatabaseTool.from, USE_NATIVE_LUA, type(LuaThread), type(createtable), Database.__name) left = 1 return 1, 2");
        LuaStartup.Initialize();
        // The script returns two values, and the stack must be empty all the same.
        Assert.Equal(("tool true table function Database", 0), (TakeNotes(), lua_gettop(L)));
        LuaStartup.Initialize();
        LuaStartup.Ensure();
        Assert.Equal("", TakeNotes());

        File.Delete(Path.Combine(ProjectPath.writableStreamingAssets, "LuaRoot/Startup.lua"));
        LuaStartup.ReInitialize();
        // left was set in the old state; nil shows that ReInitialize made a new one.
        Assert.Equal(("packed", "nil"), (TakeNotes(), Eval("left")));
        LuaStartup.Uninitialize();
        Assert.False(LuaTasker.hasInitialized);
        // Ensure starts again both after Uninitialize and after the database was closed, hence
        // "packed" twice.
        LuaStartup.Ensure();
        LuaDatabase.Close();
        LuaStartup.Ensure();
        Assert.Equal("packed|packed", TakeNotes());
        Assert.Empty(TakeErrors());
        // After several starts the hook holds the test's own handler and one more, so starting
        // again does not add handlers repeatedly.
        Assert.Equal(2, LuaInitHook.onLuaInit!.GetInvocationList().Length);
    }

    /// <summary>
    /// In the first two rows the tool script fails and the first script runs nevertheless. In the
    /// last two the first script itself fails, once while running, with a traceback, and once while
    /// compiling, with file and line. The state stays usable in all four.
    /// </summary>
    [Theory]
    [InlineData("error('tool')", "note('first')", "tool", "first")]
    [InlineData("return return", "note('first')", "DatabaseTool.lua:1:", "first")]
    [InlineData("return {}", "local function deep() error('start') end deep()", "in function 'deep'", "")]
    [InlineData("return {}", "return return", "Startup.lua:1:", "")]
    public void A_failure_is_reported_and_the_state_stays(string tool, string first, string error, string notes)
    {
        Write("LuaRoot/DatabaseTool.lua", tool);
        Write("LuaRoot/Startup.lua", first);
        LuaStartup.Initialize();
        Assert.Contains(error, Assert.Single(TakeErrors()));
        Assert.Equal((notes, 0, "2"), (TakeNotes(), lua_gettop(L), Eval("1 + 1")));
    }

    [Fact]
    public void Scripts_give_tables_for_dictionaries()
    {
        // The first member of the result tells whether the rule applies. The delegate is kept in a
        // variable because Remove needs the same one that was added, and it is added before
        // Initialize to show that startup leaves other rules in place.
        LuaTinker.Hooks.ReadObject readVersion = static (_, _, luaType, type) => (luaType == LUA_TNUMBER && type == typeof(Version), new Version(1, 2));
        LuaTinker.Hooks.FP_ReadObject.Add(readVersion);
        LuaStartup.Initialize();
        Assert.Equal(LUA_OK, luaL_dostring(L, "return 1"));
        Assert.Equal(new Version(1, 2), LuaTinker.ReadObjectAsType(L, typeof(Version), -1));   // by the game's rule
        LuaTinker.Hooks.FP_ReadObject.Remove(readVersion);
        lua_settop(L, 0);
        Assert.Equal(LUA_OK, luaL_dostring(L, "return { __name = 'x', flag = true, number = 1.5, text = 'a', empty = '', list = {}, 'first' }"));
        string Read<TValue>() where TValue : class =>
            string.Join(' ', ((Dictionary<string, TValue>)LuaTinker.ReadObjectAsType(L, typeof(Dictionary<string, TValue>), -1)!)
                .OrderBy(static field => field.Key, StringComparer.Ordinal).Select(static field => $"{field.Key}={field.Value}"));
        // As strings, the flag, the empty text and the list are left out, and 1.5 becomes text. As
        // objects, the flag and the empty text are kept. __name and the entry without a text key
        // appear in neither.
        Assert.Equal("number=1.5 text=a", Read<string>());
        Assert.Equal("empty= flag=True number=1.5 text=a", Read<object>());
        Assert.Equal(1, lua_gettop(L));
    }
}
