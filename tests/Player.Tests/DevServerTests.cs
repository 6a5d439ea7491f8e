/*
 * Talks to the development server over HTTP, as builds, beacons, log uploads and new players do.
 * ServerProcess starts the server and gives its client and its folder, in which the tests look for
 * what was kept. One process serves the whole class, so accounts and uploads outlast a single
 * test; only the test of damaged player files starts servers of its own.
 */
using System;
using System.IO;
using System.Linq;
using System.Net;
using System.Net.Http;
using System.Net.Http.Headers;
using System.Security.Cryptography;
using System.Text;
using System.Threading;
using System.Threading.Tasks;

namespace Player.Tests;

public sealed class DevServerTests(ServerProcess server) : IClassFixture<ServerProcess>
{
    static CancellationToken Token => TestContext.Current.CancellationToken;

    [Fact]
    public async Task Every_build_finds_its_files_whole_or_in_parts()
    {
        // This text is the measure for the other two ways to the list, the posted question and the
        // path with a language in it.
        string whole = await server.Client.GetStringAsync("/P/Android/Japan/G/1.2.3/ServerList.json", Token);
        Assert.Contains("serverList", whole);
        using var question = new StringContent("""{"sdkType":"0","channel":"0","version":"1.2.0"}""");
        using HttpResponseMessage answer = await server.Client.PostAsync("/getServerList", question, Token);
        Assert.Equal(whole, await answer.Content.ReadAsStringAsync(Token));

        // A range includes both ends, so 3 to 9 are seven bytes, which the slice writes as 3..10.
        // Bytes and characters agree here only while the list begins with ASCII.
        using var request = new HttpRequestMessage(HttpMethod.Get, "/Android/Universal/zh/1.0.0/remote/StreamingAssets/ServerList.json")
        {
            Headers = { Range = new RangeHeaderValue(3, 9) },
        };
        using HttpResponseMessage part = await server.Client.SendAsync(request, Token);
        Assert.Equal((HttpStatusCode.PartialContent, whole[3..10]), (part.StatusCode, await part.Content.ReadAsStringAsync(Token)));
        Assert.Equal(HttpStatusCode.NotFound, (await server.Client.GetAsync("/Android/nothing.json", Token)).StatusCode);
    }

    [Theory]
    [InlineData("beacons.plume.test", """{"action":10100}""", HttpStatusCode.OK, "")]
    [InlineData("collector.plume.test:8080", """{"action":0}""", HttpStatusCode.OK, "ok")]
    [InlineData("collector.plume.test:8080", """{"action":""", HttpStatusCode.BadRequest, "")]
    public async Task Only_the_developers_own_collector_confirms_a_beacon(string host, string beacon, HttpStatusCode code, string text)
    {
        // The connection still goes to the local server; only the Host header names the collector,
        // and the answer depends on it.
        using var request = new HttpRequestMessage(HttpMethod.Post, "/gather/dot") { Headers = { Host = host } };
        // A beacon travels as Base64 of its JSON. The third case decodes well but holds JSON that
        // is cut off, which gives 400.
        request.Content = new StringContent(Convert.ToBase64String(Encoding.UTF8.GetBytes(beacon)));
        using HttpResponseMessage answer = await server.Client.SendAsync(request, Token);
        Assert.Equal((code, text), (answer.StatusCode, await answer.Content.ReadAsStringAsync(Token)));
    }

    [Theory]
    [InlineData("log_Android-Universal-10000_1.txt", 100_000, HttpStatusCode.OK)]
    [InlineData("log_Android-Universal-10000_战斗.txt", 10, HttpStatusCode.OK)]
    [InlineData("../outside.txt", 10, HttpStatusCode.BadRequest)]
    [InlineData("large.txt", 20_000_000, HttpStatusCode.RequestEntityTooLarge)]
    public async Task Uploads_stay_in_their_folder_and_small(string name, int size, HttpStatusCode code)
    {
        // The token is the MD5 of uid, a fixed text and time, joined by underscores, in lower-case
        // hex. Its 1 and 2 must equal the "uid" and "time" fields of the form below.
        string token = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes("1_Fern&hollow~Log7_2")));
        using var form = new MultipartFormDataContent
        {
            { new StringContent("1"), "uid" }, { new StringContent("2"), "time" }, { new StringContent(token), "token" },
            { new ByteArrayContent(new byte[size]), "PlainText", name },
        };
        // With ExpectContinue the client holds the body back for a moment, so the refusal of 20 MB
        // can arrive before the upload. Otherwise a connection closed in mid-send could surface as
        // an exception instead of a status.
        using var request = new HttpRequestMessage(HttpMethod.Post, "/Trailspire/api/log/up") { Content = form, Headers = { ExpectContinue = true } };
        using HttpResponseMessage answer = await server.Client.SendAsync(request, Token);
        Assert.Equal(code, answer.StatusCode);
        // For "../outside.txt" this path leads out of the uploads folder, just where an escaped
        // file would land. The -1 below stands for no file at all.
        var kept = new FileInfo(Path.Combine(server.Folder, "uploads", name));
        Assert.Equal(code == HttpStatusCode.OK ? size : -1, kept.Exists ? kept.Length : -1);
    }

    [Fact]
    public async Task Players_who_come_new_at_the_same_moment_get_accounts_of_their_own()
    {
        string[] answers = await Task.WhenAll(Enumerable.Range(0, 10).Select(async _ =>
        {
            using HttpResponseMessage answer = await server.Client.PostAsync("/signup", null, Token);
            return await answer.Content.ReadAsStringAsync(Token);
        }));
        // Ten different texts are needed, so two requests that were given the same account would
        // bring the count to 9.
        Assert.Equal(10, answers.Distinct().Count());
    }

    /// <summary>
    /// Three kinds of damage: JSON that breaks off, an object without players, and valid JSON that
    /// is only null.
    /// </summary>
    [Theory]
    [InlineData("""{"Players":[{"Id":10""")]
    [InlineData("""{"version":1}""")]
    [InlineData("null")]
    public async Task A_damaged_file_of_the_players_is_put_aside_and_locks_nobody_out(string damaged)
    {
        using var other = new ServerProcess(damaged);
        Assert.Equal(HttpStatusCode.OK, (await other.Client.PostAsync("/signin", new FormUrlEncodedContent([new("name", "Wren")]), Token)).StatusCode);
        // There must be exactly one file put aside, with its content unchanged, so that it can
        // still be examined or repaired.
        Assert.Equal(damaged, File.ReadAllText(Assert.Single(Directory.GetFiles(other.Folder, "players.json.damaged-*"))));
    }
}
