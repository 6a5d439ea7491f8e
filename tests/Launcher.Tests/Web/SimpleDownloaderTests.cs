/*
 * Checks how the downloader handles the timestamp in an address and how its attempts end, along
 * with two small conversions, of text to JSON fields and of version strings. Downloads report
 * through callbacks, so the tests start one and then call StepUntil until the callback or the
 * server's request count shows the result.
 */
using System;
using System.Linq;
using Engine;
using GOActions;
using Launcher.Tests.Servers;
using Morvek.Core.Net;
using Morvek.Modules.PatchSystem;

namespace Launcher.Tests.Web;

public class SimpleDownloaderTests : ServerListTest
{
    /// <summary>
    /// Only a numeric timestamp is cut out, together with its separator. With "x" the timestamp
    /// comes back empty and the address stays whole, and null gives two empty strings.
    /// </summary>
    [Theory]
    [InlineData("http://h/f?a=1&timestamp=123", "123", "http://h/f?a=1")]
    [InlineData("http://h/f?timestamp=5", "5", "http://h/f")]
    [InlineData("http://h/f?timestamp=x", "", "http://h/f?timestamp=x")]
    [InlineData(null, "", "")]
    public void A_time_stamp_is_taken_out_of_its_address(string? url, string timestamp, string rest)
    {
        Assert.Equal(timestamp, SimpleDownloader.ParseTimestampFromURL(url, out string original));
        Assert.Equal(rest, original);
    }

    [Fact]
    public void A_time_stamp_that_worked_is_used_again_until_it_is_dropped()
    {
        Assert.True(SimpleDownloader.SaveTimestampForURL("http://h/f?a=1&timestamp=123"));
        Assert.Equal("http://h/f?a=1&timestamp=123", SimpleDownloader.ApplyTimestampForURL("http://h/f?a=1"));
        // The 9 differs from the saved 123 and the entry still goes, so entries are found by the
        // address without its timestamp. The next line then gets a new 13-digit number instead of
        // 123.
        Assert.True(SimpleDownloader.DeleteTimestampForURL("http://h/f?a=1&timestamp=9"));
        Assert.Matches(@"^http://h/f\?a=1&timestamp=\d{13}$", SimpleDownloader.ApplyTimestampForURL("http://h/f?a=1"));
    }

    /// <summary>
    /// The sum tells the callbacks apart: 10 means that only "/b" reported, once and without a
    /// request. "/again" stops at 2 requests because its owner goes before the third, while "/b"
    /// makes its first attempt and 2 retries.
    /// </summary>
    [Fact]
    public void Without_its_owner_a_download_ends_silently_in_any_attempt()
    {
        using var server = new ListServer();
        GameObject owner = new("owner"), patient = new("patient");
        int answers = 0;
        SimpleDownloader.DownloadAsync(server.Url + "/a", (_, _) => answers++, owner: owner);
        EngineObject.DestroyImmediate(owner);
        SimpleDownloader.DownloadAsync(server.Url + "/again", (_, _) => answers++, retry: 2, owner: patient);
        StepUntil(() => Count("/again") == 2);
        EngineObject.DestroyImmediate(patient);
        SimpleDownloader.DownloadAsync(server.Url + "/b", (_, request) => answers += request == null ? 10 : 100, retry: 2);
        StepUntil(() => answers >= 10);
        Assert.Equal((10, 2, 3), (answers, Count("/again"), Count("/b")));

        // This compares the start of the path, so "/a" would also count the requests for "/again".
        int Count(string path) => server.Requests.Count(line => line.StartsWith($"GET {path}", StringComparison.Ordinal));
    }

    [Fact]
    public void A_server_that_accepts_and_stays_silent_is_given_up()
    {
        using var silent = new System.Net.Sockets.TcpListener(System.Net.IPAddress.Loopback, 0);
        silent.Start();
        bool isOver = false;
        SimpleDownloader.DownloadFileAsync($"http://{silent.LocalEndpoint}/list", (_, bytes) => isOver = bytes == null, retry: 1, timeout: 1);
        StepUntil(() => isOver);
    }

    [Fact]
    public void Fields_get_the_kind_that_their_text_reads_as()
    {
        JsonNode json = JsonNode.NewObject();
        // Each name takes the count before the insertion, from f0 on. Text stays text where a
        // number would lose something: "007" its zeros, and the 20 digits do not fit into a long.
        foreach (string value in new[] { "TRUE", "-7", "1.5", "1,000", "12345678901", "\"42\"", "abc", "", "007", "12345678901234567890", "NaN" })
            GOA_PostWebRequest._SetJSONField(json, "f" + json.Count, value);
        Assert.Equal("""{"f0":true,"f1":-7,"f2":1.5,"f3":"1,000","f4":12345678901,"f5":"\"42\"","f6":"abc","f7":"","f8":"007","f9":"12345678901234567890","f10":"NaN"}""", json.ToString());
    }

    /// <summary>
    /// Parts that are no numbers drop out and later ones move up: "1.x.3" leaves 1 and 3, and a
    /// zero fills the third place.
    /// </summary>
    [Theory]
    [InlineData("1.2", "1.2.0")]
    [InlineData("1.2.3.4", "1.2.3")]
    [InlineData("1.x.3", "1.3.0")]
    [InlineData("", "0.0.0")]
    public void A_version_always_has_three_numbers(string version, string expected) => Assert.Equal(expected, PatchSystem.GetFixedAppVersion(version));
}
