/*
 * Runs the download commands against a local server and checks what they leave on disk, in the log
 * and in the preferences. A test fills _files with the content for each path; Answer serves it, or
 * a 404 for other paths, and notes in _asked what was requested. Offer prepares a package both as
 * single bundles and as one archive, so that the two ways of fetching it can be held to the same
 * result.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Threading.Tasks;
using Engine;
using Morvek.Base;

namespace PlumeGame.Tests.Development;

public sealed class DownloadTests : IDisposable
{
    static readonly string s_root = ProjectPath.persistentDataPath, s_bundles = s_root + "/StreamingAssets/AssetBundles";

    readonly Dictionary<string, byte[]> _files = [];
    readonly List<string> _asked = [];
    readonly LogNotes _log = new();
    readonly LocalServer _server;

    public DownloadTests()
    {
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        _server = new LocalServer(Answer);
        Directory.CreateDirectory(s_bundles);
    }

    public void Dispose()
    {
        // A download that still runs is cancelled before its server goes away and before the files
        // are deleted.
        ConsoleCommands.app_download_cancel();
        _server.Dispose();
        _log.Dispose();
        foreach (string name in (string[])["one.ab", "two.ab"]) File.Delete($"{s_bundles}/{name}");
    }

    /// <summary>A path that ends with "short" breaks off, one with "untold" has no type.</summary>
    Task Answer(HttpListenerContext context)
    {
        string path = context.Request.Url!.AbsolutePath;
        // The path is noted before the lookup, so requests for files that do not exist are
        // recorded too.
        lock (_asked) _asked.Add(path);
        using HttpListenerResponse answer = context.Response;
        if (!_files.TryGetValue(path, out byte[]? content))
        {
            answer.StatusCode = 404;
            return Task.CompletedTask;
        }
        if (!path.EndsWith("untold")) answer.ContentType = "application/octet-stream";
        // Promising 10 bytes more than are sent, and then aborting, makes the client see a
        // transfer that breaks off.
        answer.ContentLength64 = content.Length + (path.EndsWith("short") ? 10 : 0);
        answer.OutputStream.Write(content);
        if (path.EndsWith("short")) answer.Abort();
        return Task.CompletedTask;
    }

    /// <summary>
    /// The returned size alone does not tell success: the broken transfer also gives 3, for the
    /// bytes that came, yet the old file stays. An answer without a content type gives -1 and a
    /// missing file 0.
    /// </summary>
    [Theory]
    [InlineData("/whole", 3, "new")]
    [InlineData("/short", 3, "old")]
    [InlineData("/untold", -1, "old")]
    [InlineData("/missing", 0, "old")]
    public void A_file_is_replaced_by_a_whole_one_only(string path, int size, string left)
    {
        foreach (string name in (string[])["/whole", "/short", "/untold"]) _files[name] = "new"u8.ToArray();
        string place = Path.Combine(s_root, "fetched.txt");
        File.WriteAllText(place, "old");
        byte[]? buffer = null;
        Assert.Equal(size, ConsoleCommands.DownloadFile(ref buffer, _server.Url + path, place, 0, 5000, -1, false));
        Assert.Equal(left, File.ReadAllText(place));
        // No partly written file with a similar name may be left beside the target.
        Assert.Equal([place], Directory.GetFiles(s_root, "fetched*"));
        File.Delete(place);
    }

    [Theory]
    [InlineData("/whole", "Download file from URL: '{0}', path: ")]
    [InlineData("/short", "Download file from URL: '{0}' failed.")]
    public void A_download_that_breaks_off_is_told_as_a_failure(string path, string told)
    {
        _files[path] = "new"u8.ToArray();
        ConsoleCommands.app_download_file(_server.Url + path, "fetched");
        string start = string.Format(told, _server.Url + path);
        // The command returns before its download is over, so the log is watched for up to a
        // minute.
        Assert.True(System.Threading.SpinWait.SpinUntil(() => _log.Count(start) > 0, 60_000), start);
        Directory.Delete(s_root + "/fetched", true);
    }

    [Theory]
    [InlineData(false, "good", "good", true)]
    [InlineData(true, "good", "good", true)]
    [InlineData(true, "good", "damaged", false)]
    [InlineData(false, "good", "damaged", false)]
    public void A_package_is_there_when_all_its_bundles_are(bool isOneByOne, string one, string two, bool isWhole)
    {
        Offer(("one", one), ("two", two), ("../../stray", "good"));
        ConsoleCommands.waitingForExpkgsStatus = 1;
        ApplicationStreamingAssetsLoader.Config.global["buildbot"] = JsonNode.Parse($$"""{ "pkgDownloadURL": "{{_server.Url}}" }""");
        // With "??" the server's address comes from the buildbot entry set above, and the bundles
        // are fetched one by one; with an address given, the archive is fetched.
        ConsoleCommands.app_download_pkgn(isOneByOne ? "??" : _server.Url, "7");
        // The first download is still going on, so this one must be turned away with a message.
        ConsoleCommands.app_download_pkgn(_server.Url, "8");
        Assert.Equal(1, _log.Count("Application is downloading already."));
        HeadlessHost host = TestHost.Get();
        // Each round steps the game's time and also sleeps 10 ms, since the transfer needs real
        // time. After 500 rounds the test gives up waiting.
        for (int i = 0; i < 500 && ConsoleCommands.waitingForExpkgsStatus == 1; i++)
        {
            host.Step(0.02);
            System.Threading.Thread.Sleep(10);
        }
        // The status returns to 0 after a failure as well; only the preference tells whether the
        // package is whole. A good bundle stays even when the other one is damaged.
        Assert.Equal((0, isWhole), (ConsoleCommands.waitingForExpkgsStatus, LocalPrefs.GetInt("HasDevPkg_7", 0) == 1));
        Assert.Equal((true, isWhole), (File.Exists(s_bundles + "/one.ab"), File.Exists(s_bundles + "/two.ab")));
        Assert.Equal(isOneByOne, _asked.Contains("/pkg_7/two.ab"));
        // Neither the stray bundle, whose name leads out of the folder, nor the archive or a
        // half-finished file may remain.
        Assert.DoesNotContain(
            Directory.GetFiles(s_root, "*", SearchOption.AllDirectories),
            static file => file.Contains("stray") || file.Contains("pkg_7") || file.EndsWith(".new"));
    }

    /// <summary>The list says "good" of all.</summary>
    void Offer(params (string name, string content)[] bundles)
    {
        string digest = Convert.ToHexStringLower(MD5.HashData("good"u8));
        // When two is good the list has 2 bundles and 8 bytes, and stray is only in the archive.
        // Otherwise it has 3 and 12 bytes, stray included. "damaged" has 7 bytes, so neither its
        // size nor its digest fits the list.
        int count = bundles[1].content == "good" ? 2 : 3;
        (string name, string content)[] listed = bundles[..count];
        _files["/pkg_7/BundleInfo.json"] = Encoding.UTF8.GetBytes($$"""
            { "files": ["{{string.Join("\",\"", Array.ConvertAll(listed, static bundle => bundle.name))}}"],
              "size": [{{string.Join(",", Array.ConvertAll(listed, static _ => 4))}}],
              "md5": ["{{string.Join("\",\"", Array.ConvertAll(listed, _ => digest))}}"], "totalSize": {{4 * count}}, "totalCount": {{count}} }
            """);
        var archive = new MemoryStream();
        // The archive's directory is written when the ZipArchive is disposed, so the bytes are
        // taken only after this block.
        using (var zip = new ZipArchive(archive, ZipArchiveMode.Create, true))
        {
            foreach ((string name, string content) in bundles)
            {
                _files[$"/pkg_7/{name}.ab"] = Encoding.UTF8.GetBytes(content);
                using Stream entry = zip.CreateEntry(name + ".ab").Open();
                entry.Write(Encoding.UTF8.GetBytes(content));
            }
        }
        _files["/pkg_7.zip"] = archive.ToArray();
    }
}
