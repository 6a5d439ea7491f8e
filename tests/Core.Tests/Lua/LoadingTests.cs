/*
 * Checks how source and compiled chunks get into a Lua state: from a path, from a buffer, through
 * reader and writer callbacks, and through the package hooks. Each test writes what it needs to
 * its own temporary folder, and Compile turns source into a binary chunk by way of Lua's
 * string.dump. Binary chunks are refused unless the static IsTrustedChunk delegate accepts their
 * bytes. That delegate and the package hooks are shared by the whole process, so Dispose resets
 * them before the state is closed.
 */
using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Text;
using Morvek.Base;
using Morvek.Tests;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class LoadingTests : LuaFixture
{
    /// <summary>
    /// The prefix is not ASCII, so the paths below also test the conversion of file names.
    /// </summary>
    readonly string _folder = Directory.CreateTempSubdirectory("脚本-").FullName;

    public override void Dispose()
    {
        IsTrustedChunk = null;
        StreamingAssetsLoader.SetPackageFileSizeHook(null);
        StreamingAssetsLoader.SetFindPackageFileHook(null);
        Directory.Delete(_folder, true);
        base.Dispose();
    }

    string Write(string name, ReadOnlySpan<byte> content)
    {
        string path = Path.Combine(_folder, name);
        File.WriteAllBytes(path, content);
        return path;
    }

    /// <summary>
    /// Dumps the chunk inside Lua and fetches it as hex digits, because raw bytes would not survive
    /// being read as text. The outer parentheses drop gsub's second result, the count, so that one
    /// string is left to pop. The chunk must not contain two closing brackets in a row, which would
    /// end the long string early.
    /// </summary>
    byte[] Compile(string chunk)
    {
        Run("return (string.dump(load[[" + chunk + "]]):gsub('.', function(c) return ('%02x'):format(c:byte()) end))");
        byte[] bytes = Convert.FromHexString(lua_tostring(L, -1));
        lua_pop(L, 1);
        return bytes;
    }

    [Fact]
    public void A_file_is_compiled_under_its_name()
    {
        string path = Write("数.lua", Encoding.UTF8.GetBytes("\ufeff#!/usr/bin/lua\nreturn debug.getinfo(1, 'S').source, debug.getinfo(1, 'l').currentline"));
        Assert.Equal(LUA_OK, luaL_dofile(L, path));
        Assert.Equal(("@" + path, 2), (lua_tostring(L, 1), lua_tointeger(L, 2)));
        Assert.Equal(LUA_ERRSYNTAX, luaL_loadfilex(L, path, "b"));
        Assert.Equal(LUA_OK, luaL_loadfilex(L, path, ""));
        Assert.Equal(LUA_ERRFILE, luaL_loadfile(L, path + "x"));
        Assert.Contains("数.luax", lua_tostring(L, -1));
    }

    [Fact]
    public void A_compiled_chunk_is_loaded_only_when_it_is_trusted()
    {
        byte[] chunk = Compile("return 7");
        string path = Write("a.luac", chunk);
        Assert.Equal(LUA_ERRSYNTAX, luaL_loadfile(L, path));
        Assert.Equal(LUA_ERRSYNTAX, luaL_loadbuffer(L, chunk, chunk.Length, "a"));
        IsTrustedChunk = bytes => bytes.SequenceEqual(chunk);
        Assert.Equal(LUA_OK, luaL_dofile(L, path));
        Assert.Equal(7, lua_tointeger(L, -1));
        // The delegate compares with this same array, so changing its last byte makes the
        // unchanged file on disk untrusted.
        chunk[^1]++;
        Assert.Equal(LUA_ERRSYNTAX, luaL_loadfile(L, path));
    }

    /// <summary>
    /// Each expression must come to nil: the parentheses around it keep only the first result of a
    /// failed load, a failed pcall turns into nil through "and 1 or nil", and the last case is nil
    /// only if all three functions are missing.
    /// </summary>
    [Theory]
    [InlineData("load(string.dump(print and function() end))")]
    [InlineData("load(string.dump(function() end), 'x', 'b')")]
    [InlineData("loadfile(file)")]
    [InlineData("pcall(dofile, file) and 1 or nil")]
    [InlineData("pcall(require, 'a') and 1 or nil")]
    [InlineData("os.execute or io.popen or package.loadlib")]
    public void Scripts_get_no_compiled_chunk_and_no_program(string expression)
    {
        lua_pushstring(L, Write("a.lua", Compile("return 7")));
        lua_setglobal(L, "file");
        lua_pushstring(L, _folder + "/?.lua");
        lua_setglobal(L, "path");
        Run("package.path = path");
        Assert.Equal("nil", Eval("(" + expression + ")"));
    }

    [Fact]
    public void A_function_is_written_and_read_in_blocks()
    {
        var dumped = new MemoryStream();
        Run("return function() return 7 end");
        // The writer may be called several times with consecutive blocks; returning 0 asks for the
        // next.
        Assert.Equal(0, lua_dump(L, (_, block, size, _) =>
        {
            for (int i = 0; i < (int)size; i++) dumped.WriteByte(Marshal.ReadByte(block, i));
            return 0;
        }, 0));
        IsTrustedChunk = static _ => true;
        byte[] chunk = dumped.ToArray();
        // Lua reads a block after the reader has returned, so the bytes lie in unmanaged memory,
        // which does not move, and are freed only after the load.
        nint copy = Marshal.AllocHGlobal(chunk.Length);
        Marshal.Copy(chunk, 0, copy, chunk.Length);
        int at = 0;
        Assert.Equal(LUA_OK, lua_load(L, (nint _, nint _, out nuint size) =>
        {
            // Gives out at most 10 bytes; 25 would come as 10, 10, 5 and then 0, which ends the
            // load. As the position has already moved on, the size is subtracted again to find the
            // start of the block.
            size = (nuint)Math.Min(10, chunk.Length - at);
            at += (int)size;
            return copy + at - (int)size;
        }, 0, "blocks", "b"));
        Marshal.FreeHGlobal(copy);
        lua_call(L, 0, 1);
        Assert.Equal(7, lua_tointeger(L, -1));
    }

    [Fact]
    public void Scripts_still_load_text()
    {
        Write("m.lua", "return { name = ... }"u8);
        lua_pushstring(L, _folder + "/?.lua");
        lua_setglobal(L, "path");
        Run("package.path = path");
        // A required module gets its name as its vararg, hence "m"; the fourth argument of load is
        // the chunk's environment, hence 5.
        Assert.Equal("m 5", Eval("require('m').name .. ' ' .. load('return x', 'c', nil, { x = 5 })()"));
    }

    [Fact]
    public void A_script_comes_from_loose_files_or_the_package_and_from_nowhere_else()
    {
        byte[] script = "return 3"u8.ToArray();
        // Matches by ending, so it would find "../packed.lua" too: the rooted and climbing paths
        // below must be refused for their form, not because the hook lacks them.
        long Size(string name) => name.EndsWith("packed.lua") ? script.Length : name.EndsWith("empty.lua") ? 0 : -1;
        StreamingAssetsLoader.SetPackageFileSizeHook(Size);
        StreamingAssetsLoader.SetFindPackageFileHook(name => (Size(name), new MemoryStream(script)));
        Assert.Equal(ThreadStatus.LUA_OK, Lua.L_LoadFile("packed.lua"));
        Assert.Equal(ThreadStatus.LUA_OK, Lua.L_LoadFile(InstalledPackage.Script));
        lua_call(L, 0, 1);
        Assert.Equal(InstalledPackage.Result, lua_tostring(L, -1));
        lua_settop(L, 0);
        foreach (string name in new[] { "empty.lua", "none.lua", "../packed.lua", "/packed.lua", "C:\\packed.lua", "a\\..\\..\\packed.lua" })
        {
            Assert.Equal((ThreadStatus.LUA_ERRFILE, 0), (Lua.L_LoadFile(name), lua_gettop(L)));
        }
    }
}
