/*
 * Tries a game's update from start to end, in child processes, against a `ContentServer` in the
 * test. The constructor lays an installed game of version 1 below "data"; `Start` runs the game
 * once and returns the lines it told, and `Copy` lists what then lies in "files/StreamingAssets".
 * Within a test the starts share `_game`, so the disk carries over from one to the next, which is
 * how broken updates and repairs are tried. One test calls `PendingMoves.FinishLast` on threads of
 * its own process instead.
 */
using System;
using System.IO;
using System.Linq;
using System.Threading;
using System.Threading.Tasks;
using Morvek.Base;
using Morvek.Modules.Downloader;
using Morvek.Modules.PatchSystem;

namespace Extensions.Tests.Patching;

public sealed class PatchFlowTests : IDisposable
{
    /// <summary>
    /// The server's addresses carry the hash of a file's content: "Data/a.bin" with "B" in it is
    /// asked for as "Data/a_{HashOfB}.bin".
    /// </summary>
    const string
        HashOfB = "9d5ed678fe57bcca610140957afab571", HashOfHello = "5d41402abc4b2a76b9719d911017c592",
        OldList = """{"version":1,"platform":"StandaloneLinux64"}""";

    readonly ChildProcess _game = new();

    /// <summary>
    /// Runs before each test, as xUnit makes a new instance for each, so no test sees another's
    /// game. Of these files "x.lua" and the bundle are not expected in a copy, while "a.bin" and
    /// "old.luac" are.
    /// </summary>
    public PatchFlowTests()
    {
        TestHost.Get();
        (string, string)[] installed =
            [("AssetsVersion.json", OldList), ("Data/a.bin", "A"), ("LuaRoot/x.lua", "x"), ("LuaRoot/old.luac", "old"), ("AssetBundles/a.ab", "bundle")];
        foreach ((string path, string content) in installed) ContentServer.Write(_game.Root + "/data", path, content);
    }

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_first_update_copies_the_data_and_fetches_what_differs()
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("Data/new #1?%41.txt", "hello"), ("AssetBundles/a.ab", "bundle"));
        // 6 bytes are "B" and "hello". The bundle is the same as the installed one and is not
        // fetched. The odd name checks that "#", "?" and "%" survive the way through an address.
        Assert.Equal(["> 6 B", "> Data/a.bin", "> Data/new #1?%41.txt", "> Successed"], Start(server.Url));
        Assert.Equal(["", "AssetsVersion_2.json", $"Data/a_{HashOfB}.bin", $"Data/new #1?%41_{HashOfHello}.txt"], server.TakeRequests());
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B", "Data/new #1?%41.txt hello"], Copy());
        Assert.Contains("\"version\": 2", File.ReadAllText(_game.Root + "/files/StreamingAssets/AssetsVersion.json"));

        // The copy now has version 2, so the list of versions is all that a second start asks for.
        Assert.Equal(["> Successed"], Start(server.Url));
        Assert.Equal([""], server.TakeRequests());
    }

    /// <summary>
    /// Four processes share one root. However they interleave, each must end well, and "a.bin" must
    /// have been fetched by just one of them.
    /// </summary>
    [Fact]
    public void Games_that_start_together_update_their_data_once()
    {
        using var server = new ContentServer([.. Enumerable.Range(0, 20).Select(static i => ($"Data/{i}", $"{i}")), ("Data/a.bin", "B")]);
        // On threads of their own: the server needs those of the pool.
        Task<string[]>[] games = [.. Enumerable.Range(0, 4).Select(_ => Task.Factory.StartNew(() => Start(server.Url), TaskCreationOptions.LongRunning))];
        string[][] told = [.. games.Select(static game => game.Result)];
        Assert.All(told, static lines => Assert.Equal("> Successed", lines[^1]));
        Assert.Single(server.TakeRequests(), $"Data/a_{HashOfB}.bin");
        // 20 numbered files, "a.bin" and the list itself.
        Assert.Equal(22, Copy().Length);
    }

    /// <summary>Each would take what another has moved for a fault, and leave the list to every later start.</summary>
    [Fact]
    public void Games_that_start_together_finish_a_broken_update_once()
    {
        // Done with threads in this process, as `FinishLast` is what has to bear the race. Many
        // files make it likely that the threads are at the moves at the same time.
        const int Files = 1000, Games = 4;
        string files = ProjectPath.persistentDataPath;
        var moves = new PendingMoves();
        // An update as it stands when it breaks off before its first move: the downloads are
        // there, and the saved list says where each belongs.
        for (int i = 0; i < Files; i++)
        {
            ContentServer.Write(Assets.DownloadDataPath, $"{i}", "new");
            moves.Add($"{i}", $"Moved/{i}");
        }
        moves.Save();
        using var start = new Barrier(Games);
        Thread[] games = [.. Enumerable.Range(0, Games).Select(_ => new Thread(() =>
        {
            // Holds each thread until all four have come, so that none is through before the last
            // one begins.
            start.SignalAndWait();
            Utils.PCall(PendingMoves.FinishLast);
        }))];
        foreach (Thread game in games) game.Start();
        foreach (Thread game in games) game.Join();
        // The list must be gone, or a later start would take up the same moves again, and each
        // file must have arrived.
        Assert.False(File.Exists(files + "/PendingMoves.json"));
        Assert.Equal(Files, Directory.GetFiles(files + "/StreamingAssets/Moved").Length);
        // The folder belongs to the test process and not to `_game`, so `Dispose` does not remove
        // it.
        Directory.Delete(files + "/StreamingAssets/Moved", true);
    }

    /// <summary>The player would look at a full bar for as many frames.</summary>
    [Fact]
    public void Thousands_of_files_do_not_take_a_frame_each()
    {
        using var server = new ContentServer([.. Enumerable.Range(0, 300).Select(static i => ($"Data/{i}", $"{i}"))]);
        // The first line tells the size and the last the status; those between hold the frame
        // number of each move.
        string[] frames = Start(server.Url, PatchScenario.Frames)[1..^1];
        Assert.Equal(300, frames.Length);
        // 300 moves in at most 100 frames are three or more a frame on average.
        Assert.InRange(frames.Distinct().Count(), 1, 100);
    }

    /// <summary>
    /// The update has three moves, so the rows kill the game after the first, the second and the
    /// last. The offline start that follows cannot fetch anything: what it completes comes from the
    /// saved moves and the files already downloaded.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void A_game_that_is_killed_between_two_moves_has_all_new_files_at_its_next_start(int moves)
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("Data/b", "new"), ("LuaRoot/new.luac", "code"));
        // One line for the size and one for each move; a killed process tells no status.
        Assert.Equal(moves + 1, Start(server.Url, moves).Length);
        Start("offline");
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B", "Data/b new", "LuaRoot/new.luac code"], Copy());
        // Forgets what the killed start asked for, so that the last check sees the final start
        // alone.
        server.TakeRequests();
        Assert.Equal(["> Successed"], Start(server.Url));
        Assert.Equal([""], server.TakeRequests());
    }

    /// <summary>
    /// The texts are those the game shows as it goes, and it is killed when it sets the given one.
    /// At the first there is no copy yet; at the other two the copy exists, but no new file has
    /// been moved into it.
    /// </summary>
    [Theory]
    [InlineData("游戏资源解压中，不消耗流量…", false)]
    [InlineData("扫描本地资源文件", true)]
    [InlineData("补丁文件下载中...", true)]
    public void A_game_that_is_killed_earlier_has_all_old_files(string text, bool hasCopy)
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("LuaRoot/new.luac", "code"));
        Start(server.Url, text);
        Start("offline");
        Assert.Equal(hasCopy ? ["AssetsVersion.json", "Data/a.bin A", "LuaRoot/old.luac old"] : [], Copy());
        // A start that is left alone then does the whole update, so the kill has left nothing in
        // its way.
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B", "LuaRoot/new.luac code"], Copy());
    }

    /// <summary>
    /// Each row spoils one thing in the manifest: a name, hash or index that leads elsewhere, a
    /// null, a list that is absent or empty, or a version below the one asked for. Where a row puts
    /// in "x", the old value moves to that unused key, which keeps the JSON well formed.
    /// </summary>
    [Theory]
    [InlineData("\"name\":\"a\"", "\"name\":\"../../a\"")]
    [InlineData("\"path\":0", "\"path\":9")]
    [InlineData(HashOfB, "../" + HashOfB)]
    [InlineData("\"assets\":[", "\"assets\":[null,")]
    [InlineData("\"name\":\"a\"", "\"name\":null")]
    [InlineData("\"pathList\":[", "\"pathList\":[null,")]
    [InlineData("\"extList\":", "\"extList\":null,\"x\":")]
    [InlineData("\"assets\":", "\"assets\":[],\"x\":")]
    [InlineData("\"version\":2", "\"version\":1")]
    public void A_list_with_a_fault_or_one_that_leads_out_of_the_data_folder_is_not_used(string sound, string hostile)
    {
        using var server = new ContentServer(("Data/a.bin", "B"));
        // `Replace` does nothing when the text is absent, so this makes sure that the fault gets
        // in.
        Assert.Contains(sound, server.Manifest);
        server.Manifest = server.Manifest.Replace(sound, hostile);
        Assert.Equal(["> Break"], Start(server.Url));
        // No file follows the manifest: the list is refused before anything is fetched.
        Assert.Equal(["", "AssetsVersion_2.json"], server.TakeRequests());
    }

    /// <summary>
    /// The list on the device is written with a blank after each colon, unlike the server's, so the
    /// text to replace differs from that in the tests of the server's list.
    /// </summary>
    [Fact]
    public void A_damaged_list_on_the_device_is_made_anew()
    {
        using var server = new ContentServer(("Data/a.bin", "B"));
        Start(server.Url);
        string list = _game.Root + "/files/StreamingAssets/AssetsVersion.json", sound = File.ReadAllText(list);
        File.WriteAllText(list, sound.Replace("\"path\": 0", "\"path\": 9"));
        Assert.NotEqual(sound, File.ReadAllText(list));
        // No size and no moves are told: the data is kept, and only the list is written again,
        // with the same text as before.
        Assert.Equal(["> Successed"], Start(server.Url));
        Assert.Equal(sound, File.ReadAllText(list));
    }

    /// <summary>The player has chosen a language in an earlier version of the game, which had others, or lay in another region.</summary>
    [Theory]
    [InlineData("Universal", "zh-en")]
    [InlineData("Japan", "ja")]
    public void A_device_that_the_server_does_not_know_gets_what_its_installed_game_gets(string region, string languages)
    {
        // This server offers "Universal" with "zh" alone. The first row has a known region with
        // unknown languages, the second a region that is unknown too.
        using var server = new ContentServer(("Data/a.bin", "B"));
        ContentServer.Write(_game.Root + "/files", "preferences.json",
            $$$"""{"Locale.region": {"S": "{{{region}}}"}, "Locale.language": {"S": "ja"}, "Locale.languagesMask": {"S": "{{{languages}}}"}}""");
        Assert.Equal("> Successed", Start(server.Url)[^1]);
    }

    /// <summary>Somebody has answered for the server once. A server that has the version, but names an older one, changes nothing.</summary>
    [Theory]
    [InlineData(int.MaxValue, "A")]
    [InlineData(3, "B")]
    public void A_version_that_the_server_does_not_have_keeps_no_update_away(int version, string expected)
    {
        using (var stranger = new ContentServer(("Data/a.bin", "B")))
        {
            // Only the number inside the list changes; it is still offered as version 2. A higher
            // number than the one offered is accepted, while a lower one is refused.
            stranger.Manifest = stranger.Manifest.Replace("\"version\":2", $"\"version\":{version}");
            Assert.Equal("> Successed", Start(stranger.Url)[^1]);
        }
        using var server = new ContentServer(("Data/a.bin", "A"));
        // Now the server has lists 2 and 3 but names 2. A device at 3 finds its own list there and
        // keeps "B"; one at `int.MaxValue` does not, and takes version 2 with "A".
        server.Raise(isOffered: false);
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        Assert.Equal(["AssetsVersion.json", $"Data/a.bin {expected}"], Copy()[..2]);
    }

    /// <summary>
    /// A path cannot be a file and a folder at once, so what is in the way must go before the new
    /// file is moved in, in both directions.
    /// </summary>
    [Fact]
    public void A_file_becomes_a_folder_and_a_folder_a_file()
    {
        using (var old = new ContentServer(("Data/a.bin", "B"), ("Data/b/c/d", "b"))) Assert.Equal("> Successed", Start(old.Url)[^1]);
        using var server = new ContentServer(("Data/a.bin/x/y", "A"), ("Data/b", "B"));
        // The device already has version 2 from the first server; without a higher number it would
        // fetch nothing.
        server.Raise();
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        Assert.Equal(["AssetsVersion.json", "Data/a.bin/x/y A", "Data/b B"], Copy());
    }

    /// <summary>Who still asks for "Data/a.bin" would get the old file: one that is written exactly so comes first.</summary>
    [Fact]
    public void A_file_whose_name_changes_its_capitals_takes_the_old_ones_place()
    {
        using var server = new ContentServer(("data/A.bin", "B"));
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        // Where capitals count, both files could lie side by side. The whole copy is compared, so
        // a leftover "Data/a.bin" would show.
        Assert.Equal(["AssetsVersion.json", "data/A.bin B"], Copy());
    }

    /// <summary>To the lists its name is all extension.</summary>
    [Fact]
    public void A_hidden_file_among_the_data_keeps_no_update_away()
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("Data/.keep", "1"));
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        Assert.Equal(["AssetsVersion.json", "Data/.keep 1", "Data/a.bin B"], Copy());
    }

    /// <summary>They would fill the device, update for update. The last one may still be open in another game.</summary>
    [Fact]
    public void Of_bundles_that_updates_have_replaced_the_last_one_stays()
    {
        // Three versions of one bundle, whose names differ in the 32 characters before the
        // extension. The server's list has the third.
        string[] versions = [.. "abc".Select(static letter => $"AssetBundles/x_{new string(letter, 32)}.ab")];
        using var server = new ContentServer(("Data/a.bin", "B"), (versions[2], "3"));
        Start(server.Url);
        string folder = _game.Root + "/files/StreamingAssets";
        foreach (string old in (string[])[versions[1], versions[0], "AssetBundles/y.ab"]) ContentServer.Write(folder, old, "old");
        // The age decides which was the last. This one is written after `versions[1]`, so it has
        // to be dated back to count as the older.
        File.SetLastWriteTimeUtc($"{folder}/{versions[0]}", DateTime.UtcNow.AddDays(-1));
        server.Raise();
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        // Bundles sort before the list, as "B" comes before "s". The older version is gone, the
        // later one stays, and so does "y.ab", which the server's list does not name.
        Assert.Equal([$"{versions[1]} old", "AssetBundles/y.ab old"], Copy()[..2]);
    }

    /// <summary>
    /// "a.bin" is one byte long. With its size set to 0 the list is refused before a size is told,
    /// while the truly empty file beside it does no harm once the list is sound.
    /// </summary>
    [Fact]
    public void An_empty_file_arrives_and_one_of_unknown_size_is_refused()
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("Data/empty", ""));
        string sound = server.Manifest;
        server.Manifest = sound.Replace("\"size\":1", "\"size\":0");
        Assert.NotEqual(sound, server.Manifest);
        Assert.Equal(["> Break"], Start(server.Url));
        server.Manifest = sound;
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        // The blank at the end stands between the name and the empty content.
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B", "Data/empty "], Copy());
    }

    /// <summary>The game goes on with them, and the next start fetches only what is missing.</summary>
    [Fact]
    public void When_a_file_cannot_be_fetched_all_others_stay_as_they_are()
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("LuaRoot/new.luac", "code"));
        string sound = server.Manifest;
        // The server has no file under the changed name and answers 404, while "a.bin" can still
        // be fetched.
        server.Manifest = sound.Replace("\"name\":\"new\"", "\"name\":\"missing\"");
        // 1 byte of "B" and 4 of "code"; the size is told three times before the update gives up,
        // and no move is told.
        Assert.Equal(["> 5 B", "> 5 B", "> 5 B", "> Break"], Start(server.Url));
        Start("offline");
        Assert.Equal(["AssetsVersion.json", "Data/a.bin A", "LuaRoot/old.luac old"], Copy());
        // If the copy already called itself version 2, the next start would take it for complete.
        Assert.DoesNotContain("\"version\": 2", File.ReadAllText(_game.Root + "/files/StreamingAssets/AssetsVersion.json"));

        server.Manifest = sound;
        server.TakeRequests();
        Start(server.Url);
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B", "LuaRoot/new.luac code"], Copy());
        // "a.bin" came in the failed start and was kept outside the copy, so it is not asked for
        // again.
        Assert.DoesNotContain($"Data/a_{HashOfB}.bin", server.TakeRequests());
    }

    /// <summary>Both versions are the same: each file that comes is one less that is wrong.</summary>
    [Fact]
    public void A_repair_takes_what_it_can_get()
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("Data/b", "new"));
        Start(server.Url);
        // The version stays the same, so a plain start would not notice the damage; only a repair
        // compares the files.
        foreach (string name in new[] { "a.bin", "b" }) File.WriteAllText($"{_game.Root}/files/StreamingAssets/Data/{name}", "damaged");
        server.Manifest = server.Manifest.Replace("\"name\":\"b\"", "\"name\":\"missing\"");
        Assert.Equal("> Break", Start(server.Url, PatchScenario.Repair)[^1]);
        // Unlike an update, which moves all files or none, a repair puts "a.bin" in place although
        // "b" cannot be had.
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B", "Data/b damaged"], Copy());
    }

    /// <summary>Older files below the newer number would never be replaced.</summary>
    [Fact]
    public void A_repair_brings_no_older_files_when_the_list_of_versions_is_behind()
    {
        using var server = new ContentServer(("Data/a.bin", "B"));
        server.Raise();
        Start(server.Url);
        string older = server.Manifest;
        // Spoils list 2, which now asks for a file that the server does not have. A repair that
        // used it could not bring "B" back.
        server.Manifest = older.Replace(HashOfB, HashOfHello);
        // The device is at version 3 and the server names 2, but list 3 can still be fetched.
        server.Versions = server.Versions.Replace("\"resVersion\": 3", "\"resVersion\": 2");
        File.WriteAllText(_game.Root + "/files/StreamingAssets/Data/a.bin", "D");
        server.TakeRequests();
        Assert.Equal("> Finished", Start(server.Url, PatchScenario.Repair)[^1]);
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B"], Copy()[..2]);
        Assert.DoesNotContain("AssetsVersion_2.json", server.TakeRequests());
    }

    /// <summary>
    /// A repair is asked for once but has to outlast a start that fails. The second start is a
    /// plain one and still ends with "Finished", the status of a repair; the third ends with
    /// "Successed", so the wish is gone once it is fulfilled.
    /// </summary>
    [Fact]
    public void A_wish_for_a_repair_waits_for_a_server_that_has_the_files()
    {
        using var server = new ContentServer(("Data/a.bin", "B"));
        Start(server.Url);
        File.WriteAllText(_game.Root + "/files/StreamingAssets/Data/a.bin", "D");
        string sound = server.Manifest;
        // An empty body, not a 404: the list arrives but cannot be read.
        server.Manifest = "";
        Assert.Equal(["> Break"], Start(server.Url, PatchScenario.Repair));
        server.Manifest = sound;
        Assert.Equal("> Finished", Start(server.Url)[^1]);
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B"], Copy()[..2]);
        Assert.Equal(["> Successed"], Start(server.Url));
    }

    [Fact]
    public void A_repair_that_is_broken_off_is_done_by_the_next_start()
    {
        using var server = new ContentServer(("Data/a.bin", "B"));
        Start(server.Url);
        File.WriteAllText(_game.Root + "/files/StreamingAssets/Data/a.bin", "D");
        // The blank splits this into two words: the text at which the game is killed, and the wish
        // for a repair, which is looked for in the last word.
        Start(server.Url, $"扫描本地资源文件 {PatchScenario.Repair}");
        Assert.Equal("> Finished", Start(server.Url)[^1]);
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B"], Copy()[..2]);
    }

    /// <summary>The first has not even the list, or only that.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void When_one_place_has_not_the_files_the_next_one_is_asked(bool hasList)
    {
        using var server = new ContentServer(("Data/a.bin", "B"), ("Data/b", "new"));
        using var other = new ContentServer(("Data/other", ""));
        other.Manifest = hasList ? server.Manifest : "";
        // The rest of the old address follows the other server's, so both have the same form. The
        // sound server is only in "downloadURLs".
        server.Versions = server.Versions.Replace(
            $"\"assetsRootURL\": \"{server.Url}", $"\"downloadURLs\": [\"{server.Url}/$(PLATFORM)/r2\"], \"assetsRootURL\": \"{other.Url}");
        Assert.Equal("> Successed", Start(server.Url)[^1]);
        Assert.Equal(["AssetsVersion.json", "Data/a.bin B", "Data/b new"], Copy()[..3]);
        Assert.Contains("AssetsVersion_2.json", other.TakeRequests());
    }

    /// <summary>
    /// The rows are broken JSON, a misspelt address key and a key with a wrong capital. The child's
    /// console carries only the told lines, so the messages are looked for in its log files.
    /// </summary>
    [Theory]
    [InlineData("{ \"Stand", "{ , \"Stand", "There is no update: http")]
    [InlineData("assetsRootURL", "assetsRotURL", "names no \"assetsRootURL\" for resource version 2")]
    [InlineData("resVersion", "resversion", "the server's \"resVersion\" is missing")]
    public void A_slip_in_the_list_of_versions_is_told(string sound, string slip, string told)
    {
        using var server = new ContentServer(("Data/a.bin", "B"));
        server.Versions = server.Versions.Replace(sound, slip);
        Start(server.Url);
        Assert.Contains(told, string.Concat(Directory.GetFiles(_game.Root + "/files/Log", "*.txt", SearchOption.AllDirectories).Select(File.ReadAllText)));
    }

    /// <summary>
    /// With 0 the game is not killed: its counter goes down before it is compared with 0, so it
    /// starts at -1. A text or a word that is no number leaves the counter at 0 as well.
    /// </summary>
    string[] Start(string server, object? end = null) => _game.Run($"{PatchScenario.Word} {server} {end ?? 0}").Lines;

    /// <summary>The files of the copy with what is in them.</summary>
    string[] Copy()
    {
        string folder = _game.Root + "/files/StreamingAssets";
        // Ordinal order keeps the result the same on each machine and puts capitals first. The
        // list appears by name only, as its content is long; tests that need it read it
        // themselves.
        return [.. Directory.GetFiles(folder, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(folder, file)).Order(StringComparer.Ordinal)
            .Select(name => name == "AssetsVersion.json" ? name : $"{name} {File.ReadAllText($"{folder}/{name}")}")];
    }
}
