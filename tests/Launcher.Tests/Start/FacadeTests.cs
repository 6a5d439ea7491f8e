using System.Linq;
using Launcher;
using Morvek.Base;

namespace Morvek.Tests.Start;

public class FacadeTests
{
    public FacadeTests() => TestHost.Get();

    [Theory]
    [InlineData("""{"files": ["a", "b", "c"], "md5": ["1", "2", "3"], "size": [5, 6], "totalCount": 2, "totalSize": 11}""", true, "a b", 11)]
    [InlineData("""{"files": ["a", "b", "c"], "size": [5, 6]}""", false, "", 0)]
    [InlineData("""{"files": ["a", "A"], "md5": ["1", "2"], "size": [5, 6], "hash": ["000102030405060708090a0b0c0d0e0f"]}""", true, "a", 6)]
    [InlineData("""{"files": ["a"], "size": [5], "hash": ["000102030405060708090a0b0c0d0e0f"]}""", true, "a_000102030405060708090a0b0c0d0e0f", 5)]
    [InlineData("{", false, "", 0)]
    public void A_list_of_bundles_counts_as_far_as_it_is_complete(string json, bool isRead, string files, long size)
    {
        var list = new BundleInfoList();
        Assert.Equal(isRead, list.Load(json));
        list.GetAll(null, out long total);
        Assert.Equal((files, size), (string.Join(' ', list.files), total));
        Assert.False(list.Get("missing"));
    }

    [Theory]
    [InlineData(0.004f, "0 0")]
    [InlineData(0.42f, "4 2")]
    [InlineData(0.995f, "1 0 0")]
    [InlineData(1.7f, "1 0 0")]
    public void A_percentage_is_made_of_digits(float progress, string digits)
    {
        string text = SimpleProgressUIBase.GetMeshText(progress);
        Assert.Equal(digits, string.Join(' ', System.Text.RegularExpressions.Regex.Matches(text, "\"(\\d)\"").Select(static match => match.Groups[1].Value)));
    }

    [Fact]
    public void The_full_version_ends_with_what_the_game_says_of_its_data()
    {
        try
        {
            Assert.EndsWith("-0", EngineAPIWrapper.Application.GetFullVersionText());
            EngineAPIWrapper.RuntimePrefs.Set("CURRENT_ASSETS_VERSION", 15);
            EngineAPIWrapper.RuntimePrefs.Set("CURRENT_ASSETS_VERSION_DEBUG", true);
            Assert.EndsWith("-15*", EngineAPIWrapper.Application.GetFullVersionText());
        }
        finally
        {
            EngineAPIWrapper.RuntimePrefs.Remove("CURRENT_ASSETS_VERSION");
            EngineAPIWrapper.RuntimePrefs.Remove("CURRENT_ASSETS_VERSION_DEBUG");
        }
    }
}
