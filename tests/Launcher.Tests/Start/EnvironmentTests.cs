using System.IO;
using Assets.Plugins.Launcher;
using Morvek.Base;

namespace Morvek.Tests.Start;

public class EnvironmentTests
{
    const string Settings = """
        {"envs": {"Standalone": {"China": {"cdn": "x"}}, "Android": {"China": {"cdn": "y"}},
                  "Japan": {"cdn": "http://c/", "current": "auto", "dev": {"name": "d"}, "prod": {"name": "p", "webURL": "w"}, "internal": {"webURL": "nameless"}}}}
        """;

    public EnvironmentTests() => TestHost.Get();

    [Fact]
    public void The_region_counts_also_without_a_section_of_its_platform()
    {
        var data = Load("Japan");
        Assert.Equal(("Japan", "http://c/", 2), (data.region, data.cdn, data.envs.Count));
        Assert.Equal(["Auto", "d", "p", "auto"], data.GetNameList());
        Assert.Equal("http://c/Android/Japan/ja/1.2.0/remote/", ApplicationWorkingEnv.MakeAssetsRootURL(data.cdn, "Android", data.region, "ja", "1.2.0", "", null));
        Assert.Equal("http://c/Android/Japan/RemoteVersioning.json", ApplicationWorkingEnv.MakeRemoteVersionURL(data.cdn, "Android", data.region, "", ""));
    }

    [Fact]
    public void An_unknown_region_takes_the_addresses_for_all() => Assert.Equal("NotSet", Load("Korea").region);

    static ApplicationWorkingEnv.Data Load(string region)
    {
        // Only a developer's build reads the copy, which a test can write.
        EngineUtils.isDebugBuild = true;
        string folder = ProjectPath.writableStreamingAssets, file = Path.Combine(folder, "Global.cfg");
        Directory.CreateDirectory(folder);
        File.WriteAllText(file, Settings);
        ApplicationStreamingAssetsLoader.Config.Unload("Global");
        try
        {
            var data = new ApplicationWorkingEnv.Data();
            ApplicationWorkingEnv.Load(data, false, region, "Android");
            return data;
        }
        finally
        {
            EngineUtils.isDebugBuild = false;
            File.Delete(file);
            ApplicationStreamingAssetsLoader.Config.Unload("Global");
        }
    }
}
