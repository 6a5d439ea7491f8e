/*
 * Checks how a device finds its entry in the list of versions, and how version texts become
 * numbers that can be compared. The first test walks one list by platform, region and languages,
 * with or without a test device; the second needs no list.
 */
using Engine;
using Morvek.Modules.PatchSystem;

namespace Extensions.Tests.Patching;

public class RemoteVersioningTests
{
    /// <summary>
    /// Holds odd values on purpose: numbers among texts, a version number as text, a single object
    /// where others have an array, and addresses as a text or an array.
    /// </summary>
    const string Versions = """
        {
          "test_devices": ["--off", ["T1"], 7],
          "Android": {
            "China": {
              "zh-en": [
                { "appVersion": "1.0.0", "name": "first", "resVersion": 3,
                  "assetsRootURL": "http://c/$(PLATFORM)/$(REGION)/$(LANGUAGES)/$(APP_VERSION)/$(CDN_ROOT)/" },
                { "appVersion": "1.1.0", "name": "last", "resVersion": "4", "downloadURLs": ["", "http://d/", 5] }
              ],
              "zh": { "appVersion": "0.1", "name": "single", "downloadURLs": "$(PLATFORM)/a/$(PLATFORM)/" },
              "en": "nothing"
            },
            "dev": { "China": { "zh-en": { "name": "dev" }, "en": 5 } }
          }
        }
        """;

    public RemoteVersioningTests() => TestHost.Get();

    /// <summary>
    /// Version 1.2.0 gets the entry for 1.1.0, whose "4" is text and counts as 0, and whose first
    /// usable address loses its last slash. "t1" matches "T1" and gets the "dev" entry; where "dev"
    /// has none for the languages, the ordinary one is used. Unknown placeholders stay as they are.
    /// </summary>
    [Theory]
    [InlineData("zh-en", "1.0.0", "D", "first 3 http://c/Android/China/zh-en/1.0.0/$(CDN_ROOT)")]
    [InlineData("zh-en", "1.2.0", "D", "last 0 http://d")]
    [InlineData("zh", "1.2.0", "D", "single 0 Android/a/Android")]
    [InlineData("zh-en", "1.0.0", "t1", "dev 0  development")]
    [InlineData("zh-en", "1.0.0", "--off", "first 3 http://c/Android/China/zh-en/1.0.0/$(CDN_ROOT)")]
    [InlineData("zh", "1.0.0", "T1", "single 0 Android/a/Android")]
    [InlineData("en", "1.0.0", "T1", null)]
    [InlineData("ja", "1.0.0", "D", null)]
    public void A_device_gets_the_version_meant_for_it(string languages, string appVersion, string device, string? expected)
    {
        bool isFound = PatchSystem.ParseCurrentRemoteVersionInfoFromJSON(JsonNode.Parse(Versions),
            out PatchSystem.RemoteVersionInfo? info, "Android", "China", languages, appVersion, true, device);
        Assert.Equal(expected != null, isFound);
        // The "dev" entry has no address, hence two blanks in its row.
        Assert.Equal(expected, info == null ? null : $"{info.name} {info.resVersion} {info.GetAssetsRootURL("")}{(info.development ? " development" : "")}");
    }

    /// <summary>
    /// Three digits a part: 1.2.3 is 1 * 1000000 + 2 * 1000 + 3. A part above 999 counts as 999, so
    /// 1000 gives 2999005, and one too large for an int counts as 0.
    /// </summary>
    [Theory]
    [InlineData("1.2.3", 1002003)]
    [InlineData("2.1000.5", 2999005)]
    [InlineData("3000000000.1.1", 1001)]
    public void Versions_compare_as_numbers(string version, long number) => Assert.Equal(number, PatchSystem.VersionToNumber(version));
}
