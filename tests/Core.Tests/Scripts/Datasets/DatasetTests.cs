using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class DatasetTests : DatasetFixture
{
    readonly List<string> _events = [];

    public DatasetTests()
    {
        LuaDatabase.datasetLoadedCallback += NoteLoading;
        LuaDatabase.datasetUnloadEvent += NoteEnd;
        Write("Database/items/weapons.lua", "return { sword = { 5, { name = 'long' } }, [2] = 'two', [1.5] = true, ['7'] = 1, [-3] = 0 }");
        Write("Database/items/armor.lua", "return { 'armor' }");
    }

    void NoteLoading(nint L, long table, string name, bool fromLua) => _events.Add($"{(fromLua ? "script" : "host")} loaded {name}");
    void NoteEnd(nint L, long table, string name) => _events.Add($"{name} ended");

    string TakeEvents()
    {
        string events = string.Join('|', _events);
        _events.Clear();
        return events;
    }

    public override void Dispose()
    {
        StreamingAssetsLoader.SetPackageFileSizeHook(null);
        StreamingAssetsLoader.SetFindPackageFileHook(null);
        base.Dispose();
        LuaDatabase.datasetLoadedCallback -= NoteLoading;
        LuaDatabase.datasetUnloadEvent -= NoteEnd;
    }

    [Fact]
    public void A_dataset_is_loaded_once_and_found_by_its_name_and_path()
    {
        Assert.True(Data.Load("items.weapons", out bool already));
        Assert.False(already);
        Assert.Equal("true", Eval("Database.items.weapons == Database.loaded['items.weapons'] and Database.items.weapons == DBLib.Load 'items.weapons'"));
        Assert.Equal("items.weapons", Eval("Database.items.weapons.__name"));
        Assert.True(Data.Load("items.weapons", out already) && already);
        Assert.Equal("armor", Eval("DBLib.Load('items.armor')[1]"));
        Assert.Equal("host loaded items.weapons|script loaded items.armor", TakeEvents());
        Assert.Equal(["items.armor", "items.weapons"], Data.GetAllLoadedDatasetNames().Order());
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void A_dataset_that_needs_itself_is_reported()
    {
        Write("Database/circle.lua", "return { DBLib.Load('circle') }");
        Data.Load("circle");
        Assert.NotEmpty(TakeErrors());
        Assert.Equal("armor", Eval("DBLib.Load('items.armor')[1]"));
    }

    [Fact]
    public void Unloading_one_dataset_keeps_its_neighbours()
    {
        Assert.True(Data.Load("items.weapons") && Data.Load("items.armor"));
        TakeEvents();
        Assert.True(Data.Unload("items.weapons"));
        LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        Assert.Equal("items.weapons ended", TakeEvents());
        Assert.Equal("armor nil", Eval("Database.items.armor[1] .. ' ' .. tostring(Database.items.weapons)"));
        Assert.False(Data.IsLoaded("items.weapons") || Data.Unload("items.weapons"));
        Write("Database/items.lua", "return { 'all' }");
        foreach (Func<string, bool> act in (Func<string, bool>[])[Data.Load, Data.Reload])
        {
            Assert.True(act("items"));
            Assert.Equal("all armor", Eval("Database.items[1] .. ' ' .. Database.items.armor[1]"));
        }

        Assert.True(Data.Unload("items"));
        Assert.Equal("armor", Eval("Database.items.armor[1]"));
        LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        TakeEvents();

        Assert.Equal("true", Eval("DBLib.UnloadAll()"));
        Assert.Equal("nil", Eval("Database.items"));
        LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        Assert.Equal("items.armor ended", TakeEvents());
        Assert.True(Data.Reload("items.armor"));
        LuaTasker.Uninitialize();
        Assert.Equal("host loaded items.armor|items.armor ended", TakeEvents());
        Assert.Null(LuaDatabase.sharedInstance);
        LuaTasker.Initialize();
    }

    [Fact]
    public void Datasets_may_share_defaults()
    {
        Assert.Equal(LUA_OK, luaL_dostring(L, "Defaults = { __index = { power = 5 } }"));
        Write("Database/sword.lua", "return setmetatable({}, Defaults)");
        Write("Database/bow.lua", "return setmetatable({ power = 7 }, Defaults)");
        Assert.True(Data.Load("sword") && Data.Load("bow") && Data.Load("sword", out bool already) && already);
        Assert.Equal("12", Eval("Database.sword.power + Database.bow.power"));
        TakeEvents();
        Assert.True(Data.Unload("bow"));
        LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        Assert.Equal("bow ended", TakeEvents());
        Assert.True(Data.Unload("sword"));
        LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        Assert.Equal("sword ended", TakeEvents());
        Assert.Equal("__index", Eval("next(Defaults)"));
        Assert.Equal("nil", Eval("next(Defaults, '__index')"));
    }

    [Fact]
    public void A_broken_file_is_read_once_and_refused()
    {
        Write("Database/syntax.lua", "return {");
        Write("Database/fails.lua", "error('inside')");
        Write("Database/text.lua", "return 'text'");
        Write("outside.lua", "return {}");
        int reads = 0;
        void Count(string file) => reads++;
        FileUtils.onFileLoad += Count;
        Assert.False(Data.Load("syntax"));
        FileUtils.onFileLoad -= Count;
        Assert.Equal(1, reads);
        Assert.Contains("error loading module 'syntax' from file", Assert.Single(TakeErrors()));
        Assert.False(Data.Load("fails"));
        Assert.Contains("inside", Assert.Single(TakeErrors()));
        Assert.False(Data.Load("text"));
        Assert.Equal("The file of the dataset 'text' must return a table, not string.", Assert.Single(TakeErrors()));
        Assert.False(Data.Load("none"));
        Assert.Equal("0", Eval("select('#', DBLib.Load('none'))"));
        Assert.Empty(TakeErrors());
        foreach (string name in new[] { "../outside", "/outside", "..\\outside", "loaded.syntax", "__name" })
        {
            Assert.False(Data.Load(name));
            Assert.Contains(" is refused: ", TakeErrors()[0]);
        }
        Assert.Empty(Data.GetAllLoadedDatasetNames());
    }

    [Fact]
    public void The_data_package_has_what_is_no_loose_file()
    {
        byte[] packed = "return { 'packed' }"u8.ToArray();
        StreamingAssetsLoader.SetPackageFileSizeHook(name => name == "Database/a/b.lua" ? packed.Length : -1);
        StreamingAssetsLoader.SetFindPackageFileHook(_ => (packed.Length, new MemoryStream(packed)));
        Assert.Equal("packed", Eval("DBLib.Load('a.b')[1]"));
    }

    [Theory]
    [InlineData("sword", "de")]
    [InlineData("shield", "updated")]
    [InlineData("bow", "packed en")]
    [InlineData("spear", "packed de")]
    public void Each_table_comes_in_the_players_language_or_in_the_one_that_takes_its_place(string name, string from)
    {
        Write("Database/de/sword.lua", "return { 'de' }");
        foreach (string file in (string[])["sword", "shield"]) Write($"Database/en/{file}.lua", "return { 'updated' }");
        string found = "";
        byte[] Packed() => System.Text.Encoding.UTF8.GetBytes($"return {{ 'packed {found.Split('/')[1]}' }}");
        string[] packed = ["Database/en/sword.lua", "Database/en/shield.lua", "Database/en/bow.lua", "Database/en/spear.lua", "Database/de/spear.lua"];
        StreamingAssetsLoader.SetPackageFileSizeHook(file => packed.Contains(file) ? 100 : -1);
        StreamingAssetsLoader.SetFindPackageFileHook(file =>
        {
            found = file;
            return (Packed().Length, new MemoryStream(Packed()));
        });
        (ProjectPath.dbLocale, ProjectPath.dbLocaleFallback) = ("de", "en");
        string loaded = Eval($"DBLib.Load('{name}')[1]");
        (ProjectPath.dbLocale, ProjectPath.dbLocaleFallback) = ("", "");
        Assert.Equal(from, loaded);
    }

    [Fact]
    public void Values_are_reached_by_keys_and_paths()
    {
        Data.Load("items.weapons");
        Assert.Equal("two", Pushed(Data.PushDatasetValue("items.weapons", 2)));
        Assert.Equal("1", Pushed(Data.PushDatasetValue("items.weapons", "7")));
        Assert.Equal(0, Data.PushDatasetValue("items.weapons", ""));
        Assert.Equal("long", Path("sword", 2, "name"));
        Assert.Equal("long", Path("sword", 2, "name", null, "more"));
        Assert.Equal("nil", Path("sword", 9, "name"));
        Assert.Equal("nil", Path("sword", 1, "name"));
        Assert.Contains("index a number", Assert.Single(TakeErrors()));
        Assert.Equal("long", Path("sword", 2L, 2, "name"));
        Assert.Equal("nil", Path(2L, "sword"));
        Assert.Equal(2, TakeErrors().Length);
        Assert.Equal("nil", Path());
        Assert.Equal("nil", Pushed(Data.PushDataset("items.armor")));
        luaL_dostring(L, "Database.items.weapons.__name = 'other'");
        Assert.Equal("nil", Path("sword"));

        string Path(params object?[] path) => Pushed(Data._PushDatasetValueXPath("items.weapons", path));
    }

    /// <summary>Takes the one value that was pushed.</summary>
    static string Pushed(int index)
    {
        Assert.Equal((1, 1), (index, lua_gettop(L)));
        string text = luaL_tolstring(L, 1, out _);
        lua_settop(L, 0);
        return text;
    }

    [Fact]
    public void Keys_are_listed_by_their_kind()
    {
        Data.Load("items.weapons");
        Assert.Equal(["7", "sword"], Data.GetDatasetSKeys("items.weapons", true));
        Assert.Equal(["sword", "__name", "7"], Data.GetTableSKeys("items.weapons", true, static (a, b) => string.CompareOrdinal(b, a), false));
        Assert.Equal([-3, 1.5, 2], Data.GetTableNKeys("items.weapons", true));
        Assert.Equal([2, -3], Data.GetDatasetIKeys("items.weapons", true, static (a, b) => b - a));
        Assert.Equal([1, 2], Data.GetTableIKeys("items.weapons.sword", true));
        Assert.Empty(Data.GetDatasetIKeys("none"));
        Assert.Empty(TakeErrors());
        Assert.Empty(Data.GetTableIKeys("none.none"));
        Assert.Single(TakeErrors());

        lua_getglobal(L, "Database");
        Assert.Throws<InvalidOperationException>(() => LuaDatabase.LuaTable_sForEach(L, (_, _) => throw new InvalidOperationException()));
        Assert.False(LuaDatabase.LuaTable_iForEach(L, (_, _) => { }));
    }

    [Fact]
    public void Text_runs_with_globals_of_its_own()
    {
        Assert.Equal(2, Data.DoString("x = 1 return x, 'b'"));
        Assert.Equal(("1", "b"), (lua_tostring(L, 1), lua_tostring(L, 2)));
        lua_settop(L, 0);
        Assert.Equal(3, Data.DoString("x = x + 1 y = x return x, _G.x, y", newEnv: true));
        Assert.Equal((2, 1), (lua_tointeger(L, 1), lua_tointeger(L, 2)));
        lua_settop(L, 0);
        Assert.Empty(TakeErrors());
        Assert.Equal(0, Data.DoString("return missing.field", newEnv: true));
        Assert.Equal(0, Data.DoString("return return"));
        Assert.Equal(0, Data.DoString("getmetatable(_ENV).__newindex(5, 'x', 1)", newEnv: true));
        Assert.Collection(TakeErrors(), missing => Assert.Equal("Get _G[\"missing\"] value failed!", missing),
            index => Assert.Contains("'missing'", index), syntax => Assert.Contains("Compile error", syntax),
            argument => Assert.Contains("table expected", argument));
    }
}
