/*
 * Tests where game data is loaded from and which source wins. A writable copy comes first, then
 * the installed package, then a package reached through hooks, and last the engine's built-in
 * resources if a scope allows them. Load returns the text together with the place it came from, so
 * tests can tell equal contents apart. PackageFixture supplies the installed package and writes
 * the copies. The hooks, the resource override and the shared flag are static, so they have to be
 * reset after use.
 */
using System;
using System.IO;
using Engine;
using Morvek.Base;
using Type = Morvek.Base.StreamingAssetsLoader.AssetLocation.Type;

public sealed class DataFileTests : IDisposable
{
    /// <summary>
    /// The two a.json entries differ in capitals alone, and the first one is the one that is found.
    /// The library lies outside the assets folder and must not be found.
    /// </summary>
    readonly PackageFixture _package = new(
        ("assets/Config/a.json", "B"), ("assets/config/A.JSON", "second"),
        ("assets/top.txt", "\xEF\xBB\xBFtop"), ("assets/empty.txt", ""), ("lib/x.so", "code"));
    readonly LogNotes _log = new();

    /// <summary>
    /// The hooks and the override would otherwise stay in force for the tests that follow.
    /// </summary>
    public void Dispose()
    {
        _log.Dispose();
        StreamingAssetsLoader.SetFindPackageFileHook(null);
        StreamingAssetsLoader.SetPackageFileSizeHook(null);
        Resources.overrideApi = null!;
        _package.Dispose();
    }

    /// <summary>
    /// The flag goes in as a wish to pass over the copy and comes out telling whether the result
    /// was a built-in one.
    /// </summary>
    static (string text, bool builtin, Type type, string path) Load(string path, bool builtin = false)
    {
        string text = StreamingAssetsLoader.LoadText(path, ref builtin, out StreamingAssetsLoader.AssetLocation location);
        return (text, builtin, location.type, location.pathOrUrl);
    }

    [Fact]
    public void Copy_is_read_at_once_but_paths_lead_to_it_only_when_it_is_complete()
    {
        string copy = PackageFixture.Write("Config/a.json", "P"), config = Path.GetDirectoryName(copy)!;
        Assert.Equal(("P", false, Type.PersistentFile, copy), Load("Config/a.json"));
        Assert.Equal(("B", true, Type.BuiltinPackage, "Config/a.json"), Load("Config/a.json", builtin: true));
        // The file can be read already, but the folder path still leads into the package because
        // the version file is missing.
        Assert.Equal($"jar:file://{Application.dataPath}!/assets/Config", ProjectPath.globalConfigPath);

        // The version file marks the copy as complete, and from here on folder paths lead to it.
        PackageFixture.Write(ProjectPath.VERSION_FILENAME, "{}");
        Assert.Equal(config, ProjectPath.globalConfigPath);

        _log.Clear();
        ProjectPath.ResetAssetsTransferredVersion();
        Assert.Equal(["ResetAssetsTransferredVersion: 1 -> -1"], _log.Messages);
        // Resetting the version doesn't undo the decision for this run: the folder path still
        // leads to the copy.
        Assert.Equal((config, 2), (ProjectPath.globalConfigPath, ProjectPath._hasAssetsTransferred));
    }

    [Fact]
    public void Scripts_never_come_from_a_folder_that_other_programs_write_to()
    {
        PackageFixture.Write(ProjectPath.VERSION_FILENAME, "{}");
        Assert.StartsWith(ProjectPath.writableStreamingAssets, ProjectPath.LUAFILE_LUA_ROOT);
        // With shared storage, scripts and the database come from the installed data, while the
        // configuration is still taken from the copy. The flag is static, hence the finally.
        PersistentPath.isShared = true;
        try
        {
            Assert.Equal($"{Application.streamingAssetsPath}/LuaRoot", ProjectPath.LUAFILE_LUA_ROOT);
            Assert.Equal($"{Application.streamingAssetsPath}/Database", ProjectPath.LUA_DATABASE_ROOT);
            Assert.StartsWith(ProjectPath.writableStreamingAssets, ProjectPath.globalConfigPath);
        }
        finally
        {
            PersistentPath.isShared = false;
        }
    }

    [Theory]
    [InlineData("CONFIG/a.json", "B")]
    [InlineData("top.txt", "top")]
    [InlineData("empty.txt", "")]
    [InlineData(@"Config\a.json", null)]
    [InlineData("x.so", null)]
    public void Package_is_searched_by_the_names_in_its_data_folder(string path, string? content)
    {
        // Null stands for not found, which gives an empty text, type Unknown and a logged failure.
        // The existing empty.txt gives an empty text as well, but with its location and without a
        // log entry.
        Assert.Equal((content ?? "", true, content == null ? Type.Unknown : Type.BuiltinPackage, content == null ? "" : path), Load(path));
        Assert.Equal(content == null, _log.Messages.Contains($"StreamingAssetsLoader load failed: {path}, builtin = True"));
    }

    /// <summary>Else who writes a name with other capitals gets the installed file for ever.</summary>
    [Theory]
    [InlineData("CONFIG/a.json")]
    [InlineData("Config/A.JSON")]
    public void The_copy_is_searched_without_regard_to_capitals_too(string path)
    {
        string copy = PackageFixture.Write("Config/a.json", "P");
        Assert.Equal(("P", false, Type.PersistentFile, copy), Load(path));
        Assert.Equal(("B", true, Type.BuiltinPackage, path), Load(path, builtin: true));
        PackageFixture.Write("config/a.json", "lower");
        // With both spellings present, the exact one wins over the one in other capitals.
        Assert.Equal("P", Load("Config/a.json").text);
        // An update may bring the folder once more, with other files in it.
        PackageFixture.Write("config/b.json", "second");
        // The file exists only in the lower-case folder, so the search can't stop at the first
        // folder whose name matches.
        Assert.Equal("second", Load("Config/b.json").text);
    }

    [Fact]
    public void Subfolders_of_the_package_need_the_full_index()
    {
        // Without the full index, files directly in the data folder are still found, but those in
        // subfolders aren't.
        StreamingAssetsLoader.EnableFullCache = false;
        Assert.Equal(("", "top"), (Load("Config/a.json").text, Load("top.txt").text));
        StreamingAssetsLoader.EnableFullCache = true;
        Assert.Equal("B", Load("Config/a.json").text);
    }

    [Theory]
    [InlineData("../secret.txt")]
    [InlineData("Config/../../secret.txt")]
    [InlineData(@"..\secret.txt")]
    [InlineData(null)]
    public void Path_that_leads_out_of_the_data_is_refused(string? path)
    {
        string secret = $"{ProjectPath.persistentDataPath}/secret.txt";
        // The folder has to exist so that "Config/../../secret.txt" would really lead to the file
        // if it weren't refused.
        Directory.CreateDirectory($"{ProjectPath.writableStreamingAssets}/Config");
        File.WriteAllText(secret, "secret");
        // Null in the test data stands for the full path of the secret, which isn't a constant and
        // can't be written in an attribute.
        Assert.Null(StreamingAssetsLoader.LoadBytes(path ?? secret));
        Assert.Contains("is refused", _log.Messages[0]);
        File.Delete(secret);
    }

    [Fact]
    public void Data_package_serves_what_no_folder_has()
    {
        // Captured by the hook, so the test can later announce a wrong length.
        long length = 3;
        Func<string, (long, Stream?)> find = path => path == "in/package" ? (length, new MemoryStream("abc"u8.ToArray())) : (-1, null);
        // Setting a hook returns the one before it, null at first.
        Assert.Null(StreamingAssetsLoader.SetPackageFileAPI("FindPackageFile", find));
        Assert.Equal(("abc", true, Type.ExternalPackage, "in/package"), Load("in/package"));
        // The hook answers -1 for unknown paths, and files of the installed package load as
        // before.
        Assert.Equal("B", Load("Config/a.json").text);
        Assert.False(StreamingAssetsLoader.PackageFileExists("in/package"));
        // Existence is asked through the size hook, not the find hook. A size of 0 counts as
        // existing.
        StreamingAssetsLoader.SetPackageFileSizeHook(static _ => 0);
        Assert.True(StreamingAssetsLoader.PackageFileExists("in/package"));

        Assert.Throws<InvalidCastException>(() => StreamingAssetsLoader.SetPackageFileAPI("FindPackageFile", static () => 1));
        // An unknown name installs nothing, and the next line still gets the earlier hook back.
        Assert.Null(StreamingAssetsLoader.SetPackageFileAPI("Other", find));
        Assert.Same(find, StreamingAssetsLoader.SetFindPackageFileHook(find));

        // The stream ends too early: the rest must not be what the block held before.
        length = 4;
        // Four bytes are announced and three delivered, so the load fails as a whole instead of
        // returning a partly filled block.
        Assert.Equal(("", Type.Unknown), (Load("in/package").text, Load("in/package").type));
    }

    [Fact]
    public void Built_in_resource_is_the_last_resort_on_the_main_thread_and_where_it_is_allowed()
    {
        Resources.overrideApi = new OneResource();
        Assert.Equal("", Load("Server.v1/List.json").text);
        StreamingAssetsLoader.FallbackToBuiltinResources scope = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
        Assert.Equal(("built in", true, Type.BuiltinResources, "Server.v1/List.json"), Load("Server.v1/List.json"));
        scope.Dispose();
        // The second Dispose must not lower the counter again, or it would fall below zero and
        // upset other scopes.
        scope.Dispose();
        Assert.Equal(0, StreamingAssetsLoader.fallbackToBuiltinResources);

        _log.Clear();
        var worker = new System.Threading.Thread(static () =>
        {
            // The worker opens its own scope, so the thread is the one thing that prevents the
            // fallback.
            using var scope = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
            StreamingAssetsLoader.LoadBytes("Server.v1/List.json");
        });
        worker.Start();
        worker.Join();
        Assert.Equal(
            [
                "StreamingAssetsLoader can not fallback to Engine builtin resources in background thread.",
                "StreamingAssetsLoader load failed: Server.v1/List.json, builtin = True",
            ], _log.Messages);
    }

    sealed class OneResource : ResourcesApi
    {
        /// <summary>
        /// Resources are asked for below a fixed prefix and without the file extension; the dot in
        /// the folder name must survive.
        /// </summary>
        public override EngineObject? Load(string path, System.Type type) => path == "Default/__builtin__/Server.v1/List" ? new TextAsset("built in") : null;
    }

    [Fact]
    public void Text_is_utf_8_without_its_mark_or_ascii()
    {
        PackageFixture.Write("a.txt", "\xEF\xBB\xBF\xC3\xA9");
        Assert.Equal("é", StreamingAssetsLoader.LoadText("a.txt"));
        // Read as ASCII, the three bytes of the mark and the two of the letter each become a
        // question mark.
        Assert.Equal("?????", StreamingAssetsLoader.LoadText("a.txt", utf8: false));
        Assert.Equal("é", StreamingAssetsLoader.ReadStringFromUTF8Stream(new MemoryStream("\uFEFFé"u8.ToArray())));
    }

    [Fact]
    public void Memory_outside_of_the_heap_is_counted_until_it_is_freed()
    {
        // The counter covers the whole process, so the test compares it with its starting value
        // and not with zero.
        long before = MarshalMemoryStat.GetHGlobalSize();
        (int length, nint block) memory = StreamingAssetsLoader.ReadMemoryFromStream(new MemoryStream("abc"u8.ToArray()));
        Assert.Equal((3, before + 3), (memory.length, MarshalMemoryStat.GetHGlobalSize()));
        // Asking for 5 bytes of an empty stream throws, and the final count shows that its block
        // was given back.
        Assert.Throws<EndOfStreamException>(() => StreamingAssetsLoader.ReadMemoryFromStream(new MemoryStream(), 5));
        StreamingAssetsLoader.FreeMemory(ref memory);
        // The first call sets the block to 0, so the second one frees nothing and doesn't lower
        // the counter again.
        StreamingAssetsLoader.FreeMemory(ref memory);
        Assert.Equal((before, 0), (MarshalMemoryStat.GetHGlobalSize(), memory.block));
    }

    [Fact]
    public void Other_devices_have_the_installed_data_in_a_folder()
    {
        using var device = new ChildProcess();
        // Here the data lies in an ordinary folder, so the type is BuiltinFile and not
        // BuiltinPackage. On an unknown device there is no target and nothing is found.
        Assert.Equal(["B True BuiltinFile True StandaloneLinux64"], device.Run("desktop").Lines);
        Assert.Equal(["NoTarget Unknown"], device.Run("unknown device").Lines);
    }
}
