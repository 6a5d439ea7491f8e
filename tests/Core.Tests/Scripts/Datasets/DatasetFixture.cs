using System;
using System.IO;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

/// <summary>A database with the game's own module for tables.</summary>
public abstract class DatasetFixture : ScriptFixture
{
    protected static LuaDatabase Data => LuaDatabase.sharedInstance!;

    protected static byte[] Shipped(string file) => File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Content", file));

    protected override void Start()
    {
        base.Start();
        LuaDatabase.Open();
        Write("LuaRoot/DatabaseTool.lua", Shipped("DatabaseTool.lua"));
        Assert.Equal(LUA_OK, luaL_dostring(L, "DatabaseTool = require 'DatabaseTool'"));
        TakeErrors();
    }

    /// <summary>The value of an expression as the text of one line.</summary>
    protected static string Text(string expression) => Eval($"DatabaseTool.SerializeTable({expression}, true, true)");

    public override void Dispose()
    {
        int left = lua_gettop(L);
        LuaDatabase.Close();
        base.Dispose();
        Assert.Equal(0, left);
    }
}
