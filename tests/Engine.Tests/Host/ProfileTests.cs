using System.Collections.Generic;
using System.IO;

namespace Engine.Tests.Host;

public class ProfileTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void The_default_device_is_a_phone_with_a_package()
    {
        Assert.Equal((RuntimePlatform.Android, true, false), (Application.platform, Application.isMobilePlatform, Application.isEditor));
        Assert.EndsWith("/base.apk", Application.dataPath);
        Assert.Equal($"jar:file://{Application.dataPath}!/assets", Application.streamingAssetsPath);
        Assert.Contains("API-33", SystemInfo.operatingSystem);
        Assert.True(SystemInfo.SupportsTextureFormat(TextureFormat.ASTC_12x12) && !SystemInfo.SupportsTextureFormat(TextureFormat.DXT1));
    }

    [Theory]
    [InlineData("""{ "langauge": "English" }""", "no entry 'langauge'")]
    [InlineData("""{ "": 0 }""", "no entry ''")]
    [InlineData("""{ "name": null }""", "null is no String")]
    [InlineData("""{ "display": { "margins": [20] } }""", "four numbers")]
    [InlineData("""{ "hostNames": { "game": "here:8O10" } }""", "'here:8O10'")]
    public void A_profile_file_with_a_slip_is_refused(string content, string reason)
    {
        string path = Path.GetTempFileName();
        File.WriteAllText(path, content);
        string message = Assert.Throws<InvalidDataException>(() => HostProfile.Load(path)).Message;
        File.Delete(path);
        Assert.Contains(reason, message);
        Assert.Contains(path, message);
    }

    [Fact]
    public void A_profile_file_gives_its_name_to_a_profile_without_one()
    {
        string path = Path.GetTempFileName();
        File.WriteAllText(path, "{}");
        Assert.Equal(Path.GetFileNameWithoutExtension(path), HostProfile.Load(path).Name);
        File.Delete(path);
        Assert.Equal(RuntimePlatform.LinuxPlayer, HostProfile.Load("linux").Platform);
    }

    [Theory]
    [InlineData("de_CH.UTF-8", "de-CH", "CH", SystemLanguage.German)]
    [InlineData("zh_HK@radical", "zh-HK", "HK", SystemLanguage.ChineseTraditional)]
    [InlineData("zh_CN", "zh-CN", "CN", SystemLanguage.ChineseSimplified)]
    [InlineData("sw_KE.UTF-8", "sw-KE", "KE", SystemLanguage.Unknown)]
    [InlineData("C.UTF-8", "en-US", "US", SystemLanguage.English)]
    public void A_device_without_a_language_of_its_own_speaks_that_of_the_desktop(string name, string culture, string region, SystemLanguage language)
    {
        HostProfile profile = DesktopLanguage.ApplyTo(HostProfile.SimulatedAndroid, "", name, "fr_FR");
        Assert.Equal((culture, region, language), (profile.Culture, profile.Region, profile.Language));
    }

    [Fact]
    public void The_profile_answers_for_the_player_when_it_says_so()
    {
        var before = Application.Profile;
        Application.Profile = before with
        {
            Permissions = new PermissionProfile
            {
                DelayFrames = 1,
                Answers = new Dictionary<string, PermissionAnswer> { ["camera"] = PermissionAnswer.Denied },
            },
        };
        var log = new List<string>();
        Permissions.Request(["storage", "camera"], name => log.Add($"+{name}"), name => log.Add($"-{name}"), null);
        Assert.Empty(log);
        _host.Step(0.1);
        Application.Profile = before;
        Assert.Equal(["+storage", "-camera"], log);
        Assert.True(Permissions.HasPermission("storage") && !Permissions.HasPermission("camera"));
    }
}
