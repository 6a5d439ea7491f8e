/*
 * Tests how JSON tables in the writable folder are read, cached, checked and replaced. The
 * constructor writes a small set of tables, loads the table module, exports its functions for the
 * layers below and clears the cache. A test then overwrites a table, clears the cache again and
 * reads through DBCacheAPI, DBHelper or a typed class. LogNotes collects the errors that bad data
 * must produce.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using DBConfig;
using Morvek.Base;
using Morvek.Localization;

namespace Game.Tests.Tables;

public sealed class TableTests : IDisposable
{
    readonly string _folder;

    public TableTests()
    {
        TestHost.Get();
        _folder = Directory.CreateDirectory(ProjectPath.writableStreamingAssets + "/Tables").FullName;
        Write("Maps", """{"7": {"Mapres": "Pond"}, "2": {"Mapres": "Clearing"}}""");
        Write("Global", """{"Butterflies": {"ClintValue1": 3, "ClintValue4": "three"}}""");
        Write("Texts", """{"1": {"zh": "一", "en": "one"}, "2": {"zh": "二"}}""");
        Write("Heroes", "{}");
        // Loads the module.
        Assert.NotNull(typeof(DBCache));
        DBCacheAPI.ExportAPIs();
        DBHelper.ClearCacheEx();
    }

    public void Dispose()
    {
        DBHelper.ClearCacheEx();
        // Removes the whole writable folder, so the tables written here do not override the
        // installed ones in later tests.
        Directory.Delete(ProjectPath.writableStreamingAssets, true);
    }

    [Fact]
    public void Layers_below_the_tables_read_them_by_names_and_numbers()
    {
        Place place = Place.Get(7, false)!;
        Assert.Same(place, Place.Get(7, false));
        Assert.Equal("Pond", place.Mapres);
        // The file lists 7 before 2, so the order 2, 7 comes from the comparison.
        Assert.Equal<List<int>?>([2, 7], Place.GetKeys(static (a, b) => a - b));
        using var notes = new LogNotes();
        // A missing id yields 0 and one logged error instead of an exception.
        Assert.Equal((3, "three", 0), (Value.GetIntValue("Butterflies"), Value.GetStringValue("Butterflies"), Value.GetIntValue("none")));
        Assert.Equal(["Global[none] is nil"], notes.TakeErrors());
        // The numbers test precision. Stored as a float, 1735000001 would turn into 1735000064,
        // and 4000000001 is above the int limit of 2147483647, so it is read as a long. The 0.5
        // must keep its fraction.
        Write("Global", """{"Opening": {"ClintValue1": 1735000001}, "Far": {"ClintValue1": 4000000001}, "Half": {"ClintValue1": 0.5}}""");
        DBHelper.ClearCacheEx();
        Assert.Equal(1735000001, Value.GetIntValue("Opening"));
        SValue Number(string id) => DBCacheAPI.Get("Global")!.TryGet(id)!.GetValue("ClintValue1");
        Assert.Equal((4000000001, 0.5f), (Number("Far").Read<long>(), Number("Half").Get<float>()));
        // These keys are fetched while the table has two records and used after it has shrunk to
        // one. They must show the new content, and index 1 must give an empty value rather than
        // fail.
        ILuaDBKeys keys = DBCacheAPI.GetKeys("Maps")!;
        Write("Maps", """{"7": {"Mapres": "Lake"}}""");
        DBHelper.ClearCacheEx();   // while somebody goes through the keys
        Assert.Equal((7, false), (keys.Key(0).Get<int>(), keys.Key(1).HasValue));
        Assert.True(Place.Reload());
        Assert.Equal("Lake", Place.Get(7, false)!.Mapres);
    }

    [Fact]
    public void Every_id_that_a_table_lists_leads_to_its_record()
    {
        // As numbers, "7" and "007" would be the same, and " 8" would lose its space. Each record
        // repeats its id in Mapres, so a key that leads to the wrong record shows up.
        Write("Maps", """{"7": {"Mapres": "7"}, "007": {"Mapres": "007"}, " 8": {"Mapres": " 8"}, "-9": {"Mapres": "-9"}}""");
        DBHelper.ClearCacheEx();
        LuaDBTable maps = DBCacheAPI.Get("Maps")!;
        ILuaDBKeys keys = maps.getAllKeys!();
        Assert.Equal(["7", "007", " 8", "-9"], Enumerable.Range(0, keys.Count).Select(i => maps.TryGet(keys.Key(i))!.GetValue("Mapres").Read<string>()!));
    }

    [Fact]
    public void Texts_come_in_the_players_language_or_in_the_usual_one()
    {
        Language before = Locale.curLanguage;
        Locale.curLanguage = Language.zh;
        // Text 1 exists in the current language, text 2 just in the default one, and text 3
        // nowhere, which gives null.
        Write("Texts", $$"""{"1": {"zh": "一", "en": "one"}, "2": {"{{Locale.curDefaultLanguage}}": "two"} }""");
        DBHelper.ClearCacheEx();
        Assert.Equal(("一", "two", null), (DBHelper.GetText(1), DBHelper.GetText(2), DBHelper.GetText(3)));
        Locale.curLanguage = before;
    }

    /// <summary>
    /// The cases are an empty file, JSON that breaks off, and a list where an object is needed.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("""{"1": {"en":""")]
    [InlineData("[{}]")]
    public void A_damaged_table_is_told_once_and_gives_way_to_the_installed_one(string damaged)
    {
        Write("Texts", damaged);
        DBHelper.ClearCacheEx();
        using var notes = new LogNotes();
        Assert.Equal((true, true), (DBHelper.GetText(1) != null, DBHelper.GetText(2) != null));
        // Two texts were read, but the damaged file is reported a single time.
        Assert.Contains("Tables/Texts.json", Assert.Single(notes.TakeErrors()));
    }

    [Fact]
    public void Misspelt_and_wrongly_typed_fields_are_told()
    {
        Write("Heroes", """{"sprout": {"sped": 4.2, "turnSpeed": "fast", "hopHeight": 0.3}, "bud": 5}""");
        DBHelper.ClearCacheEx();
        using var notes = new LogNotes();
        // Bad fields are reported and do not make the reload fail. The valid hopHeight causes no
        // message, and the three errors follow the order of the file.
        Assert.True(Heroes.Reload());
        Assert.Equal(
            ["Tables/Heroes.json: 'sprout': there is no field 'sped'; the class Heroes lists those of the table",
                "Tables/Heroes.json: 'sprout': 'turnSpeed' takes a number, not \"fast\"",
                "Tables/Heroes.json: 'bud': a record is an object with fields, not 5"], notes.TakeErrors());
    }

    /// <summary>
    /// Overwrites the table on disk, but records already read may still be cached, so
    /// DBHelper.ClearCacheEx has to follow before the new content is read.
    /// </summary>
    void Write(string name, string json) => File.WriteAllText($"{_folder}/{name}.json", json);

    /// <summary>
    /// Passing the class to its own base makes Get return a Place.
    /// </summary>
    sealed class Place : Plugins.AOT.ProjectAPIBridge.DBConfig.Maps<Place>;
    sealed class Value : Plugins.AOT.ProjectAPIBridge.DBConfig.Global<Value>;
}
