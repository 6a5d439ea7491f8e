/*
 * Checks how Config finds, caches and re-reads settings files, and how it converts their values.
 * DataCopy puts files in place for the length of a using block, so two blocks in a row play the
 * part of a file and its later patch. Config keeps what it has read in static state, which is why
 * tests compare object identity and ask IsDirty.
 */
using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Morvek.Tests.Settings;

public class ConfigTests
{
    [Fact]
    public void A_patched_file_is_read_again_after_the_old_copy_was_dropped()
    {
        using (var files = new DataCopy(("Global.cfg", """{"app":{"version":"1.2"}}""")))
        {
            // Names are matched without regard to case, and both ways lead to the same object.
            Assert.Same(Config.global, Config.Get("gLoBaL", true));
            Assert.Equal("Global", Config.global.Get("__name__", ""));
            Assert.Equal("1.2", Config.TryGetValue(Config.global, "app/version")!.Text);
            Assert.False(Config.IsDirty("Global", true));
            // Dropped while the first copy is still in place; the result is the number of files
            // dropped. The next use has to read the patched file.
            Assert.Equal(1, Config.RemoveAllNonBuiltinConfigs());
        }
        using var patched = new DataCopy(("Global.cfg", """{"app":{"version":"1.3"}}"""));
        Assert.True(Config.IsDirty("Global", true));
        Assert.Equal("1.3", Config.TryGetValue(Config.global, "app.version")!.Text);
    }

    [Fact]
    public void A_listener_of_the_log_may_look_into_the_settings_that_are_being_read()
    {
        using var files = new DataCopy(("Heard.cfg", """{"level":3}"""));
        var heard = new List<int>();
        // Reading the file writes to the log, and the listener asks for the same file before the
        // outer Get has returned. That inner call must neither recurse without end nor see a
        // half-read object, so level is 3 each time and never the fallback 0.
        Action<LogFile.EngineLogArgs> listener = _ => heard.Add(Config.Get("Heard", true).Get("level", 0));
        LogFile.logHook += listener;
        JsonNode json = Config.Get("Heard", true);
        LogFile.logHook -= listener;
        Assert.Same(json, Config.Get("Heard", true));
        Assert.NotEmpty(heard);
        Assert.All(heard, static level => Assert.Equal(3, level));
    }

    [Theory]
    [InlineData("damaged.cfg", "{\"a\":")]
    [InlineData("list.cfg", "[1]")]
    public void What_is_no_object_reads_as_an_empty_one(string name, string content)
    {
        using var files = new DataCopy((name, content));
        JsonNode json = Config.Get(name, true);
        // The one entry is __name__, which Config adds itself; nothing of the damaged or wrongly
        // shaped content is kept.
        Assert.Equal((1, name), (json.Count, json.Get("__name__", "")));
    }

    /// <summary>A download writes straight to its place, so a killed game can leave a part of the patched file.</summary>
    [Fact]
    public void A_cut_file_gives_way_to_the_installed_one_until_the_next_patch()
    {
        string installed = Directory.CreateTempSubdirectory("installed-").FullName;
        File.WriteAllText(installed + "/Cut.cfg", """{"from":"installed"}""");
        StreamingAssetsLoader.streamingAssetsPathOverride = installed;
        try
        {
            // The patch breaks off inside the object, so it does not parse and the installed file
            // is read instead. Once a whole patch lies there, the same Get must prefer it, without
            // a call here that drops the cached settings.
            using (var files = new DataCopy(("Cut.cfg", """{"from":"patch","""))) Assert.Equal("installed", Config.Get("Cut", true).Get("from", ""));
            using var patched = new DataCopy(("Cut.cfg", """{"from":"patch"}"""));
            Assert.Equal("patch", Config.Get("Cut", true).Get("from", ""));
        }
        finally
        {
            // The override is cleared before the folder is deleted, so that later tests do not
            // look for files there.
            StreamingAssetsLoader.streamingAssetsPathOverride = null;
            Directory.Delete(installed, true);
        }
    }

    [Fact]
    public void Values_are_converted_only_on_request()
    {
        JsonNode json = JsonNode.Parse("""{"n":12,"f":2.9,"t":"7","b":true,"big":4294967297,"o":{"x":1,"y":false}}""")!;
        string? text = "kept";
        // Without compat a number is not read as text, and the target keeps its old value.
        Assert.False(Config.TryReadValue(json, "n", ref text));
        Assert.Equal("kept", text);
        Assert.True(Config.TryReadValue(json, "n", ref text, compat: true));
        Assert.Equal("12", text);
        int number = 0;
        Assert.Equal((true, 7), (Config.TryReadValue(json, "t", ref number, compat: true), number));
        // 4294967297 is 2^32 + 1 and only its low 32 bits are kept, which gives 1. The fraction
        // 2.9 is cut to 2, not rounded. A boolean is no number here, so the fallback -1 is given.
        Assert.Equal((true, 1), (Config.TryGetValue(json, "big", out number, 0), number));
        Assert.Equal((true, 2), (Config.TryGetValue(json, "f", out number, 0), number));
        Assert.Equal((false, -1), (Config.TryGetValue(json, "b", out number, -1), number));
        // A path cannot go on below a text value; the result is null.
        Assert.Null(Config.TryGetValue(json, "t.length"));
        List<int>? list = [5];
        Assert.True(Config.TryReadValue(json, "o", ref list, compat: true));
        // The members of the object are appended to the list in their order, with true as 1 and
        // false as 0, and the 5 that was there stays.
        Assert.Equal([5, 1, 0], list);
    }
}
