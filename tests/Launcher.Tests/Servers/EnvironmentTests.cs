/*
 * Checks how the environment settings are read for a region and a platform, and which addresses
 * and which environment come out. Load writes a settings text to the writable Global.cfg, has it
 * read into fresh data and removes it again. The tests compare the region, the address and the
 * environments found, then what Select picks from them. Load also leaves its success in
 * s_isLoaded, for the one test that asks for it.
 */
using System.IO;
using Assets.Plugins.Launcher;
using Morvek.Base;

namespace Morvek.Tests.Start;

public class EnvironmentTests
{
    /// <summary>
    /// Regions stand either below a platform, as China does, or directly below "envs", as Japan and
    /// USA do. The outer "cdn" is the one for all regions.
    /// </summary>
    const string Settings = """
        {"envs": {"cdn": "http://all/", "Standalone": {"China": {"cdn": "x"}},
                  "Japan": {"cdn": "http://c/", "current": "auto", "dev": {"name": "d"}, "prod": {"name": "p", "webURL": "w"},
                            "internal": {"webURL": "nameless"}},
                  "USA": {"current": "prdo", "dev": {"name": "d"}, "prod": {"name": "p"}}}}
        """;

    public EnvironmentTests()
    {
        TestHost.Get();
        // Select depends on this static switch. With it off, "auto" picks "prod" in these tests.
        ApplicationWorkingEnv.debugEnabled = false;
    }

    [Fact]
    public void The_region_counts_also_without_a_section_of_its_platform()
    {
        var data = Load("Japan", "Standalone");
        // The Standalone section has no Japan, so the section directly below "envs" is used and
        // its own address replaces the common one. Two environments are counted, because
        // "internal" has no name.
        Assert.Equal(("Japan", "http://c/", 2, "p"), (data.region, data.cdn, data.envs.Count, ApplicationWorkingEnv.Select(data)!.name));
        Assert.Equal(["Auto", "d", "p", "auto"], data.GetNameList());
        // Region, language and version each become a part of the path. The empty arguments add
        // none, so no double slashes arise.
        Assert.Equal("http://c/Standalone/Japan/ja/1.2.0/remote/",
            ApplicationWorkingEnv.MakeAssetsRootURL(data.cdn, "Standalone", data.region, "ja", "1.2.0", "", null));
        Assert.Equal("http://c/Standalone/Japan/RemoteVersioning.json",
            ApplicationWorkingEnv.MakeRemoteVersionURL(data.cdn, "Standalone", data.region, "", ""));
    }

    [Theory]
    [InlineData("Standalone")]
    [InlineData("Android")]
    public void An_unknown_region_takes_the_addresses_for_all(string platform)
    {
        // Standalone has a section without Korea and Android has no section at all. Both ways end
        // at the common address, with the region given as NotSet.
        var data = Load("Korea", platform);
        Assert.Equal(("NotSet", "http://all/"), (data.region, data.cdn));
    }

    /// <summary>It is that of an update, or of an earlier version of the game.</summary>
    [Fact]
    public void Where_an_unknown_region_has_no_addresses_those_of_the_installed_one_count()
    {
        // There is no common address here, so the lookup goes on to the Universal section below
        // the platform.
        var data = Load("Korea", "Android", """{"envs": {"Android": {"Universal": {"cdn": "http://u/", "prod": {"name": "p"}}}}}""");
        Assert.Equal(("Universal", "http://u/", 1), (data.region, data.cdn, data.envs.Count));
    }

    [Fact]
    public void A_misspelt_environment_is_told_and_counts_as_auto()
    {
        using var notes = new LogNotes();
        var data = Load("USA", "Standalone");
        // The file names "prdo", which fits neither "d" nor "p", so the choice falls to "p" as it
        // does with "auto".
        Assert.Equal("p", ApplicationWorkingEnv.Select(data)!.name);
        Assert.Contains("Global.cfg has no environment 'prdo': there are 'd', 'p'. The game goes on as with 'Auto'", notes.TakeErrors());
    }

    /// <summary>Updates and the list of servers need no more.</summary>
    [Fact]
    public void The_content_server_is_known_also_without_any_environment()
    {
        using var notes = new LogNotes();
        // The misspelt key makes no environment, so Select gives null. The loading still counts as
        // a success, because the address was found.
        var data = Load("Universal", "Android", """{"envs": {"Universal": {"cdn": "http://u/", "prdo": {"name": "p"}}}}""");
        Assert.Equal(("http://u/", true, null), (data.cdn, s_isLoaded, ApplicationWorkingEnv.Select(data)));
        Assert.Contains(notes.TakeErrors(), static error => error.StartsWith("Global.cfg has no environment \"prod\""));
    }

    /// <summary>
    /// Holds the result of the latest Load. Tests of one class run one after another, so they do
    /// not overwrite each other's value.
    /// </summary>
    static bool s_isLoaded;

    static ApplicationWorkingEnv.Data Load(string region, string platform, string settings = Settings)
    {
        // Only a developer's build reads the copy, which a test can write.
        EngineUtils.isDebugBuild = true;
        string folder = ProjectPath.writableStreamingAssets, file = Path.Combine(folder, "Global.cfg");
        Directory.CreateDirectory(folder);
        File.WriteAllText(file, settings);
        // Drops settings that were read earlier, or the text just written would go unseen.
        ApplicationStreamingAssetsLoader.Config.Unload("Global");
        try
        {
            var data = new ApplicationWorkingEnv.Data();
            s_isLoaded = ApplicationWorkingEnv.Load(data, false, region, platform);
            return data;
        }
        finally
        {
            // The switch, the file and the loaded settings are shared by the whole process, so all
            // three are put back even when the loading throws.
            EngineUtils.isDebugBuild = false;
            File.Delete(file);
            ApplicationStreamingAssetsLoader.Config.Unload("Global");
        }
    }
}
