/*
 * Checks how script names become files, which of several candidates is loaded, and which content
 * is allowed to run. The tests write loose files through the fixture's Write and imitate the
 * package with two StreamingAssetsLoader hooks, one giving a size and one the content. Hooks and
 * debug mode outlast a test, so Dispose puts them back before the fixture ends the scheduler. The
 * last test covers the text that DumpStack makes of a Lua stack.
 */
using System;
using System.IO;
using Morvek.Base;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class ScriptFileTests : ScriptFixture
{
    /// <summary>
    /// Field initializers run before the base constructor, so this holds the mode from before the
    /// fixture's set-up.
    /// </summary>
    readonly bool _debug = UDebug.enabled;

    public override void Dispose()
    {
        IsTrustedChunk = null;
        UDebug.SetEnable(_debug, false);
        StreamingAssetsLoader.SetPackageFileSizeHook(null);
        StreamingAssetsLoader.SetFindPackageFileHook(null);
        base.Dispose();
    }

    /// <summary>
    /// An empty expected name means that nothing was found. Without debug mode "one.luax" still
    /// gives one.lua, as no compiled form exists; the dot in "v1.2/deep" belongs to the folder and
    /// is no extension. "None.LUAC" comes back unchanged although no such file is written, while
    /// rooted names and those with ".." are refused.
    /// </summary>
    [Theory]
    [InlineData(true, "both", "both.lua")]
    [InlineData(false, "both", "both.luac")]
    [InlineData(false, "one.luax", "one.lua")]
    [InlineData(true, "v1.2/deep", "v1.2/deep.lua")]
    [InlineData(true, "None.LUAC", "None.LUAC")]
    [InlineData(true, "none", "")]
    [InlineData(true, "../LuaRoot/both", "")]
    [InlineData(true, "/both", "")]
    [InlineData(true, "../both.luac", "")]
    [InlineData(true, "c:\\both", "")]
    public void The_debug_mode_chooses_between_source_and_compiled_form(bool debug, string name, string expected)
    {
        foreach (string file in new[] { "both.lua", "both.luac", "one.lua", "v1.2/deep.lua" }) Write("LuaRoot/" + file, "");
        UDebug.SetEnable(debug, false);
        Assert.Equal(expected, LuaTinker.FixSourceFileName(name, out bool compiled));
        // For an empty result the compiled flag is left out of the comparison, as both sides are
        // then false.
        Assert.Equal(expected.EndsWith("c", StringComparison.OrdinalIgnoreCase), compiled && expected != "");
    }

    [Fact]
    public void A_wrong_native_file_test_is_noted_once_and_not_asked_again()
    {
        Write("LuaRoot/there.lua", "");
        Func<string, bool>? before = NativeAPI.Func_IsFile;
        int asked = 0;
        // The counter never falls below zero, so this denies every file and counts the questions.
        // All three reads must succeed nevertheless, after a single question.
        NativeAPI.Func_IsFile = _ => ++asked < 0;
        try
        {
            for (int i = 0; i < 3; i++) Assert.True(LuaTinker.FileReadable(new System.Text.StringBuilder("there.lua")));
            Assert.Equal(1, asked);
        }
        finally
        {
            NativeAPI.Func_IsFile = before;
        }
    }

    [Fact]
    public void Scripts_load_others_from_loose_files_and_the_package()
    {
        // Some editors begin a file with this mark.
        byte[] packed = "\uFEFFreturn 'packed ' .. tostring(x)"u8.ToArray();
        // The package claims loose.lua too, so the answer 'loose' further down shows that the
        // loose file goes first. Minus one stands for a file the package lacks.
        StreamingAssetsLoader.SetPackageFileSizeHook(name => name is "LuaRoot/a/b.lua" or "LuaRoot/loose.lua" ? packed.Length : -1);
        StreamingAssetsLoader.SetFindPackageFileHook(_ => (packed.Length, new MemoryStream(packed)));
        Write("LuaRoot/loose.lua", "return 'loose', 2");
        Write("LuaRoot/bad.lua", "return return");
        Write("LuaRoot/waits.lua", "yield() return 'waited', 3");
        Assert.Equal("packed nil", Eval("require 'a.b'"));
        Assert.Equal("loose", Eval("require 'loose'"));
        // The chunk sees only the table given as its environment, which is why tostring has to be
        // handed over along with x.
        Assert.Equal("packed 5", Eval("LuaTinker.LoadFile('a/b', '', { x = 5, tostring = tostring })()"));
        Assert.Equal("loose 2", Eval("table.concat({ LuaTinker.DoFile('loose') }, ' ')"));
        Assert.Contains("bad.lua:1:", Eval("select(2, pcall(require, 'bad'))"));
        // LoadFile returns its error as a second value, whereas require and DoFile raise theirs
        // and need pcall.
        Assert.Contains("bad.lua:1:", Eval("select(2, LuaTinker.LoadFile('bad'))"));
        Assert.Contains("no script '../x'", Eval("select(2, pcall(LuaTinker.DoFile, '../x'))"));
        // The loaded file yields inside DoFile, so its values arrive only after the scheduler has
        // run once more.
        Run("function main() note(LuaTinker.DoFile('waits')) end");
        LuaTasker.Run(1);
        Assert.Equal("waited 3", TakeNotes());
    }

    [Fact]
    public void A_script_of_the_copy_that_nobody_has_signed_is_passed_by()
    {
        byte[] packed = "return 'installed'"u8.ToArray();
        StreamingAssetsLoader.SetPackageFileSizeHook(name => name == "LuaRoot/a.lua" ? packed.Length : -1);
        StreamingAssetsLoader.SetFindPackageFileHook(_ => (packed.Length, new MemoryStream(packed)));
        // Both loose files exist, but only b.lua passes here; a.lua therefore has to come from the
        // package. The fixture's Dispose restores the usual check.
        ScriptFile.IsSigned = static (name, _) => name == "LuaRoot/b.lua";
        Write("LuaRoot/a.lua", "return 'planted'");
        Write("LuaRoot/b.lua", "return 'updated'");
        Assert.Equal("installed updated", Eval("require 'a' .. ' ' .. require 'b'"));
        Assert.Equal("installed", Eval("LuaTinker.DoFile('a')"));
        // The package would find it so, and the list has the name of the file.
        Assert.Equal("updated", Eval("LuaTinker.DoFile('B')"));
    }

    [Fact]
    public void A_compiled_script_runs_only_when_its_digest_is_signed()
    {
        Assert.Equal(LUA_OK, luaL_loadstring(L, "function main() note('compiled') end"));
        var chunk = new MemoryStream();
        unsafe
        {
            // The writer may be called many times, with a block that is valid only during the
            // call, so each is copied at once. Returning 0 lets the dump go on; the final 0 keeps
            // the debug information.
            lua_dump(L, (_, block, size, _) =>
            {
                chunk.Write(new ReadOnlySpan<byte>((void*)block, (int)size));
                return 0;
            }, 0);
        }
        lua_settop(L, 0);
        // Chunks can be shipped without the names of their variables; the last one is that of the environment.
        chunk.SetLength(chunk.Length - "\x05\0\0\0\0\0\0\0_ENV\0".Length);
        chunk.Position = chunk.Length;
        // Thirteen bytes were cut off and eight zero bytes take their place, so the chunk ends up
        // five bytes shorter.
        chunk.Write(new byte[sizeof(long)]);
        Write("LuaRoot/game.luac", chunk.ToArray());
        int id = 0;
        Assert.Equal(LuaTasker.ResultCode.CompileError, LuaTasker.RunFile("game", ref id));
        // Only exactly these bytes are accepted. The same file was refused just before, so the
        // hook alone makes the difference.
        IsTrustedChunk = bytes => bytes.SequenceEqual(chunk.ToArray());
        Assert.Equal(LuaTasker.ResultCode.OK, LuaTasker.RunFile("game", ref id));
        Assert.Equal("compiled", TakeNotes());
    }

    [Fact]
    public void The_stack_is_described_without_changing_it()
    {
        Assert.Equal("LuaDumpStack: size = 0\n\n", LuaTinker.DumpStack(L, false));
        lua_pushnumber(L, 1.5);
        lua_pushstring(L, "text");
        lua_pushboolean(L, true);
        lua_pushnil(L);
        Assert.Equal("LuaDumpStack: size = 4\n\n[4] = nil\n[3] = Boolean: True\n[2] = String, text\n[1] = Number: 1.5\n", LuaTinker.DumpStack(L, false));
        // Reading a number with lua_tostring would turn it into a string in its slot; the type of
        // slot 1 shows that this did not happen.
        Assert.Equal((4, LUA_TNUMBER), (lua_gettop(L), lua_type(L, 1)));
        lua_settop(L, 0);
    }
}
