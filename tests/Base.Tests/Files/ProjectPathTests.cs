/*
 * Checks which paths ProjectPath gives for its static switches and for the files found in the
 * writable copy, and which folders PersistentPath agrees to make. Tests set the downloader switch
 * and the two languages, lay out tables through PackageFixture and read the properties. Those
 * settings outlive an instance, so Dispose resets them before it drops the fixture.
 */
using System;
using System.IO;
using Engine;
using Morvek.Base;

public sealed class ProjectPathTests : IDisposable
{
    readonly PackageFixture _package = new();

    public void Dispose()
    {
        ProjectPath.isDownloaderApp = false;
        (ProjectPath.dbLocale, ProjectPath.dbLocaleFallback) = ("", "");
        _package.Dispose();
    }

    /// <summary>
    /// Only "de" and "en" exist in the copy. There the asked language wins if it is present, then
    /// the fallback if that is present, and with neither the asked one stays: "fr" with "it" gives
    /// "/fr". The path in the package does not depend on the copy and takes the fallback whenever
    /// one is set.
    /// </summary>
    [Theory]
    [InlineData("", "", "", "")]
    [InlineData("fr", "", "/fr", "/fr")]
    [InlineData("de", "en", "/de", "/en")]
    [InlineData("fr", "en", "/en", "/en")]
    [InlineData("fr", "it", "/fr", "/it")]
    public void Tables_of_a_missing_language_come_from_the_fall_back(string locale, string fallback, string folder, string inPackage)
    {
        foreach (string present in new[] { "de", "en" }) PackageFixture.Write($"Database/{present}/table", "");
        ProjectPath.isDownloaderApp = true;
        (ProjectPath.dbLocale, ProjectPath.dbLocaleFallback) = (locale, fallback);
        Assert.Equal($"{ProjectPath.writableStreamingAssets}/Database{folder}", ProjectPath.LUA_DATABASE_ROOT);
        Assert.Equal($"Database{inPackage}", ProjectPath.LUA_DATABASE_LOCAL_ROOT);
    }

    [Fact]
    public void Tables_are_looked_for_anew_when_the_copy_is_complete()
    {
        PackageFixture.Write("Database/en/table", "");
        ProjectPath.isDownloaderApp = true;
        (ProjectPath.dbLocale, ProjectPath.dbLocaleFallback) = ("de", "en");
        Assert.EndsWith("Database/en", ProjectPath.LUA_DATABASE_ROOT);
        PackageFixture.Write("Database/de/table", "");
        // The first reading settled on "en" because "de" was missing. Once the version file is
        // there, that answer must no longer hold.
        PackageFixture.Write(ProjectPath.VERSION_FILENAME, "");
        Assert.EndsWith("Database/de", ProjectPath.LUA_DATABASE_ROOT);
    }

    [Fact]
    public void The_language_of_the_tables_is_asked_for_until_it_is_known()
    {
        PackageFixture.Write("Database/de/table", "");
        ProjectPath.isDownloaderApp = true;
        // The field is reached by its name, so renaming it breaks this test at run time and not
        // when it is built.
        Utils.RflxSetValue(typeof(ProjectPath), "s_asksForLocale", true);   // as in a new process
        string known = "";
        // The lambda reads the variable anew at each call. An empty answer means unknown and gives
        // the bare folder, and it must not be kept, or "de" would never be seen.
        ProjectPath.dbLocaleTagLazyInitializer = () => known;
        Assert.EndsWith("/Database", ProjectPath.LUA_DATABASE_ROOT);
        known = "de";
        Assert.EndsWith("/Database/de", ProjectPath.LUA_DATABASE_ROOT);
        ProjectPath.dbLocaleTagLazyInitializer = null;
    }

    [Fact]
    public void Paths_follow_the_downloader_switch()
    {
        Assert.Equal($"jar:file://{Application.dataPath}!/assets/Sound/Sound.xml", ProjectPath.soundListFilePath);
        ProjectPath.isDownloaderApp = true;
        Assert.Equal($"{Application.persistentDataPath}/StreamingAssets/Sound/Sound.xml", ProjectPath.soundListFilePath);
        Assert.False(ProjectPath.hasAssetsTransferred);
    }

    /// <summary>
    /// "_build" is taken off the end first, then "_remote". In the second row "_build" is not yet
    /// last when its turn comes, so it stays.
    /// </summary>
    [Theory]
    [InlineData("game_remote_build", "game")]
    [InlineData("game_build_remote", "game_build")]
    public void Tags_of_a_project_are_taken_off_in_order(string name, string plain) => Assert.Equal(plain, ProjectPath.RemoveProjectNameTag(name));

    [Fact]
    public void Folder_to_write_to_is_made_only_below_one_that_exists()
    {
        // The leading slash is cut off because the helper puts one before the first part.
        string root = Directory.CreateTempSubdirectory("device-").FullName[1..];
        Assert.Equal($"/{root}/files", PersistentPath.AssemblyPersistentDataPath([root, "files"]));
        // Just the last part may be created. Here its parent is missing, so the result is empty
        // and, as the listing below shows, nothing is made on the way.
        Assert.Equal("", PersistentPath.AssemblyPersistentDataPath([root, "missing", "files"]));
        File.WriteAllText($"/{root}/taken", "");
        Assert.Equal("", PersistentPath.AssemblyPersistentDataPath([root, "taken"]));
        Assert.Equal([$"/{root}/files"], Directory.GetDirectories($"/{root}"));
        Directory.Delete($"/{root}", true);
    }
}
